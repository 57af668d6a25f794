/** What the server does in the background is followed to its end, through failed requests and pauses of the app. */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useOverview } from '@/components/customer/overview/useOverview'
import { useSummaryList } from '@/components/recording/summaries/useSummaryList'
import { useFocusPoints } from '@/composables/useFocusPoints'
import { useLiveReception } from '@/composables/useLiveReception'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { getTwoStageResultStatus } from '@/api/focusPointApi'
import { getSopAllField } from '@/qvapp-beta/api/sop'
import { useReceptionQa } from '@/qvapp-beta/guest-reception-sop/useReceptionQa'
import { useTaskPoll } from '@/qvapp-beta/guest-reception-sop/useTaskPoll'
import { useSummaryTasks } from '@/qvapp-customer/detail/journey/useSummaryTasks'
import { usePrediction } from '@/qvapp-customer/predict/usePrediction'
import { useStaffDetail } from '@/qvapp-sales-center/composables/useStaffDetail'

let backend: ReturnType<typeof useBackend>
/**
 * `open` replaces this with the unmounting of its page.
 */
let close = () => {}
beforeEach(() => {
  // The fake clock has to be in place before a page is set up, or its polling would run on real
  // timers.
  vi.useFakeTimers()
  backend = useBackend()
})
afterEach(() => {
  // Unmounted first, while the backend and the fake clock are still there, so that no polling
  // reaches into the next test.
  close()
  backend.end()
  vi.useRealTimers()
})
/**
 * The async variant lets promises settle between timers, so an answer can arrive and the next
 * request be scheduled within one call.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

interface Work {
  /** The request that tells how far the work is. */
  status: string
  /**
   * Only the `data` part of the response; the tests wrap it. Its shape differs by endpoint: a
   * number, a boolean, an object or a list.
   */
  running: unknown
  done: unknown
  /** Other answers. */
  answers?: Record<string, unknown>
  /** Runs in a page's setup. Returns whether the page shows the work as running. */
  follow(): () => unknown
}
/**
 * Each entry runs through both parametrized tests below, with its key as the title.
 */
const works: Record<string, Work> = {
  'analysis of all visits': {
    status: 'GET /customer/customer/overview/task/status',
    running: { status: 1 },
    done: { status: 2 },
    follow() {
      const { openTasks, refreshSummaryTaskStatus } = useSummaryTasks('7', () => {})
      refreshSummaryTaskStatus()
      // A function, because the tests ask several times; a value read here would stay as it was
      // during setup.
      return () => openTasks.value.length > 0
    },
  },
  'customer overview': {
    status: 'GET /customer/customer/sketch/status',
    running: 1,
    done: 0,
    follow() {
      const { content } = useOverview({ vorId: '7' })
      void content.load(0)
      return () => content.data?.resultStatus === 1
    },
  },
  'points of a customer': {
    status: 'GET /panke/panke/new/sop/two/stage/result/status',
    running: 1,
    done: 0,
    follow() {
      const status = async () => (await getTwoStageResultStatus({ type: 2, customerId: '7' })).data
      // The list and the making are stubbed without requests, so the status is all that the
      // backend is asked for here.
      const points = useFocusPoints({ load: async () => [], status, make: async () => {} })
      void points.load()
      return () => points.resultStatus.value === 1
    },
  },
  'fields of a review': {
    status: 'GET /panke/panke/sop/sop-all-field',
    running: { taskStatus: 1 },
    done: { taskStatus: 2 },
    follow() {
      const { start, isBusy } = useTaskPoll(options => getSopAllField('7', options))
      start()
      return () => isBusy.value
    },
  },
  'questions about a recording': {
    status: 'POST /template-center/app/aide/v2/get-answer',
    running: [{ id: '1', status: 0 }],
    done: [{ id: '1', status: 1, reply: 'x' }],
    answers: { 'GET /template-center/api/template/track/history': [{ id: '1', status: 0 }] },
    // With the stream failing, the reply can come only from the status request. `onClose` is read
    // inside the timeout, when the destructuring has already given it a value.
    follow() {
      const { qaList, load, onClose } = useReceptionQa(
        () => '7',
        // The stream never opens.
        ({ id }) => void setTimeout(() => onClose({ id, error: { code: '-1', msg: 'offline' } })),
      )
      void load('5')
      return () => qaList.value[0]?.isLoading
    },
  },
  'summaries of a recording': {
    status: 'POST /template-center/app/aide/v2/get-answer',
    running: [{ id: '1', status: 0 }],
    done: [{ id: '1', status: 1, reply: 'x' }],
    answers: { 'GET /template-center/app/aide/v2/page': { content: [{ id: '1', status: 0 }] } },
    follow() {
      const { currentTab, loadTabsData } = useSummaryList({ bizId: '7' }, () => false)
      void loadTabsData()
      return () => currentTab.value?.status === 0
    },
  },
  'summaries of a visit': {
    status: 'GET /template-center/api/template/track/history',
    running: [{ id: '1', status: 0 }],
    done: [{ id: '1', status: 1, reply: 'x' }],
    // With the source 'customer', the history request brings the list and also tells its progress,
    // so no other answers are needed. The entry above has a separate request for each.
    follow() {
      const { currentTab, loadTabsData } = useSummaryList({ source: 'customer', bizId: '7' }, () => false)
      void loadTabsData()
      return () => currentTab.value?.status === 0
    },
  },
  'reminder of a running reception': {
    status: 'GET /vorane-audio/app/real/time/forcing',
    running: { status: 1 },
    done: { status: 2 },
    follow() {
      const live = useLiveReception({ visitId: () => '7' })
      void live.getReminder('forcing')
      return () => live.forcingDetail.status === 1
    },
  },
  'predicted type': {
    status: 'GET /customer/predict/running/7',
    running: true,
    done: false,
    answers: { 'GET /customer/customer/detail/7': { predict: { categoryId: 3 } } },
    follow() {
      const prediction = usePrediction({ vorId: '7', linkToken: '' })
      prediction.start()
      // A shown failure counts as not running, even if `loading` were still true. The test of the
      // refusal relies on this.
      return () => prediction.loading.value && !prediction.failure.value
    },
  },
  'summary of a staff member': {
    status: 'GET /staff/app/sales-center/staff/7/detail/summary/latest',
    running: { hasSummary: true, summaryStatus: 'PROCESSING' },
    done: { hasSummary: true, summaryStatus: 'AVAILABLE', content: 'x' },
    answers: { 'GET /staff/app/sales-center/staff/7/detail/info': { name: '李明' } },
    follow() {
      const { load, summary } = useStaffDetail(
        () => '7',
        async () => {},
      )
      void load()
      return () => summary.data?.summary.status === 'PROCESSING'
    },
  },
}

/**
 * Runs `setup` inside a mounted component, so that composables find the injected page and their
 * lifecycle hooks work. Mounting is synchronous, so `made` is set by the time it is returned.
 */
function open<T>(setup: () => T) {
  const page = makePage('')
  page.shown.value = true
  let made!: T
  const app = createApp({ setup: () => ((made = setup()), () => null) })
  app.provide(pageKey, page).mount(document.createElement('div'))
  close = () => app.unmount()
  return { page, made }
}

it.each(Object.entries(works))('%s', async (_, { status, running, done, answers, follow }) => {
  for (const [path, data] of Object.entries(answers ?? {})) backend.answers[path] = { data }
  // Set before `open`, because `follow` sends its first requests during setup.
  backend.answers[status] = { data: running }
  const { page, made: isRunning } = open(follow)
  await pass(6000)
  expect(isRunning()).toBe(true)

  // A failed request must neither end the work nor show a toast: 20 seconds of 502 answers leave
  // the page as it was.
  backend.answers[status] = { status: 502, code: 502, msg: 'No message available' }
  await pass(20_000)
  expect([isRunning(), backend.toasts]).toEqual([true, []])

  // The work ends while the page is hidden for ten minutes. The page has to notice within one
  // second of being shown again, although its last answers were failures.
  page.shown.value = false
  await pass(600_000)
  backend.answers[status] = { data: done }
  page.shown.value = true
  await pass(1000)
  expect([isRunning(), backend.toasts]).toEqual([false, []])
})

it.each(Object.entries(works))('%s, until the server refuses to tell', async (_, work) => {
  const { status, running, answers, follow } = work
  for (const [path, data] of Object.entries(answers ?? {})) backend.answers[path] = { data }
  backend.answers[status] = { data: running }
  const { made: isRunning } = open(follow)
  await pass(6000)
  // Unlike the 502 above, a refusal is final: the page stops showing the work as running and stops
  // asking.
  backend.answers[status] = { status: 403, code: 403, msg: '无权查看' }
  await pass(20_000)
  // Counted after the refusal has had 20 seconds to take effect. In the two minutes that follow,
  // the difference has to stay 0.
  const asked = backend.paths().length
  await pass(120_000)
  expect([isRunning(), backend.paths().length - asked]).toEqual([false, 0])
  // One toast may tell of the refusal, or none; repeated ones would mean that each poll reports
  // it.
  expect(backend.toasts.length).toBeLessThan(2)
})

it('an analysis that was started again in another window', async () => {
  const status = 'GET /customer/customer/overview/task/status'
  // Here -1 stands for a failed analysis, which stays among the open tasks so that it can be
  // retried.
  backend.answers[status] = { data: { status: -1 } }
  backend.answers['POST /customer/customer/overview/task/manual-trigger'] = { code: '409', msg: '正在分析' }
  const { made } = open(() => useSummaryTasks('7', () => {}))
  made.refreshSummaryTaskStatus()
  await pass(0)
  expect(made.openTasks.value[0].hasFailed).toBe(true)
  // Changed before the retry: the trigger answers 409 because the analysis already runs, and the
  // status read afterwards has to clear the failed mark.
  backend.answers[status] = { data: { status: 1 } }
  await made.handleRetrySummaryAnalysis(made.openTasks.value[0])
  // Advances no time, but lets the pending answers and timers without delay run.
  await pass(0)
  expect(made.openTasks.value[0].hasFailed).toBe(false)
})
