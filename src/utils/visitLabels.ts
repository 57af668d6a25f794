/** Labels of visits, deals and intent. They differ in wording on purpose: each page shows its own. */
type Labels = Record<string | number, string>

const ordinals = ['首访', '复访', '三访', '四访', '五访及以上']
const byCount: Labels = Object.fromEntries(ordinals.map((label, index) => [index + 1, label]))
const byStage: Labels = Object.fromEntries(ordinals.map((label, index) => [index + 31, label]))

/** By visit count (1 to 5) and by visit-stage id (31 to 35). */
export const visitStatusEnum: Labels = { ...byCount, ...byStage }

const everyVisit = { '': '全部到访状态' }
export const visitCountLabels = {
  stage: { ...everyVisit, ...byStage } as Labels,
  count: { ...everyVisit, ...byCount } as Labels,
}

export const cusStatusMap: Labels = { ...byStage, 36: '多次到访' }

export const visitStatusTimeEnum: Labels = {
  1: '首次',
  2: '二次',
  3: '三次',
  4: '四次',
  5: '五次及以上',
}

/** The label of a visit-stage id or a visit count; none for 0 and for what is neither. */
export function resolveVisitStatus(value: unknown): string {
  const count = typeof value === 'boolean' ? 0 : Number(value ?? 0)
  return visitStatusEnum[count] ?? (count > 5 ? visitStatusEnum[5] : '')
}

export const dealStatusEnum: Labels = { 1: '认筹', 2: '认购', 3: '签约' }
export const dealStageLabels: Labels = { 0: '未成交', ...dealStatusEnum }
export const dealStatusColors: Labels = { 1: 'orange', 2: 'primary', 3: 'purple' }

export const intentLevelLabels: Readonly<Labels> = Object.freeze({
  A: 'A级',
  B: 'B级',
  C: 'C级',
  D: 'D级',
  E: 'E级',
})

export const intentionTagMap: Labels = {
  1: '无意向',
  2: '一般意向',
  3: '高意向(人工)',
  4: '高意向(AI)',
  5: '人工和AI高意向',
}

/** Visit and question groups of the business card's visitors. */
export const visitGroupLabels: Labels = {
  TODAY_VISIT: '今日看过',
  TODAY_QA: '今日问过',
  LAST7_VISIT: '近7日看过',
  LAST7_QA: '近7日问过',
  TOTAL_VISIT: '累计看过',
  TOTAL_QA: '累计问过',
}
