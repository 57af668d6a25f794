/** Labels, tabs and tiles that the cards share with their detail pages. */
import type { RankingConfig } from '@/services/vureDirStorage'

/**
 * The order counts: `settingKeys` returns these four keys as they stand here when it knows every
 * figure. An empty list of figures passes that check too, and also gives all four.
 */
const baseCardEnum = [
  { key: 'visit', label: '来访量' },
  { key: 'cover', label: '录音覆盖率' },
  { key: 'speech', label: '销讲执行率' },
  { key: 'transfer', label: '转化率' },
]
const configEnum: Record<string, { label: string } | undefined> = Object.fromEntries(
  baseCardEnum.map(figure => [figure.key, figure]),
)
/**
 * A key without a label is shown as it is, and a missing key as an empty string.
 */
export const figureLabel = (key: string) => configEnum[key]?.label ?? key ?? ''
/**
 * `visit` is a count. Any other key, even an unknown one, is taken for a percentage.
 */
export const figureUnit = (key: string) => (key === 'visit' ? '' : '%')

/**
 * The figures that the card's settings offer and save. The server pairs figures and saved entries by
 * position, so figures that we have no label for are kept, in its order.
 */
export const settingKeys = (figures: { key: string }[]) =>
  (figures.every(({ key }) => configEnum[key]) ? baseCardEnum : figures).map(({ key }) => key)

export const visitEnum: Record<string, string> = {
  all: '全部来访',
  first: '首访',
  second: '二访',
  third: '三访及以上',
}
/**
 * The entries keep the order written above, so `all` comes first, and `wheelsOf` falls back on it
 * for an unknown stage.
 */
export const visitOptions = Object.entries(visitEnum).map(([value, label]) => ({ value, label }))

export const dimensionList = [
  { value: 'org_next', label: '自动（默认按选择组织节点的下一级）' },
  { value: 'project', label: '按项目统计' },
]

export const cardTipsEnum: Record<string, string> = {
  base: '对比各组织的来访量与接待过程',
  customer_source: '客户来自哪里',
  why_not_buy: '客户提及最多的顾虑',
  budget_range: '各项目客户的主流预算',
}

export const rankingTabs = [
  { label: '项目', value: 'project' },
  { label: '个人', value: 'user' },
]
export const areaTabs = [
  { label: '居住地', value: 'habitation' },
  { label: '工作地', value: 'workplace' },
]
export const sourceTabs = [
  { label: '综合', value: 'all' },
  { label: '人工填写', value: 'panke' },
  { label: '智能分析', value: 'aivoice' },
]
export const budgetTabs = [
  { label: '单价', value: 'unit_price' },
  { label: '总价', value: 'total_price' },
]

/**
 * Gives `{ value: 'project', index: 0 }` for `rankingTabs`. Putting another tab first in a list
 * therefore changes the default of its cards.
 */
const firstTab = ([{ value }]: { value: string }[]) => ({ value, index: 0 })
const ranking = (field: string): RankingConfig => ({
  sort: '1',
  field,
  typeTab: firstTab(rankingTabs),
  sortName: '',
})
/**
 * `settings` in the loaders stores one of these when a card has no entry yet, and takes single
 * fields from it that a stored entry lacks.
 */
export const defaultSettings = {
  realTime: { type: 'forced_order' },
  transfer: ranking('transfer'),
  risk: ranking('risk'),
  source: { typeTab: firstTab(sourceTabs), classifyTab: firstTab(areaTabs) },
  budget: { typeTab: firstTab(budgetTabs) },
  project: { id: null, parentId: null, subNodes: null, sort: 0, name: '', type: 3, relationId: null },
}

export interface Tile {
  label: string
  /** The field of the totals. */
  key: string
  unit?: string
  hasTip?: boolean
  /** What a tap on the tile chooses. */
  id?: string
}
export const receptionTiles: Tile[] = [
  { label: '正在接待', key: 'receptionNum', id: 'reception' },
  { label: '逼单中', key: 'forcedOrderNum', id: 'forced_order' },
]
export const transferTiles: Tile[] = [
  { label: '总到访量', key: 'visitNum' },
  { label: '平均首访时长', key: 'durationAvg', unit: 'min' },
  { label: '平均服务分', key: 'serviceScore', hasTip: true },
  { label: '平均覆盖率', key: 'coverAvgRate', unit: '%' },
  { label: '平均转化率', key: 'transferAvgRate', unit: '%' },
]
export const riskTiles: Tile[] = [
  { label: '风险预警总量', key: 'riskNum', id: 'risk' },
  { label: '特殊占比', key: 'specialRate', unit: '%', id: 'special' },
]

/**
 * Must go on describing `defaultSettings.transfer`, whose field is `transfer` and whose sort is
 * '1', from low to high.
 */
export const DEFAULT_TRANSFER_SORT = '按转化率从低到高'
/**
 * Field `risk` with sort '-1' gives 按预警数量从高到低. `String` lets a stored number 1 count as '1'.
 */
export const riskSortName = (field: string, sort: string) =>
  `按${field === 'special' ? '特殊来访占比' : '预警数量'}${String(sort) === '1' ? '从低到高' : '从高到低'}`
