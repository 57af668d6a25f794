/*
 * Answers who works in a project or tenant and what the user may do there: staff lists, teams, the
 * contact tree, the project tree, permissions and app settings. Most lists start from the
 * session's project, narrowed from `consultants` to `salesStaff` to `authorized`, with staffRow
 * giving the rows one shape. The contact and project trees start from the session's tenant
 * instead. Nothing here changes the world or the session.
 */
import type { ProjectConsultant, StaffRow, StaffTeam } from '@/api/consultantApi'
import type { SysConfig } from '@/api/virtualVisit'
import { type Call, defineService, refuse } from '#backend/server/service'
import { type Estate, usesSalesModule } from '#backend/world/organisation'
import { phoneRules } from '#backend/world/phoneRules'
import { type Person, roleNames } from '#backend/world/people'
import { kindsWithApproval } from '#backend/world/speechItems'

/** As the badge service and the staff lists name a person. */
export function staffRow(person: Person, { world, session }: Pick<Call, 'world' | 'session'>) {
  // Team and role are those of the session's project, so one person can give different rows in two
  // sessions. Without a team the fields are empty strings, and without a role there the row says
  // consultant.
  const team = world.people.teamIn(person, session.estateId)
  return {
    userId: person.id,
    userName: person.name,
    avatarFileId: person.avatar,
    teamId: team?.id ?? '',
    teamName: team?.name ?? '',
    roleName: roleNames[person.roles[session.estateId] ?? 'consultant'],
    onTheJob: person.enable,
  } satisfies StaffRow
}

/**
 * The base of the staff lists below: what it leaves out is missing from the teams and from
 * `authorized` too.
 */
const consultants = (call: Call) => call.world.people.consultants(call.session.estateId)
const salesStaff = (call: Call) => consultants(call).map(person => staffRow(person, call))

/** Consultants see themselves, managers all. */
const authorized = (call: Call) =>
  call.world.people.manages(call.user, call.session.estateId)
    ? salesStaff(call)
    : salesStaff(call).filter(row => row.userId === call.user.id)

/**
 * A team without consultants stays in the list with an empty userInfoList. A consultant without a
 * team has teamId '' and so shows up under no team.
 */
const teams = (call: Call) =>
  call.world.teams
    .filter(team => team.estateId === call.session.estateId)
    .map(team => ({
      teamId: team.id,
      teamName: team.name,
      userInfoList: salesStaff(call).filter(row => row.teamId === team.id),
    })) satisfies StaffTeam[]

/** Outside viewers have no project of their own, so the request names it. */
const estateStaff = ({ world, query, session }: Call) =>
  world.people.ofEstate(query.estateId || session.estateId)

const contact = (person: Person) => ({
  id: person.id,
  name: person.name,
  phone: person.phone,
  avatar: person.avatar,
  imAccId: person.accId,
})

/**
 * Gives a person one place in the contact tree: the team if there is one, otherwise the first
 * project among the roles. The "D" prefix must match the one in `department`, since contactTree
 * finds a node's people by comparing these ids. If no project is found either, the id is a bare
 * "D".
 */
const departmentOf = ({ world }: Call, person: Person) => {
  const team = world.people.teamOf(person)
  const estate = world.estateOf(Object.keys(person.roles)[0])
  return team
    ? { id: `D${team.id}`, name: team.name }
    : { id: `D${estate?.id ?? ''}`, name: estate?.name ?? '' }
}

const department = (id: string, name: string, subNodes: unknown[]) => ({
  id: `D${id}`,
  type: 'org',
  org: { name },
  subNodes,
})

/**
 * Builds tenant, projects, teams and people from the top down. Since departmentOf names a single
 * place for each person, nobody is listed twice.
 */
function contactTree(call: Call) {
  const { world, session } = call
  const people = world.people.all.filter(person => person.enable && person.tenantId === session.tenantId)
  // Takes the id without its "D" and returns the people placed directly under that node, so a team
  // member isn't repeated under the project.
  const nodes = (id: string) =>
    people
      .filter(person => departmentOf(call, person).id === `D${id}`)
      .map(person => ({ id: person.id, type: 'user', user: contact(person), subNodes: [] }))
  const tenant = world.tenantOf(session.tenantId)!
  const branch = (estate: Estate) => {
    const teamNodes = world.teams
      .filter(team => team.estateId === estate.id)
      .map(team => department(team.id, team.name, nodes(team.id)))
    // Teams come first, then the people who belong to the project without a team.
    return department(estate.id, estate.name, [...teamNodes, ...nodes(estate.id)])
  }
  return department(tenant.id, tenant.showName, world.estatesOf(tenant.id).map(branch))
}

/** The projects of the tenant as a tree: 1 the tenant, 2 a company, 3 a project. */
function estateTree({ world, session, user }: Call) {
  const tenant = world.tenantOf(session.tenantId)!
  // Only projects in which the user has a role are shown, so a company without such a project is
  // missing as well.
  const estates = world.estatesOf(tenant.id).filter(estate => estate.id in user.roles)
  // `sort` is the place among siblings, counted from 0; the tenant at the root keeps the default.
  const node = (
    id: string,
    parentId: string | null,
    name: string,
    type: number,
    subNodes: unknown[],
    sort = 0,
  ) => ({
    id,
    parentId,
    name,
    type,
    sort,
    relationId: id,
    subNodes,
  })
  // The Map keeps one entry per opId, in the order of first appearance: projects of companies A,
  // B, A give A, B. Where names differ for one opId, the last one stands.
  const companies = [...new Map(estates.map(estate => [estate.opId, estate.opName]))]
  return node(
    tenant.id,
    null,
    tenant.showName,
    1,
    companies.map(([opId, opName], at) =>
      node(
        opId,
        tenant.id,
        opName,
        2,
        estates
          .filter(estate => estate.opId === opId)
          .map((estate, place) => node(estate.id, opId, estate.name, 3, [], place)),
        at,
      ),
    ),
  )
}

/**
 * Added to both forms of the permission list, even the one that already holds '*'.
 */
const namedRights = [
  'av:panke:1',
  '@app:av:op:rhetoric',
  '@av:likeconfig:showwarn',
  '@av:nlp:zhipu',
  '@av:nlp:rcrai',
]
/** All but the right to edit customers in the sales module, where a project doesn't use it. */
const rights = `
  app:av:audio app:av:audio:ai app:av:audio:audio_cut app:av:audio:audio_download app:av:audio:audio_share
  app:av:audio:audio_text_download app:av:audio:share app:av:audio:summary_download app:av:console app:av:cus
  app:av:estate:ai app:av:modelessay:study app:av:record app:av:rulename app:av:visit:ai-receptionist
  app:av:visit:create app:av:visit:list app:av:visit:start app:av:visit:start-echo app:an:audio_delete
  app:an:recycle app:customer:op:create app:customer:op:share app:fl:chat:info app:fl:info app:fl:list
  app:ty:distance:list`
  .trim()
  .split(/\s+/)

export default defineService({
  'GET /saas/v2/estate/consultants': call =>
    consultants(call).map(person => {
      // Taken from staffRow so that this list and the staff lists agree on a person's team.
      const { teamId, teamName } = staffRow(person, call)
      return { id: person.id, name: person.name, teamId, teamName } satisfies ProjectConsultant
    }),
  'POST /saas/v2/estate/consultants/authorized': authorized,
  'GET /saas/v2/estate/staff': call =>
    estateStaff(call).map(({ id, name }) => ({ userId: id, userName: name })),
  'GET /saas/out/estate/staff': call => estateStaff(call).map(({ id, name }) => ({ id, name })),
  'GET /saas/v2/estate/tree/list': estateTree,
  'GET /ai-voice/organization/user/authorized/list': authorized,
  'GET /customer/organization/user/authorized/list': authorized,
  'GET /vorane-audio/organization/user/authorized/list': call => [{ userInfoList: authorized(call) }],
  'GET /ai-voice/organization/user/sales-list': salesStaff,
  'GET /ai-voice/organization/user/team/list': teams,
  'GET /ai-voice/organization/project/team/tree': teams,

  'GET /saas/contacts/org/staff-tree': contactTree,
  'GET /saas/contacts/search': ({ query, world, session }) => {
    // An empty key has to answer no users by itself, because includes('') is true of every name
    // and would return the whole tenant.
    const key = (query.key ?? '').trim()
    // Searches the same people as the contact tree: enabled and of the session's tenant.
    const inTenant = world.people.all.filter(person => person.enable && person.tenantId === session.tenantId)
    return {
      users: key
        ? inTenant.filter(person => person.name.includes(key) || person.phone.includes(key)).map(contact)
        : [],
    }
  },
  'GET /saas/contacts/user/info': call => {
    const person = call.world.people.find(call.query.userId) ?? refuse('400', '该同事不存在或已离职')
    return { ...contact(person), department: departmentOf(call, person) }
  },

  'GET /ai-voice/permission': ({ session, user, world }) => {
    // Being a manager counts twice: it adds the two follow-up rights, and it is needed for '*',
    // which also requires a project with the sales module. A consultant gets the written list in
    // either kind of project.
    const manages = world.people.manages(user, session.estateId)
    return [
      ...(manages ? ['pc:follow:task', 'pc:follow:task:create'] : []),
      ...(manages && usesSalesModule(session.estateId) ? ['*'] : rights),
      ...namedRights,
    ]
  },
  'GET /ai-voice/sysConfig': ({ session }): SysConfig => ({
    audioModel: 3,
    // In one project the consultants write their own visitor orders, in another the badge's key ends a recording.
    visitSource: session.estateId === '1102' ? 2 : 1,
    recordEnableMode: session.estateId === '1103' ? 2 : 1,
    ...phoneRules(session.estateId),
    modelApproval: 1,
    modelApprovalCfg: { modelCategoryList: kindsWithApproval },
    enableRiskCheck: true,
  }),
})
