/** Conversion and risk figures, in total and ranked by project or consultant. */
import { percent } from '#backend/records/board/figures'
import { specialRows } from '#backend/records/board/rows'
import { visitsIn, type Scope } from '#backend/records/board/scope'
import { riskRows } from '#backend/records/board/speech'
import { projectsOf, rankingUnits, scopesOf, transferFigures } from '#backend/records/board/units'
import { defineService, paged, type Call } from '#backend/server/service'

/**
 * Computes conversion and risk figures, for the chosen projects together and for each ranked unit.
 * `ranking` receives the figure function and calls it with one scope at a time, so a row is
 * calculated just like the total. The risk lists share `riskRanking`, and one of them returns only
 * the rows of the page.
 */
const riskFigures = (scopes: Scope[]) => ({
  riskNum: scopes.flatMap(scope => riskRows(scope)).length,
  specialRate: percent(scopes.flatMap(scope => specialRows(scope)).length, scopes.flatMap(visitsIn).length),
})

/**
 * Maps the request's field to a key of the figures. The field must suit the figure function in
 * use: `risk` and `special` exist only in `riskFigures`.
 */
const sortKeys: Record<string, string> = {
  transfer: 'transferAvgRate',
  duration: 'durationAvg',
  score: 'serviceScore',
  cover: 'coverAvgRate',
  risk: 'riskNum',
  special: 'specialRate',
}

/** Those who had visits in the period, in the request's order. */
function ranking(call: Call, byUser: boolean, figuresOf: (scopes: Scope[]) => Record<string, number>) {
  // `sort` is a factor: with 1, values 5 and 8 give -3 and 5 comes first; with -1 they give 3 and
  // 8 comes first.
  const { field, sort, page, pageSize, limitNum } = call.body
  const rows = rankingUnits(call, byUser)
    .filter(({ scope }) => visitsIn(scope).length)
    .map(({ names, scope }) => ({ ...names, ...figuresOf([scope]) }))
    .sort((a, b) => Number(sort) * (a[sortKeys[field]] - b[sortKeys[field]]))
  // Paging follows the sort, so page 1 holds the top of the whole ranking.
  return paged(rows, { page, size: pageSize ?? limitNum })
}
/**
 * Type 'user' ranks consultants, any other value projects.
 */
const riskRanking = (call: Call) => ranking(call, call.body.type === 'user', riskFigures)

export default defineService({
  'POST /vuredir/transfer-process/stat': call => transferFigures(scopesOf(projectsOf(call))),
  'POST /vuredir/transfer-process/stat/project/page': call => ranking(call, false, transferFigures),
  'POST /vuredir/transfer-process/stat/user/page': call => ranking(call, true, transferFigures),

  'POST /vuredir/risk/stat': call => riskFigures(scopesOf(projectsOf(call))),
  'POST /vuredir/risk/stat/list': call => riskRanking(call).content,
  'POST /vuredir/risk/stat/detail': riskRanking,
  'POST /vuredir/risk/stat/special': riskRanking,
})
