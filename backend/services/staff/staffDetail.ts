/*
 * Answers the staff detail page: head figures, view records, summaries and a timeline of visits
 * and follow-ups. Views and summary tasks sit in two kept maps, while everything else is worked
 * out from the world's records per request. No job writes the summaries: a task holds little more
 * than its times, and summary derives state and text from them on each read.
 */
import { cursorPage, detailPath, requireStaff, windowOf, within } from '#backend/records/staff/access'
import { repliesOf } from '#backend/records/staff/comments'
import { dimensions, figuresOf, scoresOf, visitsOf } from '#backend/records/staff/figures'
import { keep } from '#backend/server/kept'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { dayAt, stamp } from '#backend/world/time'

/**
 * Event id to the pair of viewed staff member and viewer. A view event sent twice under one id
 * overwrites itself and counts once.
 */
const views = keep(
  'staffViews',
  () =>
    new Map([
      ['sample-1', ['9001', '9002']],
      ['sample-2', ['9001', '9004']],
      ['sample-3', ['9001', '9002']],
    ]),
)
/**
 * One entry per view, so a person who looked twice appears twice. The info route counts these as
 * they are; the view records group them.
 */
const viewersOf = (staffId: string) =>
  [...views.values()].filter(([id]) => id === staffId).map(([, viewer]) => viewer)

interface SummaryTask {
  id: string
  /**
   * Shown as the generation time and also used as the end of the data the summary covers.
   */
  time: string
  /**
   * Milliseconds since the epoch; until then the task reads as generating. The 0 in the samples
   * makes them ready at once.
   */
  readyAt: number
  isFailed?: boolean
}
/**
 * Tasks per staff member, newest first: the first one is taken as the latest and marked current.
 */
const tasks = keep(
  'staffSummaryTasks',
  () =>
    new Map<string, SummaryTask[]>([
      [
        '9001',
        [1, 8, 15].map(days => ({
          id: `52000${days}`,
          time: dayAt(-days, '21:00'),
          readyAt: 0,
          isFailed: days === 8,
        })),
      ],
    ]),
)
const newTask = (): SummaryTask => ({ id: String(Date.now()), time: stamp(), readyAt: Date.now() + 4000 })
const tasksOf = (call: Call) => tasks.get(requireStaff(call).id) ?? []

/**
 * The order of the checks matters: failure comes first, then waiting, then lack of data, and only
 * a task that passes all three gets a text. The index is the place in the task list, where 0 is
 * current.
 */
function summary(call: Call, task: SummaryTask, index = 0) {
  const head = { id: task.id, taskId: task.id, generatedAt: task.time }
  if (task.isFailed)
    return { ...head, summaryStatus: 'FAILED', failureReason: '模型响应超时', retryable: true }
  if (task.readyAt > Date.now()) return { ...head, summaryStatus: 'EMPTY', taskStatus: 'GENERATING' }
  // The 90 days end at the time of the task, not now, so an older summary goes on describing its
  // own period.
  const window = windowOf({ period: 'LAST_90_DAYS', cutoffTime: task.time })
  const visits = visitsOf(call.params.userId, call.session.estateId, window)
  const { values, count } = scoresOf(visits)
  // Has to come before the ranking, which asserts that the values are not null.
  if (!count) return { ...head, summaryStatus: 'NO_DATA', taskStatus: 'NO_DATA' }
  const { customers, deals, revisitRate } = figuresOf(visits)
  // Highest first: the text names the first two as strengths and the last as the weak point.
  const ranked = dimensions
    .map(({ name }, at) => ({ name, value: values[at]! }))
    .sort((a, b) => b.value - a.value)
  const content = `近 90 天接待 ${customers} 位客户，成交 ${deals} 位，复访率**${revisitRate}%**。\n\n- **优势：**${ranked[0].name}、${ranked[1].name}表现稳定。\n- **待提升：**${ranked.at(-1)!.name}得分最低，建议结合触发记录逐条复盘。`
  return {
    ...head,
    hasSummary: true,
    summaryStatus: 'SUCCESS',
    summaryId: task.id,
    current: !index,
    content,
    dataStartTime: window.startTime,
    dataEndTime: window.endTime,
  }
}

const eventTypes = [
  { code: 'VISIT', name: '来访接待' },
  { code: 'FOLLOW', name: '客户跟进' },
]

function journey(call: Call) {
  const { world, session, body } = call
  const { id } = requireStaff(call)
  // The client sends back the cutoff it got with the first page, so later pages are cut from the
  // same window even as time moves on.
  const window = windowOf({ ...body, cutoffTime: body.snapshotCutoffTime })
  // A missing or empty list lets everything through. Values are compared as strings, so the number
  // 5 matches the id '5'.
  const allows = (list: string[] | undefined, value: unknown) => !list?.length || list.includes(String(value))
  const all = world.customers
    .ofEstate(session.estateId)
    .filter(
      one =>
        one.consultantId === id &&
        allows(body.intentLevels, one.intentLevel) &&
        allows(body.visitStageIds, Math.min(5, one.visitCount)) &&
        (one.name + one.phone).includes(body.customerKeyword ?? ''),
    )
    .flatMap(customer => {
      // Fields shared by the events of one customer. Visit events replace visitCount with their
      // own ordinal; follow-ups keep the customer's total.
      const about = {
        customerId: customer.vorId,
        customerName: customer.name,
        customerAvatar: customer.avatar.url,
        customerPhone: world.customers.maskPhone(customer.phone),
        intentLevel: customer.intentLevel,
        visitCount: customer.visitCount,
        customerPortrait: customer.describe,
      }
      // The prefixes v and f keep a visit and a follow-up with the same number from sharing an id.
      return [
        ...world.visits.ofCustomer(customer.vorId).map(visit => ({
          ...about,
          id: `v${visit.id}`,
          eventType: 'VISIT',
          eventTitle: '来访接待',
          eventTime: visit.startTime,
          visitCount: visit.ordinal,
        })),
        ...world.follows.ofCustomer(customer).map(follow => ({
          ...about,
          id: `f${follow.id}`,
          eventType: 'FOLLOW',
          eventTitle: '客户跟进',
          eventTime: follow.time,
        })),
      ]
    })
    .filter(event => within(window, event.eventTime) && allows(body.eventTypes, event.eventType))
    .sort((a, b) => b.eventTime.localeCompare(a.eventTime))
  const { nextCursorId, ...page } = cursorPage(
    all,
    { cursorId: body.cursorEventUid, pageSize: body.pageSize },
    event => event.eventTime,
  )
  return { ...page, nextCursorEventUid: nextCursorId, snapshotCutoffTime: window.cutoffTime, dataReady: true }
}

export default defineService({
  [`GET ${detailPath}/info` as const]: (call: Call) => {
    const { world, user, session } = call
    const person = requireStaff(call)
    // Decides about the voice session and the history. Managers cannot start a voice session about
    // themselves.
    const isManager = world.people.manages(user, session.estateId)
    return {
      name: person.name,
      avatar: person.avatar,
      teamName: world.people.teamIn(person, session.estateId)?.name,
      canViewRecords: true,
      canStartVoiceSession: isManager && person.id !== user.id,
      canViewHistoryAndRecords: isManager,
      customerCount: world.customers
        .ofEstate(session.estateId)
        .filter(one => one.valid && one.consultantId === person.id).length,
      recordingDurationHours: figuresOf(visitsOf(person.id, session.estateId, windowOf({ period: 'ALL' })))
        .hours,
      viewCount: viewersOf(person.id).length,
      commentCount: repliesOf(person.id).length,
    }
  },
  [`POST ${detailPath}/view-events` as const]: (call: Call) =>
    void views.set(call.body.eventId, [requireStaff(call).id, call.user.id]),
  [`GET ${detailPath}/view-records` as const]: (call: Call) => {
    const viewers = viewersOf(requireStaff(call).id)
    // Viewers in order of their first view: views by 9002, 9004 and 9002 give two rows, with
    // counts 2 and 1.
    const all = [...new Set(viewers)].map(call.world.people.get).map(({ id, name, avatar }) => ({
      viewerUserId: id,
      viewerName: name,
      viewerAvatar: avatar,
      viewCount: viewers.filter(viewer => viewer === id).length,
    }))
    const { pageNum: page, pageSize: size = 20 } = call.query
    const { content, total, page: pageNum } = paged(all, { page, size })
    return { items: content, pageNum, total }
  },
  [`GET ${detailPath}/summary/latest` as const]: (call: Call) => {
    const [latest] = tasksOf(call)
    // The default of false stands unless summary reports success; without a task, spreading
    // undefined adds nothing.
    return { hasSummary: false, ...(latest && summary(call, latest)) }
  },
  [`POST ${detailPath}/summary/first-view` as const]: (call: Call) => {
    // Only the first view starts a task, so opening the page again does not start another. The
    // list is read anew below to pick up the task just stored.
    if (!tasksOf(call).length) tasks.set(call.params.userId, [newTask()])
    return { taskStatus: 'GENERATING', ...summary(call, tasksOf(call)[0]) }
  },
  [`GET ${detailPath}/summary/history` as const]: (call: Call) =>
    cursorPage(
      tasksOf(call).map((task, index) => summary(call, task, index)),
      call.query,
      item => item.generatedAt,
    ),
  [`POST ${detailPath}/summary/history/:taskId/retry` as const]: (call: Call) => {
    const all = tasksOf(call)
    const failed = all.find(one => one.id === call.params.taskId && one.isFailed)
    if (!failed) refuse('400', '该总结不能重新生成')
    const task = newTask()
    // The new task takes the front and the failed one disappears, so the retried summary becomes
    // the current one whatever its old place.
    tasks.set(call.params.userId, [task, ...all.filter(one => one !== failed)])
    return { retryTaskId: task.id }
  },
  // The stage ids '1' to '5' are what journey compares with the visit count capped at 5, so a
  // customer with seven visits falls under '5'.
  [`GET ${detailPath}/journey/options` as const]: () => ({
    industry: 0,
    eventTypes,
    visitStages: ['首访', '二访', '三访', '四访', '五访及以上'].map((name, index) => ({
      id: String(index + 1),
      name,
    })),
  }),
  [`POST ${detailPath}/journey/page` as const]: journey,
})
