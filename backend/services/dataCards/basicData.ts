/** The basic figures, in total and per organisation. */
import { configOf } from '#backend/records/board/scope'
import { basicFigures, projectsOf, scopesOf, type Project } from '#backend/records/board/units'
import { defineService, type Call } from '#backend/server/service'
import { groupBy } from '#backend/world/groupBy'

/** The chosen nodes; for a single branch, the level below it. */
function unitsOf(call: Call, projects: Project[]) {
  // Without chosen nodes the list is empty, and each project stays a unit of its own.
  const ids: string[] = (call.body.orgNodes ?? []).map((node: { id: string }) => node.id)
  // Projects merge into their company when the tenant is chosen, or when their company is one of
  // several chosen nodes. A company chosen alone is shown by project, and the dimension 'project'
  // rules merging out.
  const isCompany = ({ estate }: Project) =>
    configOf(call).dimension !== 'project' &&
    (ids.includes(estate.tenantId) || (ids.length > 1 && ids.includes(estate.opId)))
  // A merged project is keyed by `opId`, another by its own id, which leaves it alone in its
  // group.
  const groups = groupBy(projects, project => project.estate[isCompany(project) ? 'opId' : 'id'])
  return [...groups].map(([orgId, members]) => {
    const [{ estate }] = members
    const unit = isCompany(members[0]) ? { name: estate.opName, type: 2 } : { name: estate.showName, type: 3 }
    return { unit: { orgId, orgIds: members.map(member => member.estate.id), ...unit }, members }
  })
}

export default defineService({
  'POST /vuredir/basic-data/stat': call => {
    const { condition, dataConfig } = configOf(call)
    // Settings are matched by position, so `dataConfig` must follow the order of the keys in
    // `basicFigures`; a figure without an entry gets 1.
    return Object.entries(basicFigures(scopesOf(projectsOf(call)), condition)).map(
      ([key, statValue], index) => ({
        key,
        statValue,
        hasHide: dataConfig?.[index]?.hasHide ?? 1,
      }),
    )
  },

  'POST /vuredir/basic-data/org/stat': call => {
    const { condition, sortField } = configOf(call)
    const field = sortField?.field ?? 'visit'
    const rows = unitsOf(call, projectsOf(call))
      .map(({ unit, members }) => ({ unit, figures: basicFigures(scopesOf(members), condition) }))
      .sort((a, b) => b.figures[field] - a.figures[field])
    // Used only while mapping `rows`, so the divisor is at least 1. With 4 and 8 the average is 6,
    // and `hasAvg` becomes -1 and 1; a row equal to the average gets 0.
    const averageOf = (key: string) => rows.reduce((sum, row) => sum + row.figures[key], 0) / rows.length
    return rows.map(({ unit, figures }) => ({
      ...unit,
      basicDataStatDTOList: Object.entries(figures).map(([key, statValue]) => ({
        key,
        statValue,
        hasAvg: Math.sign(statValue - averageOf(key)),
      })),
    }))
  },
})
