/*
 * Tests the rule texts, the rule form, saving a task, loading and toggling the list, and the list
 * page against a simulated backend. Tests set entries in `backend.answers`, keyed by method and
 * path, and read `backend.requests` and `backend.toasts` afterwards. An entry may be a function,
 * so an answer can depend on the request, change with the state of the test or be held back by a
 * promise. The tests about overlapping loads rely on this to fix the order in which answers
 * arrive.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { blankRule, buildClawSchedule, fitsForm, ruleProblem, type RuleForm } from '../task/ruleForm'
import { useTaskForm } from '../task/useTaskForm'
import { formatScheduleRule } from './composables/clawSchedule'
import { useClawScheduleTasks } from './composables/useClawScheduleTasks'
import SchedulePage from './index.page.vue'
import { toggleErrorText } from './taskErrors'

const base = '/vorclaw/app/v2/schedule-tasks'
let backend: ReturnType<typeof useBackend>
// A new backend for each test keeps answers and recorded requests from leaking into the next one.
beforeEach(() => {
  backend = useBackend()
  setEstateInfoSync({ id: 'p1' })
})
afterEach(() => backend.end())

// An empty type is read as cron. Weekday 7 lies outside 0 to 6 and the last rule has six fields,
// so both come back as written.
it.each([
  ['once', '', '单次执行'],
  ['INTERVAL', '10m', '每10分钟'],
  ['interval', 'abc', '每 abc'],
  ['cron', '30 8 * * ?', '每天 08:30'],
  ['cron', '0 9 * * 1,0', '每周一、日 09:00'],
  ['', '0 9 1,15 * *', '每月1日、15日 09:00'],
  ['cron', '0 9 * * 7', '0 9 * * 7'],
  ['cron', '0 0 9 * * *', '0 0 9 * * *'],
])('words the rule %s "%s"', (Type, Expr, text) =>
  expect(formatScheduleRule({ Schedule: { Type, Expr } })).toBe(text),
)

// Days are sorted by editor position before the conversion: [6, 0] becomes [0, 6] and then "1,0",
// so Sunday comes last. Without a chosen weekday the rule falls back to Monday, and a repeated
// month day is sent once.
it.each<[Partial<RuleForm>, string]>([
  [{ dailyTime: '8:5' }, '5 8 * * *'],
  [{ frequencyType: 'weekly' }, '0 8 * * 1'],
  [{ frequencyType: 'weekly', selectedWeekdays: [6, 0] }, '0 8 * * 1,0'],
  [{ frequencyType: 'monthly', selectedMonthDays: [15, 1, 15] }, '0 8 1,15 * *'],
  [{ frequencyType: 'single', singleDate: '2030-01-02', singleTime: '09:30' }, '2030-01-02T09:30:00'],
])('builds %j', (form, Expr) => expect(buildClawSchedule(form).Expr).toBe(Expr))

// The clock stands at 09:30 on 2 January 2030, as months count from 0 in `Date`. A run at that
// very minute is already too late, and 09:31 passes. An empty interval converts to 0, an integer,
// so it gets the range message and not the one for invalid numbers.
it.each<[Partial<RuleForm>, string]>([
  [{ frequencyType: 'interval', intervalValue: '1.5' }, '请输入有效的间隔时间'],
  [{ frequencyType: 'interval', intervalValue: '' }, '分钟间隔范围为5-1440'],
  [{ frequencyType: 'single' }, '请选择执行时间'],
  [{ frequencyType: 'single', singleDate: '2030-1-2', singleTime: '9:30' }, '执行时间不能早于当前时间'],
  [{ frequencyType: 'single', singleDate: '2030-01-02', singleTime: '09:31' }, ''],
])('checks %j', (form, text) =>
  expect(ruleProblem({ ...blankRule(), ...form }, +new Date(2030, 0, 2, 9, 30))).toBe(text),
)

// The first save must send the stored text untouched, even where the form could express it.
// Picking another frequency drops the stored rule, so the second save builds "10m" from the blank
// interval values. "05 8 ? * 0,1" fits because leading zeros, "?" and the order of days make no
// difference.
it.each([
  ['0 9 * * 1-5', false],
  ['*/5 * * * *', false],
  ['0 9 1 6 *', false],
  ['05 8 ? * 0,1', true],
  ['0 8 * * ?', true],
])('keeps the stored rule "%s" until the user picks one', async (Expr, fits) => {
  const form = useTaskForm()
  form.taskId = 't'
  form.fill({ TaskId: 't', Name: '名', Instruction: '事', Schedule: { Type: 'cron', Expr } })
  expect(fitsForm(form.storedSchedule!)).toBe(fits)
  await form.save()
  form.changeRule({ frequencyType: 'interval' })
  await form.save()
  expect(
    backend.requests.filter(({ method }) => method === 'PATCH').map(({ data }) => data.Schedule.Expr),
  ).toEqual([Expr, '10m'])
})

// A stored schedule without an expression is not kept, so the default of 08:00 daily is built.
// "1m" is kept although it is under the form's minimum of 5 minutes. Both channels must survive a
// form that offers one.
it.each([
  ['cron', '', '0 8 * * *'],
  ['interval', '1m', '1m'],
])('saves a stored %s rule "%s" as "%s"', async (Type, Expr, saved) => {
  const form = useTaskForm()
  form.taskId = 't'
  const PushChannels = ['wechat', 'feishu']
  form.fill({ TaskId: 't', Name: '名', Instruction: '事', PushChannels, Schedule: { Type, Expr } })
  expect(await form.save()).toBe(true)
  expect(backend.requests.at(-1)!.data).toMatchObject({ PushChannels, Schedule: { Expr: saved } })
})

// `save` puts -1 in place of the absent code, which has to end as a failure toast.
it('does not report a response without a code as saved', async () => {
  backend.answers[`POST ${base}`] = { code: undefined }
  const form = Object.assign(useTaskForm(), { name: '名', instruction: '事' })
  expect([await form.save(), backend.toasts]).toEqual([false, ['定时任务保存失败']])
})

/**
 * Has the same content as the task the form sends below with its default rule. The absent channels
 * compare equal to the form's empty list.
 */
const sent = { Name: '名', Instruction: '事', Schedule: { Type: 'cron', Expr: '0 8 * * *' } }
// Only a task that appeared after the first request and has the same content may be updated by the
// second save. One that was listed before, or runs at 18:00 instead of 08:00, is someone else's,
// and the task is posted again.
it.each([
  ['was created', [], [sent], ['POST', 'PATCH']],
  ['never arrived, beside an older one like it', [sent], [], ['POST', 'POST']],
  [
    'never arrived, but one for another time did',
    [],
    [{ ...sent, Schedule: { Type: 'cron', Expr: '0 18 * * *' } }],
    ['POST', 'POST'],
  ],
])('creates a task once whose first request %s', async (_, old, added, ways) => {
  let listed: object[] = old
  backend.answers[`GET ${base}`] = () => ({
    data: {
      Items: listed.map((task, at) => ({ TaskId: `t${at}`, ...task })),
      Pagination: { TotalCount: listed.length, PageNumber: 1, PageSize: 20 },
    },
  })
  backend.answers['GET /vorclaw/app/v2/my-skills/default-template'] = { data: { templateId: 't' } }
  // The first POST changes the list as the row says and then fails as if its answer were lost. It
  // also replaces its own entry, so a repeated POST succeeds.
  backend.answers[`POST ${base}`] = () => {
    listed = [...old, ...added]
    backend.answers[`POST ${base}`] = { code: 0, data: { TaskId: 'b' } }
    return new Error('lost')
  }
  const form = Object.assign(useTaskForm(), { name: '名', instruction: '事' })
  // Covers both ways to recover: within the first save or by saving again. Either way the sequence
  // of writes below must match.
  if (!(await form.save())) expect(await form.save()).toBe(true)
  const sentWays = backend.requests.map(({ method }) => method).filter(method => method !== 'GET')
  expect([sentWays, backend.toasts.at(-1)]).toEqual([ways, '已新建'])
})

// The page size is 2. Four tasks end on page 2, so a repeat there is harmless; with five, page 2
// is not the last and the same repeat is an error that leaves the list empty. "complete" has an
// overlap on "b", which is listed once.
it.each([
  ['complete', 5, [['a', 'b'], ['b', 'c'], ['d']], 'abcd', ''],
  [
    'repeated last page',
    4,
    [
      ['a', 'b'],
      ['a', 'b'],
    ],
    'ab',
    '',
  ],
  [
    'stuck',
    5,
    [
      ['a', 'b'],
      ['a', 'b'],
    ],
    '',
    '定时任务列表分页未推进',
  ],
  ['task without an id', 1, [['']], '', '定时任务缺少 TaskId'],
  ['failed runs', 2, [['x', 'a']], 'xa', '定时任务执行记录响应缺少 Items'],
])('loads a task list: %s', async (_, TotalCount, pages, ids, error) => {
  backend.answers[`GET ${base}`] = ({ data: { page } }) => ({
    data: {
      Items: pages[page - 1].map(TaskId => ({ TaskId })),
      Pagination: { TotalCount, PageNumber: page, PageSize: 2 },
    },
  })
  // There is no answer for the runs of "x". Its failure must reach `error` while "a", listed after
  // it, still gets its runs.
  for (const id of 'abcd')
    backend.answers[`GET ${base}/${id}/runs`] = { data: { Items: [{ Status: 'SKIPPED' }] } }
  const schedule = useClawScheduleTasks()
  await schedule.loadTasks()
  expect([schedule.tasks.map(({ id }) => id).join(''), schedule.error]).toEqual([ids, error])
  if (ids) expect(schedule.tasks.at(-1)!.records).toMatchObject([{ statusText: '执行成功' }])
})

it('keeps the runs on screen while a refresh loads them again', async () => {
  const Pagination = { TotalCount: 1, PageNumber: 1, PageSize: 20 }
  backend.answers[`GET ${base}`] = { data: { Items: [{ TaskId: 'a' }], Pagination } }
  const schedule = useClawScheduleTasks()
  const shown: number[] = []
  // Notes how many runs are on screen at the moment each runs request goes out: none in the first
  // load, and the one already loaded in the second.
  backend.answers[`GET ${base}/a/runs`] = () => {
    shown.push(schedule.tasks[0].records.length)
    return { data: { Items: [{ Status: 'SUCCESS' }] } }
  }
  await schedule.loadTasks()
  await schedule.loadTasks()
  expect(shown).toEqual([0, 1])
})

// The second event names no task, yet the scroll asked for by the first must survive it and wait
// for the later load.
it('scrolls to a new task once the last of several loads has ended', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The spy sits on the prototype because the element to scroll to doesn't exist before the page
  // has rendered its list.
  const scrolled = vi.spyOn(Element.prototype, 'scrollIntoView')
  const Pagination = { TotalCount: 1, PageNumber: 1, PageSize: 20 }
  backend.answers[`GET ${base}`] = { data: { Items: [{ TaskId: 'a' }], Pagination } }
  const ends: (() => void)[] = []
  backend.answers[`GET ${base}/a/runs`] = () =>
    new Promise(done => ends.push(() => done({ data: { Items: [] } })))
  mount(SchedulePage)
  for (const focusTaskId of ['a', '']) {
    // Lets the load under way get as far as its runs request before the next event starts another.
    await vi.advanceTimersByTimeAsync(0)
    events.emit('clawScheduleTasksChanged', { focusTaskId })
  }
  await vi.advanceTimersByTimeAsync(0)
  // The runs request at index 0 stays unanswered, so the scroll can't depend on a load that newer
  // ones have replaced.
  const [, first, last] = ends
  first()
  await vi.advanceTimersByTimeAsync(100)
  expect(scrolled).not.toHaveBeenCalled()
  last()
  await vi.advanceTimersByTimeAsync(100)
  expect(scrolled).toHaveBeenCalledOnce()
})

// Order matters here: the old list is requested, the pause succeeds, and only then does the old
// list arrive.
it('keeps a task paused when an older list arrives after the change', async () => {
  let Status = 'active'
  const page = () => ({
    data: {
      Items: [{ TaskId: 'a', Status }],
      Pagination: { TotalCount: 1, PageNumber: 1, PageSize: 20 },
    },
  })
  backend.answers[`GET ${base}`] = page
  backend.answers[`GET ${base}/a/runs`] = { data: { Items: [] } }
  backend.answers[`POST ${base}/a/pause`] = () => ({ data: { Status: (Status = 'paused') } })
  const schedule = useClawScheduleTasks()
  await schedule.loadTasks()

  let answer = () => {}
  // Taken while `Status` is still active; calling `page` after the pause would already give the
  // new state.
  const old = page()
  backend.answers[`GET ${base}`] = () => new Promise(done => (answer = () => done(old)))
  const reload = schedule.loadTasks()
  // The first load made two requests, list and runs, so the third is the held list request. The
  // poll makes sure it has gone out before its entry is replaced.
  await expect.poll(() => backend.requests.length).toBe(3)
  backend.answers[`GET ${base}`] = page
  await schedule.toggleTaskStatus(schedule.tasks[0], false)
  answer()
  await reload
  // The toggle starts its reload without waiting for it, so the end of that load has to be polled.
  await expect.poll(() => schedule.loading).toBe(false)
  expect(schedule.tasks).toMatchObject([{ status: 'paused' }])
})

// The message is examined before the number, so a lack of credit wins over 400. A code sent as the
// text "404" counts as the number.
it.each([
  [{ code: 400, msg: '项目积分不足' }, true, '当前项目积分不足，暂时无法恢复任务'],
  [{ code: '404' }, false, '任务不存在或无权限操作'],
  [{ code: 400 }, true, '该任务无法恢复，请重新创建任务'],
  [{ code: 400 }, false, '暂停失败，请重试'],
  [{ code: 'SCHEDULE_DELIVERY_CHANNEL_INVALID', msg: '渠道失效' }, true, '渠道失效'],
])('words the toggle failure %j', (failure, resume, text) =>
  expect(toggleErrorText(failure, resume)).toBe(text),
)

// The credit answer is held back so that the page can be left in between; an editor must not open
// over whatever the user went to.
it.each([
  ['is on show', true, 1],
  ['was left', false, 0],
])('opens the editor of a new task after the credit check if the page %s', async (_, stays, opened) => {
  const openPage = vi.fn(async () => ({ ok: true }))
  const putBack = standIn('pages', { openPage } as never)
  onTestFinished(() => (putBack(), void stack.splice(0)))
  let answer: undefined | (() => void)
  backend.answers['GET /vorclaw/app/v2/credits/me'] = () =>
    new Promise(done => (answer = () => done({ data: { remaining: 9 } })))
  const { page, tap } = mount(SchedulePage)
  stack.push(page)
  await tap('新建任务')
  await expect.poll(() => answer).toBeTruthy()
  if (!stays) stack.splice(0)
  answer!()
  // Waits for a timer so that pending promise callbacks have run; otherwise zero calls would prove
  // nothing.
  await new Promise(done => setTimeout(done))
  expect(openPage).toHaveBeenCalledTimes(opened)
})

// The task starts with a credit reason. The tap sets the reason to null, so the paused task must
// not claim a lack of credit.
it('takes the state of a task from the tap when the answer holds none, and from the list after a refusal', async () => {
  const task = { TaskId: 'a', Status: 'active', PauseReason: 'insufficient_credit' }
  const Pagination = { TotalCount: 1, PageNumber: 1, PageSize: 20 }
  // Answers with a copy, so changing `task` below doesn't alter what the list has already loaded.
  backend.answers[`GET ${base}`] = () => ({ data: { Items: [{ ...task }], Pagination } })
  backend.answers[`GET ${base}/a/runs`] = { data: { Items: [] } }
  backend.answers[`POST ${base}/a/pause`] = { data: null }
  const schedule = useClawScheduleTasks()
  await schedule.loadTasks()
  await schedule.toggleTaskStatus(schedule.tasks[0], false)
  expect(schedule.tasks).toMatchObject([{ status: 'paused', pauseStatusText: '' }])

  task.Status = 'finished'
  backend.answers[`POST ${base}/a/resume`] = { code: 400 }
  await schedule.toggleTaskStatus(schedule.tasks[0], true)
  await expect.poll(() => schedule.tasks).toMatchObject([{ status: 'finished' }])
})
