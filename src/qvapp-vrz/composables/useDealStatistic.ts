/*
 * Turns a single statistics answer into one section per kind of deal, with its figures and a bar
 * chart of the chosen measure. The choices are kept apart from the answer, and `sections` is
 * computed from both. A tapped bar goes through `dealDrillOf`, which builds the parameters of the
 * next page. Both sides address kinds and measures by their position in `dealKinds`, so reordering
 * that table also changes the numbers sent on.
 */
import { computed, reactive } from 'vue'
import { useStatistic } from '@/composables/useStatistic'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { numberOf } from '@/utils/looseFields'
import { withCommas } from '@/utils/money'
import { barParams } from '../components/charts/options'
import { drillPages, type StatisticalParams } from '../util/statisticalParams'
import { statisticsApi } from '../util/statisticsApi'
import type { BarListRow } from '../util/statisticsRecords'

/**
 * `total` names the field with a stage's sum and `rows` the field with the list behind its bars.
 */
const money = { text: '总金额(万元)', total: 'price', rows: 'groupPrice', unit: '万元' } as const
const groups = { text: '总数量', total: 'number', rows: 'groupNumber', unit: '组' } as const
/**
 * Reads the same fields as `groups`; only the label and the unit differ.
 */
const houses = { text: '总套数', total: 'number', rows: 'groupNumber', unit: '套' } as const
const area = { text: '总面积(㎡)', total: 'area', rows: 'groupArea', unit: '㎡' } as const

/** A kind's `dataType` is its position, counted from 1. */
const dealKinds = [
  { title: '认筹', stage: 'reservation', measures: [money, groups] },
  { title: '认购', stage: 'purchase', measures: [money, houses, area] },
  { title: '签约', stage: 'signing', measures: [money, houses, area] },
  { title: '回款', stage: 'investmentYield', measures: [money] },
] as const

const foldedRows = 5

/** The record behind a tapped row: a team opens its bars, a consultant the table of deals. */
export function dealDrillOf(row: BarListRow, kind: number, measure: number): StatisticalParams | undefined {
  // Rows of another type have no deeper record, so the caller gets undefined.
  if (row.type !== 2 && row.type !== 3) return
  const next =
    row.type === 2
      ? ({ path: drillPages.bars, requrl: 'doneStatisticsDeep' } as const)
      : ({ path: drillPages.deals, requrl: 'doneStatisticsCusData' } as const)
  // The row is spread first, so the fields below win over its own. Kind 1 with measure 2 gives
  // `dataType` 2, `searchType` 3 and the unit '㎡' as `price`.
  return {
    ...row,
    deep: { ...next, title: dealKinds[kind].title, showNum: 6 },
    fun: 'JYTJ',
    searchType: measure + 1,
    dataType: kind + 1,
    price: dealKinds[kind].measures[measure].unit,
  }
}

/** The four kinds of deal. Choosing a measure or unfolding a kind needs no new request. */
export function useDealStatistic(query: () => object | undefined | false) {
  const response = useStatistic(
    query,
    async params => dataOf(await statisticsApi.sceneCustomerDoneStatisticsV2(params)) ?? {},
    { isEmpty: () => false },
  )
  // One choice for each kind, at the same index as in `dealKinds`.
  const choices = reactive(dealKinds.map(() => ({ measure: 0, showAll: false })))
  const sections = computed(() =>
    dealKinds.map(({ title, stage, measures }, kind) => {
      // Without an answer, or without this stage in it, the section is still built from an empty
      // object.
      const totals = response.data?.[stage] ?? {}
      const { measure, showAll } = choices[kind]
      // `measure` must exist for its kind: 回款 has only index 0, and a higher one would throw here.
      const rows = listOf(totals[measures[measure].rows])
      return {
        title,
        figures: measures.map(({ text, total }) => ({ text, value: withCommas(totals[total]) })),
        hasDeals: [totals.price, totals.number, totals.area].some(numberOf),
        canUnfold: rows.length > foldedRows,
        bars: barParams({ data: showAll ? rows : rows.slice(0, foldedRows) }, ['#0B8EFD']),
      }
    }),
  )
  return { response, choices, sections }
}
