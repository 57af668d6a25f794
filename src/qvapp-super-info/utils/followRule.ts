/** The departure follow-up rule as the rules page edits it. */
import type { CustomerGroupRule, DepartureFollowRule } from '@/api/super-info-api'

const options = (pairs: [label: string, value: string][]) => pairs.map(([label, value]) => ({ label, value }))

/**
 * The keys are also the fields of a customer group, and the values are the codes that get stored.
 * The order of the options is the order in which chosen conditions are shown.
 */
export const groupConditions = [
  {
    key: 'visitStatus',
    label: '来访阶段',
    title: '来访阶段',
    options: options(
      ['首访', '复访', '三访', '四访', '五访+'].map((label, index) => [label, `${index + 1}`]),
    ),
  },
  {
    key: 'intentLevel',
    label: '意向等级',
    title: '意向等级',
    options: options([...[...'ABCDE'].map((level): [string, string] => [level, level]), ['未知', '-1']]),
  },
  {
    key: 'visitDuration',
    label: '本次接访时长',
    title: '接访时长',
    options: options([
      ['小于30分钟', '0-30'],
      ['30-60分钟', '30-60'],
      ['61-120分钟', '60-120'],
      ['大于120分钟', '120-1000'],
      ['未知', '-1-0'],
    ]),
  },
] as const
export type GroupCondition = (typeof groupConditions)[number]

export const sendModeOptions = [
  { label: '满足条件自动发送', value: 1, tip: '客户离场后，满足条件即自动发送跟进短信' },
  { label: '手动发送', value: 0, tip: '客户离场后生成待办，由置业顾问预览后发送' },
]

/**
 * While being edited, each condition is a list of codes instead of the comma-separated text that
 * is stored.
 */
export type CustomerGroup = Record<keyof CustomerGroupRule, string[]>
export interface RuleForm {
  followId?: string
  followUpEnabled: boolean
  sendModeValue: number
  groups: CustomerGroup[]
}

/**
 * Splitting an empty text gives one empty code; the filter removes it, so an unset condition
 * becomes an empty list.
 */
const codesOf = (text?: string | null) =>
  String(text ?? '')
    .split(',')
    .filter(Boolean)
export const groupOf = (rule?: Partial<CustomerGroupRule> | null): CustomerGroup => ({
  visitStatus: codesOf(rule?.visitStatus),
  intentLevel: codesOf(rule?.intentLevel),
  visitDuration: codesOf(rule?.visitDuration),
})

/**
 * Goes through the options and not the codes, so '3,1' reads 首访、三访. Codes without an option stay
 * in the group but are not shown.
 */
export const conditionText = (group: CustomerGroup, { key, options }: GroupCondition) =>
  options
    .filter(option => group[key].includes(option.value))
    .map(option => option.label)
    .join('、')

/**
 * Only a hasOpen of exactly 1 switches the rule on. A missing send mode becomes 1, automatic
 * sending, and a missing group list becomes empty.
 */
export const formOf = (rule?: Partial<DepartureFollowRule> | null): RuleForm => ({
  followId: rule?.followId ?? undefined,
  followUpEnabled: rule?.hasOpen === 1,
  sendModeValue: rule?.hasAutomatic ?? 1,
  groups: Array.isArray(rule?.ruleDetailList) ? rule.ruleDetailList.map(groupOf) : [],
})

/**
 * Returns the message to show, or an empty string if the rule can be saved. With two groups of
 * which one is empty, filled holds 1 of 2 and the last message applies.
 */
export function ruleProblem({ followUpEnabled, groups }: RuleForm): string {
  if (!followUpEnabled) return ''
  const filled = groups.filter(group => Object.values(group).some(codes => codes.length))
  if (!groups.length) return '请至少添加一个客群配置'
  if (!filled.length) return '请至少配置一个客群条件'
  return filled.length < groups.length ? '请完善所有客群配置，不能有空配置' : ''
}

/**
 * Reverses formOf by joining the codes with commas, unknown ones included. A rule that is switched
 * off is sent without its groups, and followId is present only if the form has one.
 */
export const ruleOf = ({
  followId,
  followUpEnabled,
  sendModeValue,
  groups,
}: RuleForm): DepartureFollowRule => ({
  hasOpen: followUpEnabled ? 1 : 0,
  hasAutomatic: sendModeValue,
  ruleDetailList: (followUpEnabled ? groups : []).map(group => ({
    visitStatus: group.visitStatus.join(),
    intentLevel: group.intentLevel.join(),
    visitDuration: group.visitDuration.join(),
  })),
  ...(followId && { followId }),
})

/**
 * Index 0 is empty, so that round tens end in 十: 20 gives 二十, 21 gives 二十一 and 13 gives 十三.
 */
const digits = ['', ...'一二三四五六七八九']
/** For 1 to 99. */
export const numberToChinese = (number: number) =>
  number < 10
    ? digits[number]
    : `${number < 20 ? '' : digits[Math.floor(number / 10)]}十${digits[number % 10]}`
