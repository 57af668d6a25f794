import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import { openDetail } from './testing'
import { usePankeSession } from './usePankeSession'

const recorder = vi.hoisted(() => ({
  isRecording: () => true,
  isTaken: () => false,
  isVoiceSales: () => false,
  hasTake: () => false,
  allow: vi.fn(async () => true),
  start: vi.fn(async () => 'recording'),
  stop: async () => ({ path: '_doc/talk.mp3', seconds: 60 }),
  forget() {},
  onInterrupted() {},
  onLateFile() {},
}))
vi.mock('@/services/takes/takeRecorder', () => ({ createTakeRecorder: () => recorder }))
vi.mock('@/qv-base/utils/sliceFile', () => ({
  uploadFileInParts: async () => ({ code: '0', data: { fileId: '900' } }),
}))

const permission = 'GET /panke/panke/sop/v2/start-permission'
const submit = 'POST /panke/panke/sop/v3/submit'
const leave = vi.fn()
let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let panke: ReturnType<typeof usePankeSession>

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  backend = useBackend({ [permission]: { data: true }, [submit]: { data: '38' } })
  setLoginInfoSync({ userinfo: { id: '9001', name: '', phone: '' } })
})
afterEach(() => {
  panke.session.discard()
  page.close()
  backend.end()
  vi.useRealTimers()
})

async function open(query = '') {
  page = openDetail(`?id=1${query}`, detail => {
    panke = usePankeSession()
    Object.assign(detail, { vorId: '1', vorData: { vorId: '1' }, options: { pankeAction: query.slice(1) } })
    detail.offer({ ...panke.commands, navigateBackFromCustomerDetail: leave })
  })
  page.show()
  await page.detail.opened.trigger()
  await settle()
  return page.detail.commands
}
const submissions = () => backend.requests.filter(({ path }) => path.endsWith('/v3/submit'))
const settle = () => vi.advanceTimersByTimeAsync(0)

it.each([
  ['exactly false', { data: false }, 'writing'],
  ['true', { data: true }, 'idle'],
  ['a failure', { code: '500' }, 'idle'],
])('starts by itself only when the permission is %s', async (_, answer, phase) => {
  backend.answers[permission] = answer
  await open()
  expect(panke.phase.value).toBe(phase)
})

it('leaves the review of a customer alone who was opened over this one meanwhile', async () => {
  let answer = (_: object) => {}
  backend.answers[permission] = () => new Promise(resolve => (answer = resolve))
  void open()
  await settle()
  page.hide()
  await panke.session.start({ vorId: '2', visitId: '' })
  answer({ data: false })
  await settle()
  expect(panke.session.state.value.vorId).toBe('2')
  await panke.session.finish('BACK')
  page.show()
  await settle()
  expect(panke.phase.value).toBe('writing')
})

it('lets the user go while what was written is sent', async () => {
  backend.answers[submit] = new Error('offline')
  const commands = await open('&normal')
  panke.session.write({ summary: '看中六号楼' })
  page.detail.visitRecord = { lastVisitId: '61' }
  await settle()
  expect(commands.leavePankeSession()).toBe(false)
  await settle()
  expect(submissions().map(({ data }) => data)).toMatchObject([
    { type: 4, summary: '看中六号楼', visitId: '61' },
  ])
  expect([backend.toasts, panke.phase.value]).toEqual([[], 'writing'])
})

it('sends the review for the visit that the journey named first after the start', async () => {
  const commands = await open('&normal')
  for (const lastVisitId of ['', '61', '61', '62']) {
    page.detail.visitRecord = { lastVisitId }
    await settle()
  }
  commands.leavePankeSession()
  await settle()
  expect(submissions().map(({ data }) => data.visitId)).toEqual(['61'])
})

it.each(['the page', 'the popup that asks'])('asks once before a recording is left by %s', async taker => {
  const commands = await open('&voice')
  expect(panke.popups.voice).toBe(true)
  await panke.startVoice()
  expect([panke.phase.value, panke.popups.voice]).toEqual(['recording', false])
  expect([commands.leavePankeSession(), panke.popups.voice, submissions()]).toEqual([true, true, []])
  if (taker === 'the page') commands.leavePankeSession()
  else panke.backFromVoice()
  await settle()
  expect([submissions().length, leave.mock.calls.length]).toEqual([1, 1])
})

it('asks again after the user has closed the popup and gone on recording', async () => {
  const commands = await open('&voice')
  await panke.startVoice()
  commands.leavePankeSession()
  await settle()
  panke.popups.voice = false
  await settle()
  commands.leavePankeSession()
  await settle()
  expect([panke.phase.value, panke.popups.voice]).toEqual(['recording', true])
})

it('puts the button to try again in front when a recording could not be sent', async () => {
  await open('&voice')
  await panke.startVoice()
  backend.answers[submit] = new Error('offline')
  panke.finishVoice()
  await settle()
  expect([panke.phase.value, panke.popups.voice]).toEqual(['waiting', true])
  expect(backend.toasts).toEqual(['盘客提交失败，请点击重试提交'])
})

it('refuses to save nothing, and leaves after a save', async () => {
  await open('&normal')
  const draft = { salesManagerIntentLevel: '', summary: ' ', followStrategy: '' }
  panke.save(draft)
  expect(backend.toasts).toEqual(['盘客提交失败，请至少填写一项内容'])
  panke.save({ ...draft, followStrategy: '约周六复看' })
  await settle()
  expect([submissions().length, leave.mock.calls.length, backend.toasts.at(-1)]).toEqual([1, 1, '盘客已保存'])
})

it.each([
  ['refused', '请开启app麦克风使用权限'],
  ['occupied', '麦克风被占用将导致打开语音盘客失败'],
])('says why the microphone is not to be had when it is %s', async (answer, text) => {
  await open()
  panke.openImmediateVoicePanke()
  recorder.start.mockResolvedValueOnce(answer)
  await panke.startVoice()
  expect(panke.exceptionProps()).toMatchObject({ show: true, subTitle: expect.stringContaining(text) })
  expect(panke.phase.value).toBe('idle')
  await panke.startNormal()
  expect(panke.popups).toEqual({ normal: true, voice: false })
})
