/*
 * Tests what the detail page does with visits: the clock and taps of a running reception, ending
 * it by hand, special and restored visits, the score page, the right to edit, and the rules that
 * read journey data. Three composables run in one page, with VisitNotices rendered for the popups
 * of the visits. Time is faked and opened pages are only recorded, so a test advances time with
 * settle and then reads opened, the toasts or a popup. Backend answers are swapped between steps
 * to play a state that changes meanwhile.
 */
import { h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import VisitNotices from './components/VisitNotices.vue'
import editRight from './parts/editRight'
import { openDetail } from './testing'
import { useManualEnd } from './useManualEnd'
import { useRunningReception } from './useRunningReception'
import { useVisitActions } from './useVisitActions'
import { audioIdList, markedRisks, shortTitle, sliceOfRisk } from './visitRules'

const check = 'GET /ai-voice/app/virtually/visit/start/reception/check'
const reception = {
  hasReception: true,
  hasMyself: true,
  startVisitTime: '2026-12-26 09:00:00',
  visitId: '61',
  virtuallyVisitId: '81',
  receptionTime: '2026-12-26 09:00:00',
}

let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let visits: ReturnType<typeof useVisitActions>
let live: ReturnType<typeof useRunningReception>
let manualEnd: ReturnType<typeof useManualEnd>
let opened: string[]
let putBack: () => void

beforeEach(() => {
  // The reception starts at 09:00:00, so the clock has to show 01:01:05.
  vi.useFakeTimers({ now: new Date('2026-12-26 10:01:05') })
  opened = []
  // Page openings end up in opened instead of taking place; afterEach calls putBack to undo this
  // for the next test.
  putBack = standIn('pages', {
    openPage: async (url: string) => (opened.push(url), { ok: true, page: {} }),
  })
  backend = useBackend({ [check]: { data: reception } })
  page = openDetail('', detail => {
    live = useRunningReception()
    visits = useVisitActions()
    manualEnd = useManualEnd()
    Object.assign(detail, { vorId: '1', aiVoiceId: '2' })
    detail.offer({
      ...live.commands,
      ...visits.commands,
      // Stands after the spreads and so wins over a command of the same name. It grants the right
      // to edit at once, which keeps that question out of the visit tests.
      openApplyEditPopup: async () => true,
      refreshCustomerDetail: vi.fn(async () => {}),
    })
    return () => h(VisitNotices, { visits })
  })
  page.show()
})
afterEach(() => {
  page.close()
  backend.end()
  putBack()
  vi.useRealTimers()
})
/**
 * The async variant also lets promises settle, so settle() with 0 ms is enough for answers of the
 * backend to arrive.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

it.each([
  ['who takes part', {}, false, '01:01:05'],
  ['a consultant who does not', { hasMyself: false }, false, ''],
  ['a manager', { hasMyself: false }, true, '01:01:05'],
  ['nobody once it is over', { hasReception: false }, true, ''],
])('shows the clock to %s', async (_, more, isManager, time) => {
  page.detail.isManager = isManager
  backend.answers[check] = { data: { ...reception, ...more } }
  await page.detail.loaded.trigger()
  expect(live.currentLiveTime.value).toBe(time)
})

it('lets the consultant end a reception by hand, but no colleague’s', async () => {
  const { detail } = page
  detail.userInfo = { name: '许诺' }
  const isOffered = (consultantName: string) => {
    detail.vorData = { vorId: '1', consultantName, aiVoiceStatus: 'IN_SERVICE' }
    return manualEnd.showManualEndEntry.value
  }
  // The consultant's own customer needs no check.
  expect(['沈岚', '许诺'].map(isOffered)).toEqual([false, true])
  // After the check it is hasMyself that counts, and the name of the consultant no longer matters.
  await detail.loaded.trigger()
  expect(['沈岚', '许诺'].map(isOffered)).toEqual([true, true])
  // vorData still names 许诺 from the call before, so the check outweighs even the customer's own
  // consultant.
  backend.answers[check] = { data: { ...reception, hasMyself: false } }
  await detail.loaded.trigger()
  expect(manualEnd.showManualEndEntry.value).toBe(false)
})

it('closes when the reception has ended meanwhile', async () => {
  const { popup, openManualEnd, confirmManualEndReceive } = manualEnd
  await openManualEnd()
  backend.answers['PUT /ai-voice/app/virtually/visit/manual-end'] = { code: '400', msg: '服务繁忙' }
  await confirmManualEndReceive()
  // The PUT would still fail with its own message. As the only toast is the one about the changed
  // state, the second attempt ends at the check.
  backend.answers[check] = { data: { hasReception: false } }
  expect(popup.visible).toBe(true)
  backend.toasts.length = 0
  await confirmManualEndReceive()
  expect([popup.visible, backend.toasts]).toEqual([false, ['当前接待状态已变化，请重新操作']])
})

// The limit lies between the two gaps: 299 ms makes one double tap, which opens the running
// reception, while 301 ms makes two single taps that open the receive page twice.
it.each([
  [299, ['/pages/voice-detail/index?sourceType=4&visitId=61&virtualId=81&vorId=1']],
  [301, ['/qvapp-aicard/receive/index?cusId=2', '/qvapp-aicard/receive/index?cusId=2']],
])('two taps %i ms apart open %s', async (gap, urls) => {
  live.handleRecordingDragTap('control')
  await settle(gap)
  live.handleRecordingDragTap('control')
  // Gives the last single tap the time to run out of its wait for a second one.
  await settle(400)
  expect(opened).toEqual(urls)
})

it('does not bring back a reception that has ended when an earlier check is answered late', async () => {
  let answerFirst = (_: object) => {}
  backend.answers[check] = () => new Promise(resolve => (answerFirst = resolve))
  // The check made on showing stays unanswered while the one made on loading is answered at once.
  // The first answer is out of date when it arrives and must change nothing.
  void page.detail.shown.trigger(true)
  await settle()
  backend.answers[check] = { data: { hasReception: false } }
  void page.detail.loaded.trigger()
  await settle()
  answerFirst({ data: reception })
  await settle()
  expect([live.isLive.value, live.commands.getRunningReception()]).toEqual([false, {}])
})

it('waits for a recording that still uploads', async () => {
  // A receptionTime of '0' marks the recording as not ready, so even a double tap opens no page.
  backend.answers[check] = { data: { ...reception, receptionTime: '0' } }
  live.handleRecordingDragTap()
  live.handleRecordingDragTap()
  await settle()
  expect([opened, backend.toasts]).toEqual([[], ['录音正在上传中']])
})

// Title and acceptance do not go together: data 0 is accepted without a title, while the two
// approval codes bring a title and are refused all the same.
it.each<[answer: object, title: string, isAccepted: boolean]>([
  [{ data: 0 }, '', true],
  [{ data: 1 }, '特殊来访审批已发起', true],
  [{ code: 'APPROVAL-100000' }, '来访单正在审批中', false],
  [{ code: 'APPROVAL-2000001' }, '来访单审批发起失败', false],
  [{ code: '500' }, '', false],
])('answers a special visit that ends with %o', async (answer, title, isAccepted) => {
  backend.answers['POST /ai-voice/visit/special'] = answer
  const { commands } = page.detail
  const form = { visitType: '1', visitLabel: '2', specialReason: '' }
  expect(await commands.subVisitStatusConfirm('61', form)).toBe(isAccepted)
  expect(visits.titlePopupConfig.title).toBe(title)
  expect(vi.mocked(commands.refreshCustomerDetail)).toHaveBeenCalledTimes(isAccepted ? 1 : 0)
})

it('keeps the question open when the recording is not found', async () => {
  page.detail.commands.openRecordTryPop('81')
  backend.answers['GET /ai-voice/app/virtually/visit/re-match-virtually-visit'] = { code: '400', msg: 'x' }
  await visits.recordTry.save()
  // Only the last toast is compared, so one that came before it does not matter.
  expect([backend.toasts.at(-1), visits.recordTry.visible]).toEqual(['操作失败,请重试', true])
})

it('opens the score page with what is known', async () => {
  page.detail.options = { token: 'a&b', sourceType: 'LIST' }
  // The blank argument comes out as visitTimes=-1, and the token 'a&b' is encoded as 'a%26b' so
  // that it does not split the query.
  page.detail.commands.servicescorescoreopen(' ')
  await settle()
  const query = 'customerId=2&vorId=1&linkToken=a%26b&sourceType=LIST&visitTimes=-1'
  expect(opened).toEqual([`/qvapp-customer/detail/serviceScore?${query}`])
})

it('reads titles, recordings and risks as the journey sends them', () => {
  // Eight characters fit as they are; from the ninth on the rest becomes '...'.
  expect([shortTitle('一二三四五六七八'), shortTitle('一二三四五六七八九')]).toEqual([
    '一二三四五六七八',
    '一二三四五六七八...',
  ])
  // Ids come out as strings whether they arrive as a list or as text with commas, and empty parts
  // are dropped.
  expect([audioIdList('1,,2'), audioIdList([3]), audioIdList(undefined)]).toEqual([['1', '2'], ['3'], []])
  const risk = { speechId: 's', speechName: '承诺', dimensionName: '收益', matches: [{ audioId: '7' }, {}] }
  // The ids of the matches come first and those of audioIds after them, both without the empty
  // ones, which gives 7 and 8. The source selects the prefix; the bare list further down has no
  // source and gets ''.
  const [marked] = markedRisks({ source: 'medicalBeauty', list: [{ ...risk, audioIds: ['', '8'] }] })
  expect(sliceOfRisk(marked)).toMatchObject({
    targetName: '承诺:收益',
    audioIds: ['7', '8'],
    voiceApiPrefix: 'lunex',
    virtuallyVisitId: '',
  })
  expect(markedRisks([risk])[0].__voiceApiPrefix).toBe('')
})

it('leaves the question about the next visit open when the one before has been restored', async () => {
  let finish = () => {}
  // The request for 61 hangs until finish is called. By then the popup asks about 62, and the late
  // success must not close it.
  const restored = new Promise<object>(resolve => (finish = () => resolve({})))
  backend.answers['POST /lunex-ai-voice/visit/special'] = () => restored
  const { restoring } = visits
  visits.commands.openRestoreVisit('61')
  await settle()
  const first = restoring.save()
  await settle()
  restoring.visible = false
  await settle()
  visits.commands.openRestoreVisit('62')
  await settle()
  finish()
  await first
  expect(restoring).toMatchObject({ visible: true, record: '62' })
})

it('leaves it to the server to say why the right to edit is not known', async () => {
  backend.answers['GET /customer/customer-collaborate/user-authority'] = { code: '500', msg: '服务维护中' }
  // Calls the part directly, since the command offered on the page is the replacement that grants
  // at once.
  const { openApplyEditPopup } = editRight(page.detail)
  expect(await openApplyEditPopup!()).toBe(false)
  expect(backend.toasts).toEqual(['服务维护中'])
})

it('lets a viewer edit as soon as the right is granted', async () => {
  // The page was loaded with VIEW; the fresh answer decides.
  backend.answers['GET /customer/customer-collaborate/user-authority'] = { data: { authority: 'EDIT' } }
  page.detail.authority = 'VIEW'
  expect(await editRight(page.detail).openApplyEditPopup!()).toBe(true)
})
