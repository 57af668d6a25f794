/*
 * Defines the follow-up page, whose figures count customers or follow-ups depending on
 * `config.dimension`. Two choices combine here, a follow-up type and a WeChat state, and `reset`
 * and `choose` write them to the selection and to the config alike. The cards come from a single
 * figures object, which `loadWechatCards` asks for again when another type is chosen. `drill`
 * first rules out filters that neither list can show, then opens the follow-up list or the
 * customer list.
 */
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { DEFAULT_TIME_FIELD, type CardConfig } from '../../utils/condition'
import { singleTimeConditionField } from '../../utils/detail'
import { followMethods, normalizeFollowCardConfig, wechatStates } from '../../utils/follow'
import type { DrillCard, DrillSpec, DrillState, DrillTap } from '../drillSpec'
import {
  historyConditions,
  initUserIds,
  isOfGroups,
  notYetText,
  openCustomers,
  periodCondition,
  replacedUserField,
  userCondition,
  valueCondition,
} from '../drillThrough'
import { followTypeCodeEnum, followTypeEnum, wechatStatusTypeEnum } from '../enum'
import { countTabs, teamCards, wholeSelection, withTeamName } from './shared'

const timeFields = [DEFAULT_TIME_FIELD, 'follow_time']
/**
 * The follow-up list has its own method codes, unlike those of the customer filter: `phone` is '0'
 * here but '10' in `followTypeCodeEnum`.
 */
const followListMethods: Record<string, string> = { phone: '0', sms: '1', chat: '2', wxPhone: '3' }
const wechatOperators: Record<string, string> = { added: 'is_not_empty', notAdded: 'is_empty' }

/**
 * A WeChat state takes precedence over the follow-up type, because its label is tried first and is
 * empty when no state is chosen.
 */
const selectedFilterTitle = ({ cardParams }: DrillState) =>
  wechatStatusTypeEnum[cardParams.wechatStatusType] || followTypeEnum[cardParams.followType]

/**
 * The WeChat state is blanked in the request, so that the cards keep showing the figures of both
 * states after one of them has been tapped.
 */
const getFigures = async ({ scope, cardParams }: DrillState) =>
  (await scope.ask('dataFollow', { ...cardParams, wechatStatusType: '' }))?.followNumberDTO ?? {}

/**
 * WeChat cards appear only while customers are counted, and only for the states in the card
 * settings.
 */
const wechatCards = (figures: any, { dimension, wechatStatusTypes }: CardConfig) =>
  wechatStates
    .filter(({ key }) => dimension === 'customer_num' && wechatStatusTypes.includes(key))
    .map(({ key, label, field, color }): DrillCard => ({
      row: 'wechat',
      title: label,
      field: 'wechatStatusType',
      value: key,
      num: figures[field] ?? null,
      showPercent: true,
      percentNum: figures[`${field}Rate`],
      leadingIcon: 'i-hlv-weixin',
      leadingIconBackground: color,
    }))

async function goFollowList({ scope, cardParams }: DrillTap, userIds: string[]) {
  // Undefined fields drop out of the address, so an empty choice of type or staff leaves the list
  // unfiltered by it.
  const url = pageUrl('/qvapp-follow/follow/follow', {
    startTime: scope.timeParams.startTime || undefined,
    endTime: scope.timeParams.endTime || undefined,
    followMethod: followListMethods[cardParams.followType],
    userIds: userIds.join(',') || undefined,
  })
  if (!(await openPage(url)).ok) showToast('跳转失败')
}

function goCustomers(tap: DrillTap, userIds: string[]) {
  const { timeType } = tap.scope.timeParams
  // The customer list is opened for these two time fields only; with another one the tap does
  // nothing.
  if (!timeFields.includes(timeType)) return
  const { followType, wechatStatusType } = tap.cardParams
  const operator = wechatOperators[wechatStatusType]
  // Conditions from the history survive unless this drill-down sets the same field again. An
  // earlier WeChat condition is dropped only if a state is chosen now, and an earlier staff
  // condition only if a team or a staff member is.
  const conditions = historyConditions([
    ...[...timeFields, 'visit_status', 'follow_method'],
    ...replacedUserField(tap),
    ...(operator ? ['wechat_id'] : []),
  ])
  // The operator does the filtering, so the value list stays empty.
  if (operator)
    conditions.push({ ...valueCondition('wechat_id', '客户微信号', []), fieldFormat: 3, operator })
  conditions.push(periodCondition(tap))
  // By visit time the list would also hold customers whom nobody has followed up.
  if (followType || timeType === DEFAULT_TIME_FIELD) {
    // By visit time without a type, the codes are 10, 11, 13 and 15. By follow-up time without a
    // type, this block is skipped and no method condition is sent.
    const codes = followType ? [followTypeCodeEnum[followType]] : Object.values(followTypeCodeEnum)
    conditions.push(valueCondition('follow_method', '跟进方式', codes))
  }
  if (userIds.length) conditions.push(userCondition(userIds))
  openCustomers(tap, conditions)
}

export const followCount: DrillSpec = {
  ignoresQuery: true,
  normalize: normalizeFollowCardConfig,
  tabs: countTabs('follow_times'),
  // The config may still hold the choice from an earlier visit to the page, so it is cleared
  // together with the selection.
  reset({ config }) {
    const cleared = { followType: '', wechatStatusType: '' }
    Object.assign(config, cleared)
    return { ...cleared, dimension: '' }
  },
  params: wholeSelection,
  skeleton: { large: 1, middle: 3, teams: 3 },

  async loadCards(state) {
    const { config } = state.scope
    const figures = await getFigures(state)
    // Goes through `followMethods` and not the settings, so the order of the cards doesn't depend
    // on the order in which types were ticked.
    const methods = followMethods.filter(({ key }) => config.followTypes.includes(key))
    return [
      { row: 'large', title: '跟进客户数', field: 'followType', value: '', num: figures.totalFollow ?? null },
      ...methods.map(({ key, label, field }): DrillCard => ({
        row: 'middle',
        title: label,
        field: 'followType',
        value: key,
        num: figures[field] ?? null,
      })),
      ...wechatCards(figures, config),
    ]
  },
  loadWechatCards: async state => wechatCards(await getFigures(state), state.scope.config),
  // The large card clears both choices, a middle card changes the type and keeps the WeChat state,
  // and a second tap on the same WeChat card takes that state back. The new choice is worked out
  // before anything is written, as the toggle compares with the old state.
  choose({ row, value }, { scope, cardParams }) {
    const choice = {
      large: { followType: '', wechatStatusType: '' },
      middle: { followType: value },
      wechat: { wechatStatusType: cardParams.wechatStatusType === value ? '' : value },
    }[row]
    Object.assign(cardParams, choice)
    Object.assign(scope.config, choice)
  },
  teams: {
    name: 'getFollowTeamApi',
    read: data => teamCards(data?.teams, 'value'),
    isAbortable: true,
  },
  strip: {
    name: 'getFollowTimeApi',
    title: state => withTeamName(selectedFilterTitle(state), state),
    column: ({ value }) => ({ count: value }),
  },
  staff: {
    name: 'getFollowUserApi',
    rows: data => data?.ranks,
    figure: 'value',
    facts: (row, state) => [[selectedFilterTitle(state), row.value ?? 0]],
  },

  drill(tap) {
    const { customerParam, config, hasShowHistory } = tap.scope
    const field = singleTimeConditionField(customerParam.tempCondition)
    // Without a single time field there is nothing to carry over. Follow-ups can be opened by
    // follow-up time alone, customers by the other field as well.
    if (!field || (field !== 'follow_time' && config.dimension !== 'customer_num')) return notYetText
    const isOfFollowUps = hasShowHistory && config.dimension === 'follow_times'
    // The follow-up list can't be narrowed to customer groups, so its figures would no longer
    // match the board's.
    if (isOfFollowUps && isOfGroups(tap)) return notYetText
    // Not awaited: `drill` returns at once, and `goFollowList` reports a failed opening with its
    // own toast.
    if (isOfFollowUps) void goFollowList(tap, initUserIds(tap))
    else goCustomers(tap, initUserIds(tap))
  },
}
