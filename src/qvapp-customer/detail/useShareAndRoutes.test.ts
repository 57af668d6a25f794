/*
 * Checks what the toolbar's routes, the sharing of a summary and the prediction of a customer's
 * type do for the user. Opened pages are collected in a list instead of being shown, and the
 * backend answers by method and path. A test sets the state of the page or these answers, runs one
 * command and compares the pages, dialogs, toasts or requests that follow. Failed requests get
 * special care: they must not be mistaken for empty results.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import type { CustomerPhoneInfo } from './commands'
import { summaryBizId } from './summaryShare'
import toolbar from './parts/toolbar'
import { openDetail } from './testing'
import { toolbarActions } from './toolbar/toolbarActions'
import { useShareAndRoutes } from './useShareAndRoutes'

let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let opened: string[]
let putBack: () => void

beforeEach(() => {
  opened = []
  putBack = standIn('pages', {
    // Notes the address and reports success, so the code goes on as if the page had opened.
    openPage: async (url: string) => (opened.push(url), { ok: true, page: {} }),
  })
  backend = useBackend()
  page = openDetail('', detail => {
    detail.offer(useShareAndRoutes().commands)
    // These ids fill the placeholders of the routes. No visit and no recording are set, which the
    // refusals further down depend on.
    Object.assign(detail, { vorId: '1', customerId: '2', thirdId: '4', vorData: { vorId: '1' } })
  })
})
afterEach(() => {
  page.close()
  backend.end()
  putBack()
})

/**
 * Builds a toolbar entry that is a route unless the extra fields say otherwise. The blank in the
 * title shows up as %20 in the web page's address.
 */
const menu = (type: string, url: string, more = {}) => ({
  title: '变美 计划',
  type,
  url,
  icon: '',
  bg: '',
  color: '',
  isToolbarRoute: true,
  ...more,
})

// Taken means that the command dealt with the entry, even if it could just explain by toast what
// is missing; false leaves the entry to others. A full web address is opened inside the app's own
// web view, with the placeholders filled in before the address is encoded.
it.each<[name: string, route: ReturnType<typeof menu>, isTaken: boolean, urls: string[], toasts: string[]]>([
  ['a page', menu('a', '/p?id={cfg_customerId}&o={cfg_thirdCusId}'), true, ['/p?id=2&o=4'], []],
  [
    'a web page',
    menu('a', 'https://x.cn/?v={cfg_vorId}'),
    true,
    [
      '/qv-base/pages/webview/enIntroWebview?url=https%3A%2F%2Fx.cn%2F%3Fv%3D1&title=%E5%8F%98%E7%BE%8E%20%E8%AE%A1%E5%88%92',
    ],
    [],
  ],
  ['no visit', menu('a', '/p?v={cfg_visitId}'), true, [], ['接待信息缺失']],
  ['no recording', menu('check', '/p?a={cfg_audioId}'), true, [], ['暂无录音数据']],
  ['no route', menu('a', '/p', { isToolbarRoute: false }), false, [], []],
])('a toolbar route to %s', async (_, route, isTaken, urls, toasts) => {
  expect(await page.detail.commands.handleToolbarRoute(route)).toBe(isTaken)
  expect([opened, backend.toasts]).toEqual([urls, toasts])
})

it('takes the newest recording where the journey names none', async () => {
  backend.answers['GET /ai-voice/customer/audios'] = { data: { audioIds: ['71', '70'] } }
  await page.detail.commands.handleToolbarRoute(menu('check', '/p?a={cfg_audioId}'))
  // The list starts with the newest recording. It changes between two taps, so a remembered answer
  // would wrongly open 71 again.
  backend.answers['GET /ai-voice/customer/audios'] = { data: { audioIds: ['72', '71', '70'] } }
  await page.detail.commands.handleToolbarRoute(menu('check', '/p?a={cfg_audioId}'))
  // A recording named by the visit wins over the list, which would still give 72.
  page.detail.visitRecord = { longAudioId: '79' }
  await page.detail.commands.handleToolbarRoute(menu('check', '/p?a={cfg_audioId}'))
  expect(opened).toEqual(['/p?a=71', '/p?a=72', '/p?a=79'])
})

it('does not say that there is no recording when the request has failed', async () => {
  backend.answers['GET /ai-voice/customer/audios'] = { code: '500', msg: '服务器忙' }
  await page.detail.commands.handleToolbarRoute(menu('check', '/p?a={cfg_audioId}'))
  // The same failure by way of the toolbar's own action has to show the server's message too, not
  // claim that no recording exists.
  await toolbarActions.check(page.detail, menu('check', ''))
  expect([opened, backend.toasts]).toEqual([[], ['服务器忙', '服务器忙']])
  // This route has no placeholder for a recording, so the failing request must not stop it; the
  // count of toasts stays at 2.
  await page.detail.commands.handleToolbarRoute(menu('check', '/list?c={cfg_customerId}'))
  expect([opened, backend.toasts.length]).toEqual([['/list?c=2'], 2])
})

it.each([
  [{ data: [] }, '暂无客户描摹'],
  [{ code: '500', msg: '服务器忙' }, '服务器忙'],
])('tells an empty description from a failed request: %j', async (answer, toast) => {
  backend.answers['GET /customer/customer/copy-tag'] = answer
  // The toolbar is set up on a page of its own, which the test closes itself because the cleanup
  // knows just the shared one.
  const own = openDetail('', detail => detail.offer(toolbar(detail)))
  const action = own.detail.placed('actions').find(({ id }) => id === 'portrait')
  await action?.run(menu('portrait', ''))
  own.close()
  expect(backend.toasts).toEqual([toast])
})

const token = 'POST /ai-voice/token/share/base/case/token'
const short = 'POST /shorturl/create'
// Each row gets one step further: no summary, no recording to share, no token, no short link, and
// finally the link itself. The toast names the step that failed.
it.each<[request: object, answers: object, link: string | undefined, toast: string | undefined]>([
  [{}, {}, undefined, '缺少总结信息'],
  [{ summaryId: '5' }, {}, undefined, '当前总结暂不支持链接分享'],
  [{ summaryId: '5', bizId: '7' }, {}, undefined, '生成分享链接失败'],
  [
    { summaryId: '5', bizId: '7' },
    { [token]: { data: 'T' }, [short]: { code: '1' } },
    undefined,
    '生成短链失败',
  ],
  [
    { summaryId: '5', bizId: '7' },
    { [token]: { data: 'T' }, [short]: { data: { shortUrl: 'https://s/1' } } },
    'https://s/1',
    undefined,
  ],
])('shares the summary %o', async (request, answers, link, toast) => {
  Object.assign(backend.answers, answers)
  const showSummaryShare = vi.fn()
  page.detail.offer({ showSummaryShare })
  await page.detail.commands.handleSummaryShare(request)
  expect(showSummaryShare.mock.calls.flat()).toEqual(link ? [link] : [])
  // Only the last toast is compared; a shared link must leave none at all.
  expect(backend.toasts.slice(-1)).toEqual(toast ? [toast] : [])
  // The address that was shortened has to carry both the token and the summary, or the link would
  // open nothing.
  if (link) expect(backend.requests.at(-1)?.data.url).toMatch(/summary-share\/index\?token=T&summaryId=5$/)
})

it('finds the recording of a summary', () => {
  const newest = { longAudioId: '9' }
  // The key for the whole journey is accepted in either case and leads to the newest recording.
  // Another key without a recording gives an empty id, not a wrong one. A recording named by the
  // track itself, 7, wins over that of the visit, 8, and the newest, 9.
  expect(summaryBizId({ track: { sourceKey: 'ALL' } }, newest)).toBe('9')
  expect(summaryBizId({ track: { sourceKey: 'interview' } }, newest)).toBe('')
  expect(
    summaryBizId({ track: { sourceKey: 'all', longAudioId: '7' }, visitDetailLongAudioId: '8' }, newest),
  ).toBe('7')
})

/**
 * A full mainland number, which needs no dialog; the rows below change single fields of it.
 */
const phone: CustomerPhoneInfo = {
  phone: '13800000000',
  isFull: true,
  isVirtual: false,
  prefix: '138',
  suffix: '0000',
  missingCount: 4,
  forceFullInput: false,
  internationalAreaCode: '0086',
  phoneReg: /^1\d{10}$/,
}
const predict = (query: string) => `/qvapp-customer/predict/index?id=1${query}`
// A text result is the page opened or the toast shown, an object the options of the number dialog.
// A running prediction wins over a known type, so its page opens without the category 9. A number
// abroad asks for full input and drops the prefix 138, although the record has one.
it.each<
  [name: string, state: { phone?: object; category?: string; running?: boolean; none?: boolean }, result: any]
>([
  ['no types', { none: true }, '请先配置客户分类信息'],
  ['one under way', { running: true, category: '9' }, predict('')],
  ['a known type', { category: '9' }, predict('&categoryId=9')],
  ['a whole number', {}, predict('')],
  ['a masked number', { phone: { isFull: false } }, { forceModify: false, prefix: '138', suffix: '0000' }],
  [
    'a virtual number',
    { phone: { isFull: false, isVirtual: true } },
    { forceModify: true, showToggle: false },
  ],
  ['a number abroad', { phone: { internationalAreaCode: '00852' } }, { forceModify: true, prefix: '' }],
])('predicts the type with %s', async (_, state, result) => {
  const openSuperPortraitPhoneDialog = vi.fn()
  page.detail.offer({
    openSuperPortraitPhoneDialog,
    getCustomerPhoneInfo: async () => ({ ...phone, ...state.phone }),
  })
  page.detail.vorData = { vorId: '1', predict: { categoryId: state.category } }
  backend.answers['POST /customer/predict/category/list/visible'] = { data: { list: state.none ? [] : [{}] } }
  backend.answers['GET /customer/predict/running/1'] = { data: state.running ?? false }
  await page.detail.commands.handleSuperPortrait()
  // The dialog stays closed in several rows, so there may be no call to take the options from.
  const [options] = openSuperPortraitPhoneDialog.mock.calls[0] ?? []
  // Looks for the dialog first, then a page, then a toast, so a row fails if the command went
  // further than it should.
  const seen = options ?? opened[0] ?? backend.toasts[0]
  if (typeof result === 'string') expect(seen).toBe(result)
  else expect(seen).toMatchObject(result)
})

// The page still knows no type, so the customer is loaded again before a prediction is started. If
// the type 9 has arrived meanwhile, its result opens; if the customer cannot be loaded, nothing
// opens.
it.each([
  [
    'has ended since the page was loaded',
    { data: { predict: { categoryId: '9' } } },
    [predict('&categoryId=9')],
  ],
  ['may have ended', { code: '500', msg: '服务器忙' }, []],
])('starts no second prediction when one %s', async (_, customer, urls) => {
  page.detail.offer({ getCustomerPhoneInfo: async () => phone })
  backend.answers['POST /customer/predict/category/list/visible'] = { data: { list: [{}] } }
  backend.answers['GET /customer/customer/detail/1'] = customer
  await page.detail.commands.handleSuperPortrait()
  expect(opened).toEqual(urls)
  // Checked besides the pages, because a second prediction could start without showing anything.
  expect(backend.paths()).not.toContain('POST /customer/predict/re-predict/1')
})

it('starts no second prediction when it is unknown whether one is under way', async () => {
  page.detail.offer({ getCustomerPhoneInfo: async () => phone })
  backend.answers['POST /customer/predict/category/list/visible'] = { data: { list: [{}] } }
  // The failed check must not be read as "none is running"; the user sees the server's message
  // instead.
  backend.answers['GET /customer/predict/running/1'] = { code: '500', msg: '服务器忙' }
  await page.detail.commands.handleSuperPortrait()
  expect(backend.paths()).not.toContain('POST /customer/predict/re-predict/1')
  expect(backend.toasts).toEqual(['服务器忙'])
})
