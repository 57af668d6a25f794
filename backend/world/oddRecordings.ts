/*
 * Works by side effects on import: it adds hand-made recordings to the shared store, then changes
 * visits that exist already, and finally adds two shares. The exported objects hold what the `add`
 * calls returned, for use by name elsewhere. The order matters, since the later steps look up a
 * recording and visits that must be there by then; a missing one throws while the module loads.
 * Customers 10190007 to 10190009 match the seventh to ninth sketches of project 1101 in
 * `oddCustomers.ts`, so a sketch inserted before them would shift these bindings to other people.
 */
import { recordings } from './recordings'
import { shares } from './shares'
import { dayAt, minutesAgo, msOf } from './time'
import { visits } from './visits'

/** Recordings that show each source and each state; the usual ones come with the visits. */
const mine = { estateId: '1101', userId: '9001' }
/**
 * Passed as `vorId` to the phone call and the chat, so that both follow-ups belong to the same
 * customer.
 */
const linXiao = '10100001'
const zhouNing = '10100003'
/** A visit of 林晓 that the cameras saw too. */
const filmed = '701000012'

/**
 * Both the start of the chat recording and the base for the times of its messages, so the two
 * can't drift apart.
 */
const wechatDay = dayAt(-2, '19:06')
/**
 * Gives a message its time in minutes after the chat began: `at(14)` is 14 * 60_000 = 840_000 ms
 * later, 19:20 for a start at 19:06. Begin and end are equal because a written message has no
 * length.
 */
const at = (minutes: number) => {
  const beginTime = msOf(wechatDay) + minutes * 60_000
  return { beginTime, endTime: beginTime }
}
/**
 * Spread into the messages with `customer` below, so that a role's name and its key stay paired.
 */
const consultant = { role: '销售顾问', roleKey: -1 }
const customer = { role: '客户', roleKey: 0 }

/**
 * The `add` calls run from top to bottom while this object is built, so the recordings exist even
 * if nobody reads the export. Ids are fixed by hand and must differ from each other and from those
 * added further down. Where a field such as `status` is left out, `recordings.add` decides.
 */
export const oddRecordings = {
  /** Just off the badge, no visit yet. */
  fresh: recordings.add({
    ...mine,
    id: '795000001',
    kind: 'visit',
    startTime: minutesAgo(9),
    status: 0,
    talk: 'first-visit',
  }),
  failed: recordings.add({
    ...mine,
    id: '795000002',
    kind: 'visit',
    startTime: dayAt(-1, '16:20'),
    status: 5,
    talk: 'price-talk',
  }),
  soundless: recordings.add({
    ...mine,
    id: '795000003',
    kind: 'visit',
    startTime: dayAt(-3, '11:05'),
    talk: 'price-talk',
    fileId: '',
  }),
  recycled: recordings.add({
    ...mine,
    id: '795000004',
    kind: 'visit',
    startTime: dayAt(-4, '15:40'),
    talk: 'short',
    isRecycled: true,
  }),
  call: recordings.add({
    ...mine,
    id: '795000005',
    kind: 'follow',
    vorId: linXiao,
    startTime: dayAt(-2, '18:12'),
    talk: 'phone-follow-up',
  }),
  messages: recordings.add({
    ...mine,
    id: '795000006',
    kind: 'follow',
    vorId: linXiao,
    startTime: wechatDay,
    status: 2,
    messages: [
      { ...consultant, ...at(0), textType: 1, text: '林女士晚上好，您要的 118㎡ 三房户型图我发给您。' },
      {
        ...consultant,
        ...at(1),
        textType: 4,
        text: '云栖雅苑118㎡三房户型图与采光分析说明.pdf',
        fileId: { name: '户型图.pdf', url: '/local-backend/library/floor-plan.pdf' },
      },
      {
        ...consultant,
        ...at(2),
        textType: 4,
        text: '样板间实拍.mp4',
        fileId: { name: '样板间实拍.mp4', url: '/local-backend/documents/show-flat.mp4' },
      },
      { ...customer, ...at(14), textType: 1, text: '收到了，主卧飘窗可以拆吗？' },
      { ...consultant, ...at(16), textType: 3, text: '可以拆，不是承重墙，物业备案就行。' },
      { ...customer, ...at(21), textType: 1, text: '好的，周六下午我带先生再过去看看。' },
    ],
  }),
  review: recordings.add({
    ...mine,
    id: '795000007',
    kind: 'panke',
    vorId: zhouNing,
    startTime: dayAt(-1, '18:30'),
    talk: 'price-talk',
  }),
  salesReview: recordings.add({
    ...mine,
    id: '795000008',
    kind: 'sales',
    startTime: dayAt(-6, '09:10'),
    talk: 'second-visit',
  }),

  // in the recording centre
  meeting: recordings.add({
    ...mine,
    userId: '9002',
    id: '795000011',
    kind: 'note',
    startTime: dayAt(-1, '17:30'),
    talk: 'sales-session',
    businessScene: 'meeting',
    showName: '周会：林晓的下一步',
  }),
  silentNote: recordings.add({
    ...mine,
    id: '795000012',
    kind: 'note',
    startTime: dayAt(-1, '09:00'),
    status: 5,
    fileId: '70000006',
    duration: 20_000,
    businessScene: 'general',
  }),
  brokenNote: recordings.add({
    ...mine,
    id: '795000013',
    kind: 'note',
    startTime: dayAt(-2, '09:00'),
    status: 5,
    talk: 'price-talk',
    businessScene: 'panke-sale',
  }),
  waitingNote: recordings.add({
    ...mine,
    id: '795000014',
    kind: 'note',
    startTime: minutesAgo(20),
    status: 0,
    talk: 'first-visit',
    businessScene: 'interview',
  }),
}

// Changes the stored recording in place, so whoever looks it up later sees the flag. The recording
// must have been added before this line runs, because the `!` only silences the type checker and a
// miss would throw.
recordings.find(filmed)!.hasVideo = true

// Its length is not known.
recordings.add({
  ...mine,
  id: '795000023',
  kind: 'note',
  startTime: dayAt(-43, '09:40'),
  talk: 'short',
  duration: 0,
  businessScene: 'general',
  showName: '晨会录音',
})

// Bound by hand: to a special visit, and to one of weeks before.
const [early, special] = visits.ofCustomer('10190007')
/**
 * The fields that the two recordings below share. `as const` keeps `kind` and `talk` as literals;
 * as plain strings they would be too wide for a parameter that takes only certain values.
 */
const byHand = { ...mine, kind: 'visit', vorId: '10190007', talk: 'short' } as const
// Takes its start from the visit itself, so recording and visit agree in time.
recordings.add({ ...byHand, id: '795000021', visitId: special.id, startTime: special.startTime })
// The visit is named by id, since the times don't match: the sketch puts the earlier visit on day
// -72, while this recording is from day -45.
recordings.add({ ...byHand, id: '795000022', visitId: early.id, startTime: dayAt(-45, '11:10') })
// Received together.
const [alone] = visits.ofCustomer('10190008')
/**
 * Takes the first visit, the only one in this customer's sketch. It begins at the same time as the
 * visit in `alone`, which has the recording that both will share.
 */
const [together] = visits.ofCustomer('10190009')
// Uses the recording that the first of the pair already has instead of adding another, so one
// recording serves two visits.
recordings.bind(recordings.find(alone.recordingIds[0])!, together)
// The sketches declare these three visits as NO_AUDIO. Now that they have recordings, state and
// reason have to change together, or a visit would be done and still give a reason for lacking
// audio.
for (const visit of [early, special, together]) Object.assign(visit, { state: 'DONE', noAudioReason: '' })
// The shared recording covers both visits, so they also end together.
together.endTime = alone.endTime

/**
 * The passage below adds its bounds to these fields: from 60_000 to 150_000, a stretch of 90_000
 * within the filmed recording.
 */
const share = {
  recordingId: filmed,
  userId: '9001',
  remark: '三房采光怎么讲，可以参考这一段',
  views: 12,
  listens: 5,
}
/**
 * The tokens are fixed, so the addresses of these two shares stay the same from one start to the
 * next. Both point at the filmed recording, one as `recordingId` and the other as `bizId`.
 */
export const sampleShares = {
  passage: shares.add({ ...share, beginTime: 60_000, endTime: 150_000, token: 'sample-passage' }),
  summaries: shares.addSummaries({
    bizId: filmed,
    tenantId: '11',
    estateId: '1101',
    userId: '9001',
    token: 'sample-summaries',
  }),
}
