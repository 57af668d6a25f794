/*
 * Runs the summary tab slider through whole scenarios, with the summary API, the dialogs and the
 * event streams mocked and the clock faked. `openStream` takes the place of the SSE client and
 * puts a `Stream` into `streams` for every connection, so a test can write messages, end it or
 * break it. `pass` moves time on, and `text` and `labels` read the result from the document. Each
 * test starts from a freshly mounted slider that has loaded summaries 1 and 2.
 */
import { createApp, h, reactive, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/summaryApi'
import type { SummaryTab } from '@/api/summaryApi'
import { showToast } from '@/platform/dialogs'
import { pageKey } from '@/platform/pages/hooks'
import { noteOutcome } from '@/qv-base/http/failure'
import type { SseFailure, SseMessage } from '@/utils/sse'
import * as sse from '@/utils/sse'
import SummaryTabSlider from './SummaryTabSlider.vue'

// Vitest hoists these calls above the imports, so the slider gets the mocked modules too.
vi.mock('@/api/summaryApi')
vi.mock('@/platform/dialogs')
vi.mock('@/utils/sse')

/** The streams that the page has opened, for the test to write. */
interface Stream {
  body: { runId: string }
  isOpen: boolean
  write(data: unknown, event?: string): void
  /** Closes it; with a failure as a refused or broken one. */
  close(failure?: Partial<SseFailure>): void
}
let streams: Stream[]
type Slider = InstanceType<typeof SummaryTabSlider>
const slider = ref<Slider>()
const first = { source: 'voice', bizId: '1', bizType: '1', isOutside: false, summaryId: '', status: 4 }
/**
 * Changing a key renders the mounted slider again with new props, as a host page would; it is not
 * mounted anew.
 */
const props = reactive<Record<string, unknown>>({})
/**
 * Whether the page is in view; the slider gets it through `pageKey`.
 */
const shown = ref(true)
let leave: () => void

const summary = (id: string, more: Partial<SummaryTab> = {}): SummaryTab => ({
  id,
  templateId: `t${id}`,
  question: `总结${id}`,
  reply: `内容${id}`,
  status: 1,
  ...more,
})
const answer = <T>(data: T, code = '0') => ({ code, msg: '', data })
/**
 * Holds for every later request too, until a test lists something else.
 */
const listed = (...list: SummaryTab[]) =>
  vi.mocked(api.getSummaryPage).mockResolvedValue(answer({ content: list }))

/**
 * The async variant also lets promise callbacks run between timers, so `pass()` without a time is
 * enough to settle answers that are ready.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const text = () => document.querySelector('.summary-card')?.textContent ?? ''
const labels = () => [...document.querySelectorAll('[role="tab"]')].map(tab => tab.textContent!.trim())
/**
 * `qaId` is the server's name for the summary being written; an empty one leaves it unnamed.
 */
const piece = (content: string, qaId = '') => ({ event: 'NODE_MESSAGE', content, qaId })
const template = (id: string) => ({ id, templateName: `模板${id}`, level2Type: 'note-summary' })
const tap = async (name: string) => {
  const buttons = [...document.querySelectorAll('button')]
  // An `aria-label` goes before the text. A name that no button has makes the test fail here with
  // a TypeError.
  buttons.find(button => (button.getAttribute('aria-label') ?? button.textContent!.trim()) === name)!.click()
  await pass()
}

function openStream({ body, endsInSilence }: sse.SseRequest): sse.SseConnection {
  const hears: Record<string, (about?: unknown) => void> = {}
  // `isOpen` is cleared before the listener is told, so a listener that calls `abort` in turn does
  // not end the stream twice.
  const end = () => {
    if (!stream.isOpen) return
    stream.isOpen = false
    hears.Complete?.()
  }
  const stream: Stream = {
    body: JSON.parse(body!),
    isOpen: true,
    // A closed stream swallows what is written to it, so tests can write late without the slider
    // hearing it.
    write: (data, event = 'message') => stream.isOpen && hears.Message({ data, event } as SseMessage),
    // A failure is told before the completion, so the slider hears both, in this order.
    close(failure) {
      if (failure) hears.Error(failure)
      end()
    },
  }
  streams.push(stream)
  // For callers that ask for it, silence is a failure 120 s after opening. Writing does not
  // restart the count.
  if (endsInSilence) setTimeout(stream.close, 120_000, { msg: '', code: 'silence' })
  // Builds `onOpen`, `onMessage` and the rest, each of which stores its listener under the bare
  // name. A second listener of the same name replaces the first.
  const on = Object.fromEntries(
    ['Open', 'Chunk', 'Message', 'Error', 'Complete'].map(name => [
      `on${name}`,
      (hear: () => void) => (hears[name] = hear),
    ]),
  )
  return { ...on, abort: end } as unknown as sse.SseConnection
}

beforeEach(async () => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  streams = []
  vi.mocked(sse.openSseStream).mockImplementation(openStream)
  vi.mocked(api.summaryRunStreamUrl).mockReturnValue('/run')
  // One counter serves new runs and reruns, so no two runs of a test share an id.
  let runs = 0
  const started = async () => answer({ taskId: 9, runId: `run${++runs}` }, '200')
  vi.mocked(api.createSummaryRun).mockImplementation(started)
  vi.mocked(api.rerunSummary).mockImplementation(started)
  Object.assign(props, first)
  listed(summary('1'), summary('2'))
  const app = createApp({
    render: () => h(SummaryTabSlider, { ref: slider, ...props }),
  })
  shown.value = true
  app.provide(pageKey, { entry: {}, shown, hooks: { systemBack: [] } } as any)
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  leave = () => {
    app.unmount()
    root.remove()
  }
  // Lets the first list arrive, which is why counts of `getSummaryPage` in the tests begin at one.
  await pass()
})
// Unmounting comes first, so that the slider cleans up while the fake clock that holds its timers
// is still in place.
afterEach(() => {
  leave()
  vi.useRealTimers()
})

it('fills a new tab while the server writes, and asks for the list once the last stream has ended', async () => {
  // Template t2 already belongs to summary 2, which is therefore run again, while t3 has no tab
  // and needs a new one. The second run starts a little after the first.
  void slider.value!.checkTemplate([template('t2'), template('t3')])
  await pass()
  expect(labels()).toEqual(['总结1', '总结2'])
  expect(api.rerunSummary).toHaveBeenCalledWith({ historyId: '2', vorId: undefined })
  await pass(1000)
  expect(labels()).toEqual(['总结1', '总结2', '模板t3'])
  expect(api.createSummaryRun).toHaveBeenCalledOnce()

  // Asking for the list while streams are open sends no request: the count below is still one.
  void slider.value!.loadTabsData()
  streams[0].write('三')
  // A piece made of digits has to stay text and join its neighbours.
  streams[0].write('118')
  streams[1].write(piece('别人的', '33'))
  streams[0].write({ event: 'PING' })
  streams[0].write(piece('㎡'))
  await pass(400)
  expect(text()).toContain('三118㎡')
  expect(text()).not.toContain('别人的')
  streams[0].write('[DONE]')
  await pass()
  expect(streams.map(({ isOpen }) => isOpen)).toEqual([false, true])
  expect(api.getSummaryPage).toHaveBeenCalledOnce()
  // The other end marker, on the last open stream; now the list is requested again.
  streams[1].write({ event: 'COMPLETE' })
  await pass()
  expect(api.getSummaryPage).toHaveBeenCalledTimes(2)
})

it('keeps the whole text of a stream that closes without an end marker', async () => {
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  streams[0].write(piece('客户想要', '99'))
  streams[0].write(piece('三房'))
  // No failure and no end marker. The text must stand although the mocked list knows only
  // summaries 1 and 2.
  streams[0].close()
  await pass(700)
  expect(text()).toContain('客户想要三房')
  expect(text()).not.toContain('正在生成')
  expect(showToast).not.toHaveBeenCalled()
})

// Three ways to fail: the connection reports an error, the server sends an event named "error", or
// nothing more comes until the limit of 120 s.
it.each([
  ['breaks', (stream: Stream) => stream.close({ msg: '', code: 'network' })],
  ['says that it failed', (stream: Stream) => stream.write({ msg: '模型繁忙' }, 'error')],
  ['falls silent', () => pass(120_000)],
])('says so when a stream %s, and writes the same summary again when asked', async (_, fail) => {
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  streams[0].write(piece('写到一', '99'))
  await fail(streams[0])
  await pass(700)
  expect(text()).toContain('总结没有生成')
  expect(text()).not.toContain('写到一')
  // Comparing all calls proves that one failure gives one toast.
  expect(vi.mocked(showToast).mock.calls).toEqual([['连接异常，请重试']])
  expect(streams[0].isOpen).toBe(false)

  await tap('重新生成')
  // The first piece carried the id 99, so trying again reruns that summary and does not create
  // another.
  expect(api.rerunSummary).toHaveBeenCalledWith({ historyId: '99', vorId: undefined })
  streams[1].write(piece('写完了'))
  streams[1].write('[DONE]')
  await pass(400)
  expect(text()).toContain('写完了')
  expect(text()).not.toContain('总结没有生成')
})

it.each([
  ['falls silent', '99', () => pass(1000)],
  ['breaks', '99', (stream: Stream) => stream.close({ msg: '', code: 'network' })],
  ['breaks before it is named', '', (stream: Stream) => stream.close({ msg: '', code: 'network' })],
])('asks the server when a stream %s while the phone is locked', async (_, qaId, end) => {
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  streams[0].write(piece('写到一', qaId))
  shown.value = false
  // Moves the date but fires no timers, much as on a phone that was asleep.
  vi.setSystemTime(Date.now() + 150_000)
  shown.value = true
  vi.mocked(api.getSummaryAnswers).mockResolvedValue(answer([{ id: '99', status: 1, reply: '写好了' }]))
  // The list holds the finished summary as well, under template t9, so it can be found even when
  // the stream broke before giving an id.
  listed(summary('1'), summary('99', { templateId: 't9', reply: '写好了' }))
  await end(streams[0])
  await pass(123_000)
  expect(text()).toContain('写好了')
  expect(showToast).not.toHaveBeenCalled()
})

// The last row succeeds by its code but brings no `runId`, without which no stream can be opened.
it.each([
  ['the server refuses', { ...answer({}, '500'), msg: '额度已用完' }, '额度已用完'],
  ['the server refuses without a message', answer({}, '500'), '连接失败，请重试'],
  ['there is no network', { ...answer({}, '-88'), msg: 'request:fail Failed to fetch' }, '网络开小差～'],
  ['no run comes back', answer({ taskId: 1 }), '连接失败，请重试'],
])('ends a run that does not start because %s', async (_, given, words) => {
  // Applies to one call; the retry below gets a normal run again.
  vi.mocked(api.createSummaryRun).mockResolvedValueOnce(given)
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  expect(showToast).toHaveBeenCalledWith(words)
  expect(text()).toContain('连接失败，请重试')
  expect(streams).toEqual([])
  // The server never named it: it begins anew, and is deleted without a request.
  await tap('重新生成')
  expect(api.createSummaryRun).toHaveBeenCalledTimes(2)
  // Breaks before any piece has brought an id, so there is nothing on the server to delete and the
  // tab just goes.
  streams[0].close({ msg: '', code: 'network' })
  await pass()
  await slider.value!.deleteCurrentTab()
  expect(api.deleteSummary).not.toHaveBeenCalled()
  expect(labels()).toEqual(['总结1', '总结2'])
})

it.each([
  [
    'does not start',
    () => vi.mocked(api.rerunSummary).mockRejectedValueOnce({ msg: 'Bad Gateway' }),
    '连接失败，请重试',
  ],
  ['breaks', () => {}, '连接异常，请重试'],
])('keeps a summary whose new run %s', async (_, prepare, toast) => {
  prepare()
  void slider.value!.checkTemplate(template('t1'))
  await pass()
  // In the first row the run is refused and no stream exists, hence the optional calls.
  streams[0]?.write('写到一')
  streams[0]?.close({ msg: '', code: 'network' })
  await pass(700)
  // The earlier reply is back in place of the half-written one.
  expect(text()).toContain('内容1')
  expect(vi.mocked(showToast).mock.calls).toEqual([[toast]])
})

it('asks the server for a first text that could not be begun anew', async () => {
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  streams[0].write(piece('写到一', '99'))
  vi.mocked(api.getSummaryAnswers).mockResolvedValue(answer([{ id: '99', status: 1, reply: '写好了' }]))
  // The tab already has the id 99, so the second tap asks for a rerun, and that is refused.
  vi.mocked(api.rerunSummary).mockResolvedValueOnce(answer({}, '500'))
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  // The partial text of the stream that was given up must not pass for a result; the server's own
  // answer replaces it.
  expect(text()).not.toContain('写到一')
  await pass(5000)
  expect(text()).toContain('写好了')
})

it('keeps a new summary that could not be begun at either of two taps', async () => {
  // The first start never answers and the second is refused. The tab has to stay and show the
  // failure, not vanish with either attempt.
  vi.mocked(api.createSummaryRun).mockReturnValueOnce(new Promise(() => {}))
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  vi.mocked(api.createSummaryRun).mockResolvedValueOnce(answer({}, '500'))
  void slider.value!.checkTemplate(template('t9'))
  await pass(5000)
  expect(text()).toContain('连接失败，请重试')
})

it('keeps pieces of an older run out of the new one', async () => {
  void slider.value!.checkTemplate(template('t1'))
  await pass()
  streams[0].write('旧的')
  // The same template again closes the first stream and opens another for the same tab.
  void slider.value!.checkTemplate(template('t1'))
  await pass(5)
  expect(streams.map(({ isOpen }) => isOpen)).toEqual([false, true])
  streams[1].write('新的')
  await pass(400)
  expect(text()).toContain('新的')
  expect(text()).not.toContain('旧的')
})

it('forgets everything under way when another recording comes', async () => {
  let start = (_: ReturnType<typeof answer>) => {}
  // Keeps the start of t8 open, with t9 still to come after it, until the recording has changed.
  vi.mocked(api.createSummaryRun).mockReturnValueOnce(new Promise(done => (start = done as never)))
  void slider.value!.checkTemplate([template('t8'), template('t9')])
  await pass()
  void slider.value!.checkTemplate(template('t1'))
  await pass()
  expect(streams.map(({ isOpen }) => isOpen)).toEqual([true])
  listed(summary('5'))
  props.bizId = '2'
  await pass()
  // The run of the old recording is answered too late. Its `runId` must open no stream, and t9
  // must not start in the 3 s that follow.
  start(answer({ taskId: 1, runId: 1 }))
  await pass(3000)
  expect(streams.map(({ isOpen }) => isOpen)).toEqual([false])
  expect(labels()).toEqual(['总结5'])
  expect(text()).toContain('内容5')
  expect(showToast).not.toHaveBeenCalled()
})

it('shows the newest list only, and none that a run has overtaken', async () => {
  // Resolvers in the order of the requests, so a test can answer them out of order.
  const answers: ((list: SummaryTab[]) => void)[] = []
  vi.mocked(api.getSummaryPage).mockImplementation(
    () => new Promise(done => answers.push(content => done(answer({ content })))),
  )
  void slider.value!.loadTabsData()
  void slider.value!.loadTabsData()
  // The newer request is answered first, and the older answer that follows is dropped.
  answers[1]([summary('6')])
  await pass()
  answers[0]([summary('7')])
  await pass()
  expect(labels()).toEqual(['总结6'])

  void slider.value!.loadTabsData()
  void slider.value!.checkTemplate(template('t9'))
  await pass()
  // This list was requested before the run of t9 began and knows nothing of it; taking it over
  // would remove the new tab.
  answers[2]([summary('8')])
  await pass()
  expect(labels()).toEqual(['总结6', '模板t9'])
  streams[0].write('[DONE]')
  await pass()
  // Answers the request that the end of the stream caused; its list replaces the tab that was made
  // on this page.
  answers[3]([summary('6'), summary('9')])
  await pass()
  expect(labels()).toEqual(['总结6', '总结9'])
})

it('follows summaries that the server writes by itself, however long they take', async () => {
  listed(summary('1', { status: 0, reply: '' }), summary('2'))
  void slider.value!.loadTabsData()
  await pass()
  const states = [
    answer([{ id: '1', status: 0, reply: '写到' }]),
    answer([{ id: '1', status: 1, reply: '写好了' }]),
  ]
  // Once the prepared states are used up the server names no summary, which must not count as
  // finished.
  vi.mocked(api.getSummaryAnswers).mockImplementation(async () => states.shift() ?? answer([]))
  await pass(2000)
  expect(api.getSummaryAnswers).toHaveBeenCalledWith(['1'])
  // The phone lay in a pocket: the server is asked before anybody gives up.
  vi.setSystemTime(Date.now() + 15 * 60_000)
  await pass(2400)
  expect(text()).toContain('写好了')
  // Asking stops once status 1 has arrived: ten more seconds add no request.
  await pass(10_000)
  expect(api.getSummaryAnswers).toHaveBeenCalledTimes(2)

  // The list still gives summary 1 as status 0, so it is followed afresh, here through eleven
  // minutes of empty answers.
  void slider.value!.loadTabsData()
  await pass(11 * 60_000)
  expect(text()).toContain('正在生成')
  states.push(answer([{ id: '1', status: 1, reply: '终于写好了' }]))
  await pass(2400)
  expect(text()).toContain('终于写好了')
  expect(api.getSummaryPage).toHaveBeenCalledTimes(3)
})

it('shows what the server has written by itself once the analysis is through', async () => {
  // Another recording with status 3 and an empty list; the change to 4 alone must load the list
  // again.
  Object.assign(props, { bizId: '2', status: 3 })
  listed()
  await pass()
  expect(labels()).toEqual([])
  listed(summary('5'))
  props.status = 4
  await pass()
  expect(labels()).toEqual(['总结5'])
})

it('shows outside viewers what the link names and nothing else', async () => {
  vi.mocked(api.getOutsideSummaryPage).mockResolvedValue(answer({ content: [summary('1'), summary('2')] }))
  // The ids are separated by commas. 7 is not among the answers and is passed over.
  Object.assign(props, { isOutside: true, summaryId: '2,7' })
  await pass()
  expect(labels()).toEqual(['总结2'])
  // No ids means that nothing was shared, so no tabs are shown, not all of them.
  Object.assign(props, { bizId: '3', summaryId: '' })
  await pass()
  expect(labels()).toEqual([])
})

it('follows the list of a customer, and leads from the text to the recording or the field', async () => {
  // The JSON sits in double quotes inside a double-quoted attribute, so it must be repaired before
  // the click below can read `fieldId`.
  const written = summary('3', { reply: '想买 <b dataset="{"fieldId":"7"}">三房</b>' })
  // The history comes once as a bare list and then as a page with `content`; both have to be
  // understood.
  vi.mocked(api.fetchSummaryHistory)
    .mockResolvedValueOnce({ error: undefined, data: [summary('3', { status: 0, reply: '' })], result: {} })
    .mockResolvedValue({ error: undefined, data: { content: [written] }, result: {} })
  const [onRecordDetailClick, onHandleOverviewOpen] = [vi.fn(), vi.fn()]
  const host = { customRecordDetail: true, onRecordDetailClick, onHandleOverviewOpen }
  Object.assign(props, { source: 'customer', ...host })
  await pass(2400)
  // With the summary finished, six more seconds must bring no third request.
  await pass(6000)
  expect(api.fetchSummaryHistory).toHaveBeenCalledTimes(2)
  expect(api.getSummaryAnswers).not.toHaveBeenCalled()

  // A click on a marked value opens the field and must not open the recording as well.
  document.querySelector<HTMLElement>('.markdown [dataset]')!.click()
  expect(onHandleOverviewOpen).toHaveBeenCalledWith({ fieldId: '7' })
  expect(onRecordDetailClick).not.toHaveBeenCalled()
  document.querySelector<HTMLElement>('.markdown .text')!.click()
  expect(onRecordDetailClick).toHaveBeenCalledWith(expect.objectContaining({ bizId: '1', summaryId: '3' }))
})

it.each([
  ['the summary that is read by then', async () => tap('总结3'), ['总结2', '总结1', '总结3'], '内容3'],
  [
    'the summaries of the next recording',
    async () => {
      listed(summary('7'), summary('8'))
      props.bizId = '2'
      await pass()
    },
    ['总结7', '总结8'],
    '内容7',
  ],
])('a pin that is answered late leaves %s on show', async (_, moveOn, tabs, content) => {
  // Takes the resolver of the open request, so the pin can be answered after the person has moved
  // on.
  let done = (_: unknown) => {}
  vi.mocked(api.pinSummary).mockReturnValue(new Promise(end => (done = end as never)))
  listed(summary('1'), summary('2'), summary('3'))
  void slider.value!.loadTabsData()
  await pass()
  await tap('总结2')
  // The first tap selects the tab; another on the open tab brings up its menu, which holds 置顶.
  await tap('总结2')
  await tap('置顶')
  // In the first row the pin still moves 总结2 to the front while 内容3 stays on show; in the second
  // it must not touch the new list.
  await moveOn()
  done(answer({}))
  await pass()
  expect([labels(), text().includes(content)]).toEqual([tabs, true])
})

/**
 * Names of API functions, used as keys to choose which mock stays unanswered.
 */
type Change = 'deleteSummary' | 'pinSummary' | 'likeSummary'
it.each<[string, () => Promise<unknown>, Change, string[], string]>([
  ['deleted', () => slider.value!.deleteCurrentTab(), 'deleteSummary', ['总结1', '总结3'], '内容3'],
  ['pinned', () => tap('总结2').then(() => tap('置顶')), 'pinSummary', ['总结2', '总结1', '总结3'], '内容2'],
  ['liked', () => tap('有帮助'), 'likeSummary', ['总结1', '总结2', '总结3'], '内容2'],
])(
  'shows a summary as %s when the list is loaded again meanwhile',
  async (_, act, request, tabs, content) => {
    let done = (_: unknown) => {}
    vi.mocked(api[request]).mockReturnValue(new Promise(end => (done = end as never)))
    listed(summary('1'), summary('2'), summary('3'))
    void slider.value!.loadTabsData()
    await pass()
    await tap('总结2')
    // Not awaited, because the request behind it stays open until `done` is called.
    void act()
    await pass()
    // The reloaded list still has the old state, so the change has to be applied to the new tabs
    // when its answer comes.
    void slider.value!.loadTabsData()
    await pass()
    done(answer({}))
    await pass()
    expect([labels(), text().includes(content)]).toEqual([tabs, true])
    const isLiked = document.querySelector('[aria-label="有帮助"]')!.getAttribute('aria-pressed')
    expect(isLiked).toBe(String(request === 'likeSummary'))
  },
)

it('shows a like that the server has stored although its answer was lost', async () => {
  vi.mocked(api.likeSummary).mockImplementation(async () => {
    const lost = answer({}, '-88')
    // The mocked function never reaches the HTTP code, so it reports the lost change itself.
    noteOutcome({ method: 'GET', isChange: true }, lost)
    return lost
  })
  // The mounted list came without the like. This one is served when the slider asks again, so the
  // pressed button reflects what the server holds.
  listed(summary('1', { like: 1, likeCount: 1 }), summary('2'))
  await tap('有帮助')
  expect(document.querySelector('[aria-label="有帮助"]')!.getAttribute('aria-pressed')).toBe('true')
})
