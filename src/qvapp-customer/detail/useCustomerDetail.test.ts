/*
 * Opens a page with `useCustomerDetail` in its setup and checks how it loads, refreshes, fails and
 * tells other pages of changes. Backend handlers and page events write to the shared `steps`,
 * which gives one log of the order across both. A test scripts the record request through
 * `answers`, calls `open`, and uses `settled` to wait until the log is quiet. Answers held back as
 * unresolved promises let a test close the page or change its data in the middle of a request.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick, ref, type VNode } from 'vue'
import { events } from '@/platform/events'
import { replacePage } from '@/platform/pages'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { typeInto } from '@/qv-base/testing/mount'
import { safeCustomReport } from '@/qv-base/utils/logs'
import AllCommentPop from '@/qvapp-customer/components/AllCommentPop.vue'
import { prepareField } from '@/qvapp-customer/components/portraitEdit'
import { useFieldEdit } from '@/qvapp-customer/components/useFieldEdit'
import { useIntent } from '@/qvapp-customer/intent/useIntent'
import { openFromRow } from '@/services/customerRow'
import { customerEvents } from '@/utils/customerEvents'
import EventPopup from './components/EventPopup.vue'
import { openDetail } from './testing'
import { useCustomerDetail } from './useCustomerDetail'

// Vitest hoists this above the imports, so the `safeCustomReport` imported here is already a mock
// that records its calls.
vi.mock('@/qv-base/utils/logs')
// The other functions of the module stay real; only `replacePage` is swapped, so a restart can be
// observed without being carried out.
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), replacePage: vi.fn() }))

const record = (more = {}) => ({
  vorId: '7',
  cusName: '林晓',
  focus: 1,
  mappingList: [
    { trace: 'aivoice', bid: '27' },
    { trace: 'panke', bid: '37' },
  ],
  ...more,
})

let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let steps: string[]
/** Answers of the record request, one for each; the last one stays. */
let answers: (() => any)[]

beforeEach(() => {
  steps = []
  answers = [() => ({ data: record() })]
  backend = useBackend({
    'GET /panke/panke/sop/has-auth': () => (steps.push('permission'), { data: true }),
    'GET /customer/customer/detail/7': async () => {
      steps.push('record')
      // `answers` is read at the time of the request, so a test may replace it after `open`. With
      // two entries, the first request shifts the first one out, and the second and later requests
      // get the other.
      return (answers.length > 1 ? answers.shift()! : answers[0])()
    },
  })
})
afterEach(() => {
  page.close()
  backend.end()
})

/** `more` runs in the page's setup, too, and may return a view. */
function open(query = '?id=7', more: () => void | (() => VNode) = () => {}) {
  const step = (name: string) => () => void steps.push(name)
  page = openDetail(query, detail => {
    detail.opened.on(step('opened'))
    detail.loaded.on(step('loaded'))
    detail.shown.on(isBack => steps.push(isBack ? 'shown again' : 'shown'))
    // The last two commands only log their call, which shows when the journey is asked to reload
    // and with which `selectNewVisit`.
    detail.offer({
      ...useCustomerDetail(),
      reflash: step('journey box'),
      handleRefreshTrack: async ({ selectNewVisit }) => void steps.push(`journey ${selectNewVisit}`),
    })
    // Runs after `offer`, so what `more` sets up finds the commands in place.
    return more()
  })
  page.show()
  return settled()
}
/**
 * Done when 5 ms pass without a new step; the throw makes `waitFor` try again. A request that is
 * held back adds no step, so it counts as settled, and so does work that logs nothing.
 */
const settled = () =>
  vi.waitFor(async () => {
    const before = steps.length
    await new Promise(done => setTimeout(done, 5))
    if (steps.length !== before) throw new Error('still at work')
  })
/**
 * Returns the log and empties it, so the next comparison sees only later steps.
 */
const taken = () => steps.splice(0)

it('loads in its order, and the first show adds nothing', async () => {
  await open()
  // The whole list is compared: a second `record` or a `journey` step caused by the first show
  // would fail here.
  expect(taken()).toEqual(['shown', 'permission', 'record', 'loaded', 'opened'])
  const { customerId, aiVoiceId, pankeId, thirdId, title, isAttenCus } = page.detail
  expect({ customerId, aiVoiceId, pankeId, thirdId, title, isAttenCus }).toEqual({
    customerId: '27',
    aiVoiceId: '27',
    pankeId: '37',
    thirdId: '',
    title: '林晓',
    isAttenCus: 1,
  })
  // Closed before the reports are read, so that those made on closing are among them.
  page.close()
  const reported = vi.mocked(safeCustomReport).mock.calls.map(([, data]) => data?.button_title)
  // Calls of earlier tests may still be in the mock, so only the last two are compared.
  expect(reported.slice(-2)).toEqual(['查看客户中心详情', '查看客户详情时长'])
})

it.each([
  ['has loaded', { data: record({ cusName: '林小' }) }, '林小'],
  ['is refused', { code: '400', msg: '客户不存在' }, '客户详情'],
])("shows the list's row until the record %s, and never again", async (_, envelope, title) => {
  // Assigned only when the request arrives, so it may be called only after the page has opened and
  // asked.
  let answer!: (envelope: object) => void
  answers = [() => new Promise(done => (answer = done))]
  // Opening a page from the row leads to `open()` here, so the row passes through the real
  // `openFromRow` into the page under test.
  const putBack = standIn('pages', { openPage: () => open() })
  await openFromRow('', { vorId: '7', cusName: '林晓' })
  putBack()
  expect(page.detail.title).toBe('林晓')
  answer(envelope)
  await settled()
  expect(page.detail.title).toBe(title)
  page.close()
  await open()
  // In the first case as in the second, this new request is left unanswered. The title can only be
  // the default, which shows that the row was used up by the first opening.
  expect(page.detail.title).toBe('客户详情')
})

it('keeps what is changed on the page while a refresh is under way', async () => {
  await open()
  let answer!: (envelope: object) => void
  // The held answer still has `focus: 1`, as `record()` does. If it overwrote the change made
  // meanwhile, `isAttenCus` would be 1; a repeated request would get the second answer, with 0.
  answers = [() => new Promise(done => (answer = done)), () => ({ data: record({ focus: 0 }) })]
  const refreshed = page.detail.commands.refreshCustomerDetail()
  await settled()
  page.detail.vorData = { ...page.detail.vorData!, focus: 0 }
  answer({ data: record() })
  await refreshed
  expect(page.detail.isAttenCus).toBe(0)
})

it("takes over its own customer's intent level, and no other's", async () => {
  await open()
  backend.answers['GET /customer/customer/intent/detail'] = { data: { currentIntentLevel: 'D' } }
  const intent = useIntent()
  // Both loads are answered with level D, so `vorId` alone decides whether the page takes it: 8 is
  // ignored, 7 is its own.
  intent.vorId.value = '8'
  await intent.load()
  expect(page.detail.vorData?.intentLevel).toBeUndefined()
  intent.vorId.value = '7'
  await intent.load()
  expect(page.detail.vorData?.intentLevel).toBe('D')
})

it('refreshes with the newest visit whenever it shows again', async () => {
  await open()
  page.hide()
  taken()
  // While the page is hidden, the refresh must cause no request. After the show a single `record`
  // is expected, so the postponed refresh and the show's own share one.
  void page.detail.commands.refreshCustomerDetail()
  await settled()
  expect(taken()).toEqual([])
  page.show()
  await settled()
  expect(taken()).toEqual(['shown again', 'journey box', 'record', 'loaded', 'journey true'])
})

it('stops loading when it is closed early, and drops what comes late', async () => {
  let answer!: (envelope: object) => void
  answers = [() => new Promise(done => (answer = done))]
  await open()
  page.close()
  answer({ data: record() })
  await settled()
  expect(page.detail.vorData).toBeUndefined()
  expect(steps).not.toContain('loaded')
})

it('drops the answer to an older request', async () => {
  // The one answer function stays in place and adds a resolver for each request: index 0 belongs
  // to `open`, index 1 to `cusVisitInfo`. Resolving 1 before 0 makes the older answer arrive last.
  const waiting: ((name: string) => void)[] = []
  answers = [() => new Promise(done => waiting.push(cusName => done({ data: record({ cusName }) })))]
  await open()
  void page.detail.commands.cusVisitInfo()
  await settled()
  waiting[1]('new')
  waiting[0]('old')
  await settled()
  expect(page.detail.title).toBe('new')
})

// The columns are code, silent, toast, next and isGone. A silent 500 leaves the page as it is and
// shows a toast; one that is not silent puts a failure with `retry` on the page. A 400 marks the
// customer as gone even when silent.
it.each([
  ['500', true, '刷新客户信息失败，请稍后重试', undefined, false],
  ['500', false, undefined, 'retry', false],
  ['400', true, undefined, 'list', true],
])('code %s, silent %s', async (code, silent, toast, next, isGone) => {
  await open()
  answers = [() => ({ code, msg: '客户不存在' })]
  await page.detail.commands.cusVisitInfo({ silent })
  expect(backend.toasts).toEqual(toast ? [toast] : [])
  expect(page.detail.failure?.next).toBe(next)
  expect(page.detail.isGone).toBe(isGone)
  // A later success brings the customer back.
  answers = [() => ({ data: record() })]
  await page.detail.commands.cusVisitInfo({ silent: true })
  expect(page.detail.failure).toBeUndefined()
})

it('begins anew after a failure, as rights and settings may lack too', async () => {
  answers = [() => new Error('request:fail')]
  await open()
  expect(page.detail.failure).toMatchObject({ msg: '网络开小差～', next: 'retry' })
  page.hide()
  page.show()
  // The page is replaced by its own address with the query kept, so the new one loads the same
  // customer.
  expect(replacePage).toHaveBeenCalledWith('/qvapp-customer/detail/index?id=7')
})

it('tells the lists of a customer that was changed here', async () => {
  const heard = vi.fn()
  const stop = events.on(customerEvents.UpdateCustomerList, heard)
  await open()
  void page.detail.commands.refreshCustomerDetail()
  await settled()
  page.close()
  // Exactly one message for the whole visit; a second call would make the outer array longer.
  expect(heard.mock.calls).toEqual([[{ action: 'update', id: '7' }]])
  stop()
})

const field = { fieldId: '5', tagName: '预算' }
/**
 * One way to start a save whose answer is held back. `request` is the backend key to hold, and
 * `act` must return while the save is still under way.
 */
interface LateSave {
  request: string
  /** Runs in the page's setup. Returns the view, if any, and what the user does. */
  offer(): { view?: () => VNode; act(root: HTMLElement): unknown }
}
const lateSaves: Record<string, LateSave> = {
  'a field': {
    request: 'POST /customer/customer/portrait/submit',
    offer() {
      const { editor } = useFieldEdit(
        () => ({ vorId: '7', field }),
        () => {},
      )
      async function act() {
        await editor.open({ vorId: '7', isTree: false, isTime: false, field: prepareField(field, []) })
        // Not awaited: the answer comes only after `act` has returned and the page is closed, so
        // waiting here would block the test.
        void editor.save({ change: { fieldValue: '300万' }, shown: '300万' })
      }
      return { act }
    },
  },
  'a comment': {
    request: 'POST /customer/comment',
    offer: () => ({
      view: () => h(AllCommentPop, { vorId: '7', visible: true }),
      async act(root) {
        await typeInto(root.querySelector('textarea'), '周六带合同')
        root.querySelector<HTMLElement>('[aria-label=发送]')!.click()
      },
    }),
  },
  'an ignored reminder': {
    request: 'POST /customer/todo/31/ignore',
    offer() {
      const popup = ref<InstanceType<typeof EventPopup>>()
      async function act(root: HTMLElement) {
        popup.value!.show({ type: 'house-notes', todoId: '31' })
        // The popup renders its button in the next update; before that the query would find
        // nothing.
        await nextTick()
        root.querySelector<HTMLElement>('.ignore')!.click()
      }
      return { view: () => h(EventPopup, { ref: popup }), act }
    },
  },
}
it.each(Object.entries(lateSaves))(
  'tells the lists of %s also when the page was left before it was stored',
  async (_, { request, offer }) => {
    const heard = vi.fn()
    const stop = events.on(customerEvents.UpdateCustomerList, heard)
    let answer: ((envelope: object) => void) | undefined
    backend.answers[request] = () => new Promise(resolve => (answer = resolve))
    let act!: ReturnType<LateSave['offer']>['act']
    // `offer` is called inside the setup because some entries use composables or refs there; `act`
    // is handed out for use after the page has opened.
    await open('?id=7', () => {
      const offered = offer()
      act = offered.act
      return offered.view
    })
    await act(page.root)
    // The request has to be under way before the page closes, or there would be no late answer to
    // test.
    await vi.waitFor(() => expect(answer).toBeTruthy())
    page.close()
    expect(heard).not.toHaveBeenCalled()
    answer!({})
    await vi.waitFor(() => expect(heard.mock.calls).toEqual([[{ action: 'update', id: '7' }]]))
    stop()
  },
)

it('says last that a popup could not save, not that the page below could not refresh', async () => {
  const { request, offer } = lateSaves['a comment']
  const { view, act } = offer()
  // The first load succeeds and each later record request fails, so both the comment and a refresh
  // behind it can fail. The page's refresh has a different text, which must not come after the
  // popup's.
  answers = [() => ({ data: record() }), () => new Error('request:fail')]
  backend.answers[request] = () => new Error('request:fail')
  await open('?id=7', () => view)
  await act(page.root)
  await vi.waitFor(() => expect(backend.toasts).toContain('网络开小差～'))
  await settled()
  expect(backend.toasts.at(-1)).toBe('网络开小差～')
})

it('asks for nothing without an id, and says so', async () => {
  await open('?todoId=1')
  // Not even `shown` or `opened` is logged, so listeners of these events can count on a customer
  // id.
  expect(steps).toEqual([])
  expect(page.detail.failure?.next).toBe('list')
})

it('keeps a reminder that does not decode as it came', async () => {
  // A lone percent sign is no valid escape, so `decodeURIComponent` would throw on it; the text is
  // expected unchanged.
  await open('?id=7&todoLinkCode=memo_reminder&todoId=31&todoParams=100%')
  expect(page.detail.todoEntry).toEqual({ linkCode: 'memo_reminder', todoId: '31', todoParams: '100%' })
})

it('hears of another visit only when that one is open', async () => {
  await open()
  const refreshActiveMedicalBeautyCards = vi.fn(async () => {})
  page.detail.offer({ getActiveVisitId: () => '61', refreshActiveMedicalBeautyCards })
  const name = 'qvapp-lunex-card:visit-composite-updated'
  // The event carries a number while `getActiveVisitId` returns a string, so 61 and '61' have to
  // count as the same visit.
  events.emit(name, { visitId: 62 })
  await settled()
  expect(refreshActiveMedicalBeautyCards).not.toHaveBeenCalled()
  events.emit(name, { visitId: 61 })
  events.emit(name)
  await settled()
  // One call for visit 61 and one for the event without a payload, which counts as meant for the
  // open visit.
  expect(refreshActiveMedicalBeautyCards).toHaveBeenCalledTimes(2)
})
