/** The rules of the campaign page. */
import type {
  CampaignDay,
  CampaignDetail,
  CampaignProgress,
  PrizeCollection,
} from '@/qv-base/http/interfaces/campaign'
import { toTimestampMs } from '@/utils/date'

const day = 24 * 3600_000

/**
 * One `now` serves all four answers, so they agree with each other. At the very moment of the end
 * both `isDoing` and `isEnd` are false. A day that has begun counts as a whole one: with 25 hours
 * left, trunc(1.04) + 1 gives 2, and with one hour left it gives 1.
 */
export function campaignPhase({ startTime, endTime }: Partial<CampaignDetail>, now = Date.now()) {
  const isStart = toTimestampMs(startTime) < now
  const end = toTimestampMs(endTime)
  const isDoing = isStart && end > now
  return {
    isStart,
    isEnd: end < now,
    isDoing,
    remainingDays: isDoing ? Math.trunc((end - now) / day) + 1 : 0,
  }
}
export type CampaignPhase = ReturnType<typeof campaignPhase>

/** Throws when the text is no JSON. */
export function readConfig(config = '{}'): { pictures: string[]; rules: string[] } {
  // The text `null` parses without an error, so the fallback is needed before destructuring.
  const { prize, rule } = JSON.parse(config) ?? {}
  // Wrapping and flattening accepts a single string as well as a list: 'a' and ['a'] both become
  // ['a'], and a missing value becomes [].
  return { pictures: [prize?.urls ?? []].flat(), rules: [rule?.content ?? []].flat() }
}

export const challengeDays = (details?: CampaignDay[] | null) =>
  (details ?? []).map(entry => {
    const date = new Date(toTimestampMs(entry.date))
    // Month and day are in the device's time zone and without leading zeros, such as 3/5.
    return { ...entry, dateText: entry.date ? `${date.getMonth() + 1}/${date.getDate()}` : '--' }
  })

export function todayOf(days?: CampaignDay[] | null) {
  const details = days ?? []
  const index = details.findIndex(({ today }) => today)
  // Without a day marked as today the index is -1: nothing is found there, so today is unfinished,
  // and the id falls back to `day-0`.
  return { isFinishToday: Boolean(details[index]?.achieve), currentDayId: `day-${Math.max(0, index)}` }
}

export type CampaignPopup = 'rule' | 'end' | 'tip' | 'pickPri' | 'receivePri' | 'address' | 'priShow'

/** What the main button says, and the popup that it opens. */
export function mainStep(
  status: number | undefined,
  { isStart, isDoing }: CampaignPhase,
  { status: joinStatus = 'notparticipating' }: Partial<CampaignProgress>,
  { prizeId }: Partial<PrizeCollection>,
): { text: string; opens?: CampaignPopup } {
  // The order of these checks decides. Status 0 outranks even a prize that is won, and a missing
  // or zero `prizeId` means that none has been claimed.
  if (status === 0) return { text: '活动已结束' }
  if (joinStatus === 'achieved' && !prizeId) return { text: '领取奖品', opens: 'receivePri' }
  if (prizeId) return { text: '查看我的奖品', opens: 'priShow' }
  // Without `opens` the button only shows its text, and a tap does nothing.
  if (joinStatus === 'ongoing') return { text: '挑战进行中，继续加油' }
  if (isDoing) return { text: '立即报名', opens: 'pickPri' }
  // The campaign has not loaded.
  if (status === undefined) return { text: '' }
  return { text: isStart ? '活动已结束' : '活动未开始' }
}

export interface Delivery {
  name: string
  phone: string
  address: string
}

/** What the popup shows; the delivery is typed into it. */
export const popParamsOf = (type: CampaignPopup, tip = '') => ({
  type,
  tip,
  name: '',
  phone: '',
  address: '',
})
export type PopParams = ReturnType<typeof popParamsOf>

/**
 * The hyphen at the end stands for itself. Spaces and commas fail: 3栋-502 passes, 3栋 502 does not.
 */
const plain = /^[一-龥A-Za-z0-9_—-]+$/

/** The first thing that is wrong; `duration` in ms where people need time to read it. */
export function deliveryProblem({
  name,
  phone,
  address,
}: Delivery): { title: string; duration?: number } | undefined {
  // Missing fields are named before forbidden characters, so an empty name is never reported as a
  // badly written one.
  if (!name) return { title: '请输入收货姓名' }
  if (phone.length !== 11) return { title: '请输入11位手机号' }
  if (!address) return { title: '请输入收货地址' }
  if (!plain.test(name)) return { title: '姓名只能输入中文、字母、数字、下划线', duration: 3000 }
  if (!plain.test(address)) return { title: '地址只能输入中文、字母、数字、下划线', duration: 3000 }
  return undefined
}
