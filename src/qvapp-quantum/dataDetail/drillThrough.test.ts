/*
 * Runs the `drill` function of the page specs and checks where a tap on a figure leads: to a
 * refusal, an opened address or the customer list with its conditions. Both ways out are mocked to
 * write into the shared `opened` array, and `outcome` turns whatever happened into one string that
 * a table row can state. The conditions travel through the temporary group storage, which isn't
 * mocked and therefore has to be reset along with `opened` before a test. The last cases look at
 * that storage from the board's side.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeConsultantFilter } from '@/qvapp-customer/customer/groups'
import { getTempGroupInfo, resetTempGroupInfo, setTempGroupInfo } from '@/qvapp-customer/utils/storage'
import { takeJumpPayload } from '@/services/quantumStorage'
import { useBoardFilter } from '../dataQuantum/useBoardFilter'
import type { DrillSpec, DrillTap } from './drillSpec'
import { openCustomers, userCondition } from './drillThrough'
import { dealCount } from './frames/dealCount'
import { displayData } from './frames/displayData'
import { followCount } from './frames/followCount'
import { intentCount } from './frames/intentCount'
import { qualityData } from './frames/qualityData'
import { timeCount } from './frames/timeCount'
import { visitCount } from './frames/visitCount'

/**
 * `vi.mock` factories are hoisted above the imports, so the array that they write to has to be
 * hoisted as well.
 */
const opened = vi.hoisted(() => [] as string[])
// The rest of the module stays real, because specs also build their addresses with its `pageUrl`.
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  // `push` returns the new length, which is at least 1, so `ok` is truthy and the caller takes the
  // page as opened.
  openPage: async (url: string) => ({ ok: opened.push(url) }),
}))
vi.mock('@/qvapp-customer/utils/openTemporaryGroup', () => ({
  openTemporaryGroup: () => opened.push('customers'),
}))
beforeEach(() => {
  // Emptied in place, since the mocks hold on to this very array.
  opened.length = 0
  resetTempGroupInfo()
})

interface Given {
  fields?: string[]
  /** Of the board's time condition. */
  dates?: string[]
  config?: object
  choice?: object
  tap?: Partial<DrillTap>
  jump?: string
}
const team = { teamObj: { teamId: '7' } }
/**
 * The two fields belong together: `initUserIds` checks `tappedUserId` but returns `userIds`.
 */
const row = { tappedUserId: '2', userIds: ['2'] }
const period = 'startTime=S&endTime=E'

/** The refusal, the opened address, or the conditions that the customer list got. */
function outcome(
  spec: DrillSpec,
  { fields = ['last_event_time'], dates = ['S', 'E'], config = {}, choice, tap, jump }: Given,
) {
  // `config` is copied because `reset` may write to it, as in `followCount`, and objects such as
  // `people` serve several rows. A jump or a second filter field also turns `hasShowHistory` on.
  const scope: any = {
    config: { ...config },
    timeParams: { startTime: 'S', endTime: 'E', timeType: fields[0] },
    customerParam: {
      tempCondition: { conditions: fields.map(fieldCode => ({ fieldCode, values: dates })) },
    },
    hasShowHistory: Boolean(jump) || String(fields) !== 'last_event_time',
    drillRequestParams: jump ? { userListIds: [jump] } : null,
  }
  // Later spreads win: `reset` gives the fresh selection and `choice` overrides it, so `{
  // dealStatus: 2 }` replaces the empty status.
  const cardParams = { teamObj: {}, userId: '' as const, ...spec.reset(scope), ...choice }
  // Two consultants stand for everybody unless `tap` narrows them. After a jump for '9',
  // `initUserIds` gives ['9'], but with `row` it gives ['2'].
  const refusal = spec.drill!({ scope, cardParams, userIds: ['1', '2'], ...tap })
  if (refusal) expect(opened).toEqual([])
  // Nothing is awaited here. `goFollowList` is async, yet it runs synchronously up to its first
  // `await`, so `openPage` has already been called by now.
  if (opened[0] !== 'customers') return refusal ?? opened[0]
  const conditions = getTempGroupInfo().tempCondition.conditions!
  // An operator stands in for the values: the WeChat condition has an empty list and prints as
  // `wechat_id=is_empty`, while two consultants print as `user_id=1,2`.
  return conditions.map((one: any) => `${one.filedCode}=${one.operator ?? one.values}`).join(' ')
}

const time = 'last_event_time=S,E'
const people = { dimension: 'customer_num' }
const times = { dimension: 'follow_times' }
const byCustomer = { rule: 'belong_sale', dimension: 'customer', statDimension: 'customer' }
const byVisit = { rule: 'main_sale', dimension: 'visit', statDimension: 'visit' }
/**
 * The label is built from the numbers, so `bucket(120, 1000)` reads '120-1000分钟' and not '120分钟以上'
 * as in `receptionDurationEnum`; its table row expects code 4 all the same.
 */
const bucket = (start: number, end: number) => ({ duration: `${start}-${end}分钟`, start, end })
const cards = `/qvapp-aicard/aiCard/cardList?${period}`

// prettier-ignore
it.each<[string, DrillSpec, Given, string]>([
  ['all deals', dealCount, {}, `${time} deal_status=1,2,3`],
  ['one kind of a team', dealCount, { choice: { dealStatus: 2, ...team } }, `${time} deal_status=2 user_id=1,2`],
  ['the person of a staff-centre jump', dealCount, { jump: '9' }, `${time} deal_status=1,2,3 user_id=9`],
  ['a team after that jump', dealCount, { jump: '9', choice: team }, `${time} deal_status=1,2,3 user_id=9`],
  ['a staff row after that jump', dealCount, { jump: '9', tap: row }, `${time} deal_status=1,2,3 user_id=2`],
  ['a segment', dealCount, { fields: ['last_event_time', 'age'] }, '当前筛选条件暂不支持穿透客户列表'],
  ['AI levels', intentCount, { fields: ['follow_time'], config: { dimension: 'ai' }, tap: row }, 'follow_time=S,E ai_intent_level=A user_id=2'],
  ['later visits', visitCount, { choice: { visitType: 'third_more' } }, `${time} visit_status=3,4,5`],
  ['special visits', visitCount, { choice: { visitType: 'special', ...team } }, `${cards}&majorUserIdsStr=1、2&visitSpecial=1`],
  ['special visits by follow-up time', visitCount, { fields: ['follow_time'], choice: { visitType: 'special' } }, ' 暂不支持穿透，敬请期待'],
  ['followed visitors', followCount, { config: people }, `${time} follow_method=10,11,13,15`],
  ['WeChat and a team', followCount, { fields: ['follow_time'], config: people, choice: { wechatStatusType: 'notAdded', ...team } }, 'wechat_id=is_empty follow_time=S,E user_id=1,2'],
  ['follow-ups', followCount, { fields: ['follow_time'], config: times, choice: { followType: 'phone' }, tap: row }, `/qvapp-follow/follow/follow?${period}&followMethod=0&userIds=2`],
  ['follow-ups of all time', followCount, { fields: ['follow_time'], dates: [], config: times }, `/qvapp-follow/follow/follow?${period}`],
  ['follow-ups by visit time', followCount, { config: times }, '暂不支持穿透，敬请期待'],
  ['quality without a rule', qualityData, {}, '请先在编辑卡片中勾选“仅统计主销”或“仅统计归属销售”后再下钻'],
  ['quality of everybody', qualityData, { config: byCustomer }, `${time} user_id=1,2`],
  ['the longest receptions', timeCount, { config: byCustomer, choice: bucket(120, 1000) }, `${time} duration_type=4 user_id=1,2`],
  ['the shortest receptions', timeCount, { config: byVisit, choice: bucket(0, 30), tap: row }, `${cards}&visitSpecial=0&visitTimerStr=0、30&hasAudio=true&majorUserIdsStr=2`],
  ['an odd bucket', timeCount, { config: byVisit, choice: bucket(15, 45) }, '暂不支持穿透，敬请期待'],
  ['one visit stage', timeCount, { config: { ...byVisit, visitType: 'first' } }, '请选择全部来访阶段后再穿透'],
  ['reviews', displayData, { config: { rules: ['belong_sale'] }, tap: row }, `/qvapp-beta/customerTrim/index?${period}&pankeHasStatusStr=1、0&pankeAllUserIdsStr=2`],
  ['recordings without their rule', displayData, { config: { indicators: ['audio'], rules: ['belong_sale'] } }, '请先在工作表现卡片中勾选仅统计作为“主销”的录音覆盖率'],
  ['reviews after a jump', displayData, { config: { rules: ['belong_sale'] }, jump: '9' }, '暂不支持穿透，功能开发中，敬请期待'],
])('drills into %s', (_, spec, given, expected) => {
  expect(outcome(spec, given)).toBe(expected)
})

it('stores several ids instead of putting them into the address', () => {
  // Whatever follows the marker is taken for the key, so the key has to be the last parameter of
  // the address.
  const [, key] = outcome(qualityData, { config: byVisit }).split('&quantumJumpKey=')
  expect(takeJumpPayload(key)).toEqual({
    startTime: 'S',
    endTime: 'E',
    majorUserIds: ['1', '2'],
    visitSpecial: '0',
  })
})

const area = { fieldCode: 'area', values: ['学区'] }
// The function in the middle fills the customer list's stored filter, and the array is what the
// board should show after the first press. Conditions that came from a drill-down or a colleague's
// list must not reach the board.
it.each<[string, () => void, object[]]>([
  [
    "a drill-down's filter",
    () => openCustomers({ scope: { customerParam: {} } } as any, [userCondition(['9'])]),
    [],
  ],
  ["a colleague's customers", () => storeConsultantFilter('9'), []],
  ['its own filter, once', () => setTempGroupInfo({ isChange: true, conditions: [area] }), [area]],
])("takes over from the customer list, when the board's segment is deleted: %s", (_, fillList, expected) => {
  fillList()
  const { filter, changeTempButton } = useBoardFilter()
  // Pressed twice, because a filter that was taken over must not come back: for `area` the results
  // are [area] and then [].
  const left = [1, 2].map(() => {
    changeTempButton({ buttonType: 'rightButton' })
    return filter.value.tempCondition.conditions
  })
  expect(left).toEqual([expected, []])
})
