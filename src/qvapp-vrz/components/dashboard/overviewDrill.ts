/*
 * Turns a tapped overview figure into a page path and the parameters that page reads. New and
 * visiting customers go to the analysis page with everything nested under `newParams`; deals go to
 * their own page with a flat record. Both take their dates from the same selected period.
 */
import type { Id } from '../../util/api/records'
import {
  type DateChipSelection,
  drillPages,
  drillPeriod,
  type StatisticalParams,
} from '../../util/statisticalParams'
import type { OverviewItem } from '../../util/statisticsRecords'

export type FigureKind = 'newAdd' | 'visit' | 'report' | 'deal'

const customerFigures = {
  newAdd: { searchType: 2, title: '新增客户', ttype: 'xz' },
  visit: { searchType: 3, title: '到访客户', ttype: 'df' },
}

/** The page and the record behind a figure of the overview, if it has any. */
export function overviewDrillOf(
  kind: FigureKind,
  item: OverviewItem,
  select: DateChipSelection,
  estateIds: Id[],
): { path: string; record: StatisticalParams } | undefined {
  const period = drillPeriod(select)
  const title = item.name ?? ''
  if (kind === 'newAdd' || kind === 'visit') {
    const url = drillPages.analysis
    const scope = { channelIds: item.channelIds ?? [], ident: item.ident, saleIds: [], estateIds }
    const newParams = { ...period, ...customerFigures[kind], deep: { title }, dataType: 1, ...scope, url }
    return { path: url, record: { newParams } }
  }
  // Reports have no list behind them, nor does a deal figure whose `dataType` is missing or 0.
  if (kind !== 'deal' || !item.dataType) return
  const url = drillPages.deals
  const deep = { title, requrl: 'doneStatisticsCusData' } as const
  // Projects are joined by commas and the part after the dashes stays empty: ['e1'] gives 'e1--'.
  const id = `${estateIds.join(',')}--`
  return { path: url, record: { tradeIds: [], ...period, dataType: item.dataType, id, url, deep } }
}
