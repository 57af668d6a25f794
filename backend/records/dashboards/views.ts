/** Online views of the project's contents, as rows of the statistics. */
import type { Call } from '../../server/service'
import { contents, type ContentView } from '../../world/sales/contents'
import type { Fact } from '../sales/statistics/facts'
import { within } from '../sales/statistics/periods'
import { type Body, codedPeriod, ofStaff, rowsOf } from './scope'

export type ViewRow = Fact & { view: ContentView }

const sandTable = 60
/** What the business card links to, by content type: articles, posters, videos, sand tables and forms. */
const cardParts = { videoPv: 50, photoPv: 40, articlePv: 10, vrPv: sandTable, onlinSalerPv: 20 }

export function viewRows(call: Call, body: Body = call.body): ViewRow[] {
  const types = ({ vr: [sandTable], business_card: Object.values(cardParts) } as Body)[body.contentType]
  const views = ofStaff(call, rowsOf(call, 'clue', body), body).flatMap(row =>
    contents.viewsOf(row.clue!).map(view => ({ ...row, time: view.time, view })),
  )
  return within(views, codedPeriod(body)).filter(
    ({ view: { content } }) =>
      (!types || types.includes(content.cmeType)) &&
      (!body.contentId || content.id === String(body.contentId)),
  )
}

/** The first row of each visitor. */
export const visitorsOf = <T extends Fact>(rows: T[]) => [
  ...new Map([...rows].reverse().map(row => [row.clue, row])).values(),
]

/** A view that nobody passed on came from a consultant's own share. */
export const sharesOf = (rows: Fact[]) =>
  (rows as ViewRow[]).filter(row => !row.view.forwards && row.consultantId)

export const visitFigures = (rows: Fact[]) => ({
  visitPv: rows.length,
  totalVisitors: visitorsOf(rows).length,
  sharePv: sharesOf(rows).length,
  totalSharers: new Set(sharesOf(rows).map(row => row.consultantId)).size,
})

export const secondsOf = (rows: Fact[]) => (rows as ViewRow[]).reduce((sum, row) => sum + row.view.seconds, 0)

export const cardClicks = (rows: ViewRow[]) =>
  Object.fromEntries(
    Object.entries(cardParts).map(([key, type]) => [
      key,
      rows.filter(row => row.view.content.cmeType === type).length,
    ]),
  )

/** Visitors walk through a sand table's modules in order, and stay up to 90 seconds in each. */
export function sandModules(rows: ViewRow[]) {
  const visitors = visitorsOf(rows).length || 1
  const modules = ['项目总览', '区位配套', '楼栋分布', '户型鉴赏', '样板间'].map((pageTitle, at) => {
    const reached = rows.filter(row => row.view.seconds > at * 90)
    const seconds = reached.reduce((sum, row) => sum + Math.min(90, row.view.seconds - at * 90), 0)
    return { pageTitle, rows: reached, stay: Math.round(seconds / visitors) }
  })
  return { stay: Math.round(secondsOf(rows) / visitors), modules: modules.filter(one => one.rows.length) }
}
