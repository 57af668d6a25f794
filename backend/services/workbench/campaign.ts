/*
 * Runs a recording challenge with sign-up for a chosen prize, daily progress, a ranking and the
 * prize claim. The state of each person lives in entries, and entryOf reads it with a default for
 * those who have none. Sign-up works only from that default state, and a claim only from an
 * achieved entry that has no claim yet.
 */
import type {
  CampaignDay,
  CampaignProgress,
  PrizeCollection,
} from '../../../src/qv-base/http/interfaces/campaign'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { dayAt } from '#backend/world/time'

/**
 * The calendar is relative to today: a running campaign began 12 days ago and ends 18 days ahead,
 * 30 in all, so its dates move on with each day.
 */
const length = 30
const passed = 12
const needed = 10

const prizes = ['蓝牙耳机', '保温杯', '通勤双肩包'].map((name, index) => ({
  id: index + 1,
  name,
  url: `/oss/field/aicard/campaign-prize-${index + 1}.png`,
}))
const rules = [
  '1. 活动期间报名并选择奖品，即开始挑战。',
  '2. 每天用工牌录下至少两次接待，当天计为达标。',
  `3. 累计达标 ${needed} 天即挑战成功，可领取所选奖品。`,
]

interface Entry {
  status: NonNullable<CampaignProgress['status']>
  prizeId: number
  /** Days on which the goal was met. */
  done: number
  /**
   * Its presence marks the prize as collected and blocks a second claim.
   */
  claim?: PrizeCollection
}

/** Entries by person: the consultant may sign up, the others show the later states. */
const entries = keep(
  'campaign',
  () =>
    new Map<string, Entry>([
      ['9002', { status: 'ongoing', prizeId: 2, done: 7 }],
      ['9003', { status: 'achieved', prizeId: 1, done: 10 }],
      [
        '9004',
        {
          status: 'achieved',
          prizeId: 3,
          done: 11,
          claim: { prizeId: 3, name: '顾衡', phone: '13800000004', address: '杭州市西湖区云栖路1号' },
        },
      ],
    ]),
)
/**
 * The default is not stored, so reading the progress signs nobody up.
 */
const entryOf = ({ user }: Call): Entry =>
  entries.get(user.id) ?? { status: 'notparticipating', prizeId: 0, done: 0 }

/** The second tenant's campaign is over. */
const hasEnded = ({ session }: Call) => session.tenantId === '12'

/**
 * The met days are drawn as one unbroken run that ends yesterday. With done 7 the indexes 5 to 11
 * are met, and today, index 12, is not.
 */
function daysOf({ done }: Entry): CampaignDay[] {
  return Array.from({ length }, (_, index) => ({
    date: dayAt(index - passed, '00:00').slice(0, 10),
    today: index === passed,
    achieve: index >= passed - done && index < passed,
  }))
}

function claimOf(call: Call): PrizeCollection | undefined {
  const { claim } = entryOf(call)
  // Without a claim the lookup finds nothing and the answer is undefined.
  const prize = prizes.find(({ id }) => id === claim?.prizeId)
  return claim && { ...claim, prizeName: prize?.name, prizeUrl: prize?.url }
}

export default defineService({
  'GET /ai-voice/audio-motivate/detail': call => ({
    status: hasEnded(call) ? 0 : 1,
    startTime: dayAt(hasEnded(call) ? -60 : -passed, '00:00'),
    endTime: dayAt(hasEnded(call) ? -30 : length - passed, '00:00'),
    config: JSON.stringify({ prize: { urls: prizes.map(({ url }) => url) }, rule: { content: rules } }),
  }),
  'GET /ai-voice/audio-motivate/enable': ({ world, user }) =>
    world.devices.ofUser(user.id) || user.id === '9001'
      ? { enable: true }
      : { enable: false, message: '绑定工牌后才能参加活动' },
  'POST /ai-voice/audio-motivate/user-progress': call => {
    const entry = entryOf(call)
    return {
      status: entry.status,
      details: daysOf(entry),
      achieveDays: entry.done,
      needAchieveTotalDays: needed,
      prePrizeId: entry.prizeId,
      prizeCollection: Boolean(entry.claim),
    }
  },
  'GET /ai-voice/audio-motivate/prize-collection/detail': claimOf,
  'GET /ai-voice/audio-motivate/rank': ({ world }) => {
    const people = world.people.all.filter(person => person.tenantId === '11').slice(0, 12)
    // People without an entry get a number from their place, 9 for the first and then falling to a
    // floor of 1. Zeros are dropped afterwards, which removes those who have just signed up, so
    // totalCount leaves them out too.
    const rankList = people
      .map(({ id, name, avatar }, index) => ({
        userId: id,
        name,
        avatar: avatar.url,
        achieveDays: entries.get(id)?.done ?? (id === '9001' ? 0 : Math.max(1, 9 - index)),
      }))
      .filter(({ achieveDays }) => achieveDays)
      .sort((a, b) => b.achieveDays - a.achieveDays)
    return {
      achieveCount: rankList.filter(({ achieveDays }) => achieveDays >= needed).length,
      totalCount: rankList.length,
      rankList,
    }
  },
  'GET /ai-voice/audio-motivate/prize/list': () => prizes,
  'POST /ai-voice/audio-motivate/sign-up': call => {
    const prize = prizes.find(({ id }) => id === Number(call.body.prePrizeId)) ?? refuse('400', '奖品不存在')
    if (hasEnded(call)) refuse('400', '活动已结束')
    if (entryOf(call).status !== 'notparticipating') refuse('400', '您已报名，请勿重复操作')
    entries.set(call.user.id, { status: 'ongoing', prizeId: prize.id, done: 0 })
  },
  'POST /ai-voice/audio-motivate/prize-collection': call => {
    // Failed checks return hasCollect false with a message instead of refusing, so the caller has
    // to read the answer. The phone must be 11 digits beginning with 1.
    const entry = entryOf(call)
    if (entry.status !== 'achieved') return { hasCollect: false, message: '挑战还未成功，继续加油' }
    if (entry.claim) return { hasCollect: false, message: '您已领取过奖品' }
    const { prizeId, name, phone, address } = call.body
    if (!/^1\d{10}$/.test(phone)) return { hasCollect: false, message: '手机号格式错误，请重新填写' }
    entries.set(call.user.id, { ...entry, claim: { prizeId: Number(prizeId), name, phone, address } })
    return { hasCollect: true }
  },
})
