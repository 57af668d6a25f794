/*
 * Drives the one shared voiceSales store through its events and checks its state, the sheet it
 * shows and the calls it makes. The recorder, the session requests, the upload and the dialogs are
 * replaced, while userRecord is real, so saved sessions pass between users as in the app. Each
 * test begins as user 1 with an interrupted review saved, and the recorder stub is shared, so a
 * test that changes it has to put it back.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import * as api from '@/api/staff-voice-session-api'
import { sheetView } from '@/components/recording/voiceSales/sheetViews'
import { joinForms, type Form } from '@/composables/forms'
import { ask } from '@/platform/dialogs'
import { pageStack } from '@/platform/pages'
import { standIn } from '@/platform/phone'
import { uploadFileInParts, type PartUploadResult } from '@/qv-base/utils/sliceFile'
import { userRecord } from './userRecord'
import { voiceSales } from './voiceSales'
import { initialSession, microphoneRefusedText } from './voiceSession/state'

/**
 * Hoisted because vi.mock factories run before the module's own constants exist.
 */
const { user, recorder } = vi.hoisted(() => ({
  user: { id: '1' },
  // Another feature is recording.
  recorder: {
    isRecording: true,
    // Returns the stub itself, so a change to isRecording shows at once.
    getRecordingState: () => recorder,
    // Only the number that beginSession gives out is owned; a recording of another feature has
    // none of it.
    isOwner: (session: number) => session === 9,
    hasInterruptedTake: () => false,
    beginSession: () => 9,
    endSession() {},
    start() {},
    requestRecordPermission: async () => true,
    deleteCache() {},
    startDurationTimer() {},
    stopForUpload: (answer: (result: object) => void) => answer({ tempFilePath: 'cut.mp3', duration: 40 }),
    stop: vi.fn(),
    // Replaced by the store's listener once it registers. Calling recorder.stopped or
    // recorder.started then plays that event.
    stopped: (_result: object) => {},
    onStop: (listener: (result: object) => void) => void (recorder.stopped = listener),
    started: () => {},
    onStart: (listener: () => void) => void (recorder.started = listener),
    onError() {},
    onInterrupt() {},
    onLateFile() {},
  },
}))
vi.mock('@/utils/customerRecorderManager', () => ({ customerRecorderManager: recorder }))
// All but the login info stays real. The user object is shared, so changing its id changes who is
// signed in.
vi.mock('@/qv-base/utils/store', async original => ({
  ...(await original<object>()),
  getLoginInfoSync: () => ({ userinfo: user, tenant: { id: '3' } }),
}))
vi.mock('@/api/staff-voice-session-api')
vi.mock('@/qv-base/utils/sliceFile')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), pageStack: vi.fn(() => []) }))

/**
 * The id changes before the event is sent, so the store already finds the new user when it handles
 * it.
 */
function signIn(id: string) {
  user.id = id
  voiceSales.send('closeSheet')
}

// The saved session is written while user 2 is signed in, so that the switch to user 1 has to read
// it from storage. clearAllMocks forgets calls but keeps implementations set with
// mockResolvedValue.
beforeEach(() => {
  vi.clearAllMocks()
  signIn('2')
  userRecord.set('voice-sales-session-v1', '1', {
    mode: 'VOICE',
    operationStatus: 'INTERRUPTED',
    session: { sessionId: '5', targetStaffUserId: '7' },
    pendingRecordingResult: { tempFilePath: 'review.mp3' },
  })
  signIn('1')
})

it("neither submits nor stops another feature's recording", async () => {
  voiceSales.send('restoreLocalState', { mode: 'VOICE', operationStatus: 'INTERRUPTED' }, true)
  // The other feature's file must not replace review.mp3, which still waits to be submitted.
  recorder.stopped({ tempFilePath: 'customer.mp3' })
  expect(voiceSales.state.pendingRecordingResult?.tempFilePath).toBe('review.mp3')
  voiceSales.send('cancelSession')
  await new Promise(resolve => setTimeout(resolve))
  expect(voiceSales.state.operationStatus).toBe('IDLE')
  expect(recorder.stop).not.toHaveBeenCalled()
  expect(uploadFileInParts).not.toHaveBeenCalled()
})

it('hides a session from the next user and keeps it for its owner', () => {
  signIn('2')
  expect([voiceSales.state.session, voiceSales.isNavigationRestricted]).toEqual([null, false])
  signIn('1')
  expect([voiceSales.state.session?.sessionId, voiceSales.isNavigationRestricted]).toEqual(['5', true])
})

/**
 * A timer turn comes after the promise callbacks already queued, so mocked requests have settled
 * by then. It needs real timers; under fake ones the tests advance the clock instead.
 */
const effects = () => new Promise(resolve => setTimeout(resolve))

it.each([
  ['another phone', 'voice-theirs', { mode: '', sheet: '' }],
  ['this phone', 'voice-mine', { mode: 'VOICE', sheet: 'unavailable' }],
])('an active session of %s', async (_, clientSessionId, state) => {
  const session = { sessionId: '8', targetStaffUserId: '7', sessionStatus: 'RECORDING', clientSessionId }
  const data = { hasActiveSession: true, session }
  vi.mocked(api.getActiveVoiceSession).mockResolvedValueOnce({ code: '0', msg: '', data })
  // The client session id doubles as the user id, which gives each row a user without a saved
  // session. Both users own only 'voice-mine', so just the second row finds its session in the
  // list.
  userRecord.set('voice-sales-own-sessions', clientSessionId, ['voice-mine'])
  signIn(clientSessionId)
  await voiceSales.initialize()
  expect(voiceSales.state).toMatchObject(state)
})

it('ends what another phone records only when the user wants to start here', async () => {
  const session = { sessionId: '8', targetStaffUserId: '7', sessionStatus: 'RECORDING' }
  const active = { code: '0', msg: '', data: { hasActiveSession: true, session } }
  vi.mocked(api.getActiveVoiceSession).mockResolvedValueOnce(active)
  signIn('3')
  voiceSales.send('startManualTracking', 9)
  // The microphone must look free, or the start would meet the other feature's recording instead
  // of the other phone's session. It is set back below for the tests that follow.
  recorder.isRecording = false
  voiceSales.startVoice()
  await effects()
  const { text, actions } = sheetView(voiceSales.state)
  expect([text, vi.mocked(api.cancelVoiceSession).mock.calls]).toEqual([
    expect.stringContaining('另一台手机'),
    [],
  ])
  expect(api.prepareVoiceSession).not.toHaveBeenCalled()
  // The last action is the sheet's main one. Choosing it cancels session 8 of colleague 7 and then
  // prepares one for colleague 9, the one being tracked.
  actions.at(-1)![1]()
  await effects()
  recorder.isRecording = true
  expect(api.cancelVoiceSession).toHaveBeenCalledWith('7', '8')
  expect(api.prepareVoiceSession).toHaveBeenCalledWith('9', expect.anything())
})

it('discards a running review of any length, after a question', async () => {
  const discard = sheetView({ ...initialSession(), sheet: 'finish' }).actions.find(
    ([label]) => label === '放弃录音',
  )!
  // The mocked question answers undefined here, which counts as a no, so the review goes on. Only
  // the second press gets a yes.
  await discard[1]()
  expect(voiceSales.state.mode).toBe('VOICE')
  vi.mocked(ask).mockResolvedValueOnce(true)
  await discard[1]()
  await effects()
  expect(voiceSales.state.mode).toBe('')
})

it('offers to submit as soon as the recording is long enough', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const session = { sessionId: '5', targetStaffUserId: '7', sessionStatus: 'RECORDING' }
  // Date.now() is read after the fake timers are on, so the start and the clock that the test
  // advances agree.
  const recording = { mode: 'VOICE', operationStatus: 'RECORDING', recordStartTimestamp: Date.now() } as const
  voiceSales.send('restoreLocalState', { ...initialSession(), ...recording, session }, true)
  vi.advanceTimersByTime(20_000)
  voiceSales.send('requestFinishConfirmation')
  expect(voiceSales.state.sheet).toBe('cancel')
  // At 20 seconds the request could only offer to cancel. At 30 the open sheet turns to finish
  // without another event.
  vi.advanceTimersByTime(10_000)
  expect(voiceSales.state.sheet).toBe('finish')
  // This brings the total to 3,600,000 ms, one hour, at which the recording stops by itself.
  vi.advanceTimersByTime(3_570_000)
  expect(voiceSales.state.operationStatus).toBe('STOPPING')
  voiceSales.send('resetSession')
})

it('keeps a running recording for its owner when another user signs in', async () => {
  const data = { sessionId: '6', targetStaffUserId: '7', recordStartTime: '2025-01-01T10:00:00' }
  vi.mocked(api.prepareVoiceSession).mockResolvedValue({ code: '0', msg: '', data })
  vi.mocked(api.startVoiceSession).mockResolvedValue({ code: '0', msg: '', data })
  // Clears the session saved in beforeEach, so the recording below starts from nothing.
  voiceSales.send('cancelSession')
  await effects()
  voiceSales.send('startManualTracking', 7)
  voiceSales.send('startVoice')
  await effects()
  recorder.started()
  await effects()
  // The sign-in cuts the recording short: stopForUpload answers with cut.mp3, which is kept under
  // user 1 and is there to submit when that user returns.
  signIn('2')
  await effects()
  expect(voiceSales.state.mode).toBe('')
  signIn('1')
  expect(voiceSales.state).toMatchObject({
    operationStatus: 'UPLOAD_FAILED',
    pendingRecordingResult: { tempFilePath: 'cut.mp3' },
  })
})

it('lets a second try wait for the upload that has outlasted the first', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let arrive = (_: PartUploadResult) => {}
  // One promise that stays open until arrive is called, so the upload outlasts the 180 seconds of
  // the first try.
  vi.mocked(uploadFileInParts).mockReturnValue(new Promise(resolve => (arrive = resolve)))
  const session = { sessionId: '5', targetStaffUserId: '7', sessionStatus: 'RECORDING' }
  vi.mocked(api.getVoiceSession).mockResolvedValueOnce({ code: '0', msg: '', data: session })
  vi.mocked(api.finishVoiceSession).mockResolvedValueOnce({ code: '0', msg: '', data: session })
  const taken = { pendingRecordingResult: { tempFilePath: 'long.mp3' }, pendingRecordEndTimestamp: 1 }
  voiceSales.send(
    'restoreLocalState',
    { ...initialSession(), mode: 'VOICE', operationStatus: 'UPLOAD_FAILED', session, ...taken } as never,
    false,
  )
  voiceSales.send('retryUpload')
  await vi.advanceTimersByTimeAsync(180_000)
  expect(voiceSales.state).toMatchObject({
    operationStatus: 'UPLOAD_FAILED',
    unavailableReason: '录音提交超时，本地录音已保留，请重试',
  })
  voiceSales.send('retryUpload')
  arrive({ code: '0', msg: '', data: { fileId: '90', id: '90', uploadId: '', previewUrl: '' } })
  await vi.advanceTimersByTimeAsync(0)
  // The second try joins the upload still under way. The file goes up once, and its id 90 finishes
  // the session.
  expect(uploadFileInParts).toHaveBeenCalledTimes(1)
  expect(api.finishVoiceSession).toHaveBeenCalledWith('7', '5', expect.objectContaining({ fileId: '90' }))
})

it.each([
  ['opens the review', false, 1],
  ['closes no form that the user is filling in', true, 0],
])('once submitted, %s', async (_, isEntering, opened) => {
  const relaunch = vi.fn(async () => ({ ok: true }))
  onTestFinished(standIn('pages', { relaunch }))
  // A form that would ask before closing stands for unsaved input. The review session ends either
  // way, but the app then doesn't relaunch over that form.
  onTestFinished(joinForms(1, { wouldAsk: () => isEntering } as Form).leave)
  voiceSales.send('restoreLocalState', { mode: 'VOICE', operationStatus: 'UPLOAD_FAILED' }, false)
  voiceSales.send('reconciled', '5', { sessionId: '5', targetStaffUserId: '7', sessionStatus: 'PROCESSING' })
  await effects()
  expect([voiceSales.state.mode, relaunch.mock.calls.length]).toEqual(['', opened])
})

it('lets its user leave after a failed upload, and starts again with the colleague on show', () => {
  const pending = { mode: 'VOICE', operationStatus: 'UPLOAD_FAILED', contextTargetUserId: '7' } as const
  voiceSales.send(
    'restoreLocalState',
    { ...initialSession(), ...pending, session: { sessionId: '5' } },
    false,
  )
  // Unlike the interrupted session above, a failed upload doesn't hold the user on the page.
  expect(voiceSales.isNavigationRestricted).toBe(false)
  const page = { id: 1, route: 'staff', url: '/staff', query: { targetUserId: '9' } }
  // The page on show names colleague 9 while the old review was for 7; the new start has to take
  // the 9.
  vi.mocked(pageStack).mockReturnValueOnce([page])
  voiceSales.send('reconciled', '5', { sessionId: '5', sessionStatus: 'CANCELLED' })
  sheetView(voiceSales.state).actions.at(-1)![1]()
  expect(voiceSales.state).toMatchObject({ sheet: 'start', mode: 'MANUAL', contextTargetUserId: '9' })
})

// The first three rows differ only in their reason, and just the refused microphone leads to the
// settings label. A blocked recovery offers to cancel, unless a failed upload can still be
// submitted again.
it.each([
  [{ unavailableReason: microphoneRefusedText }, '去开启'],
  [{ unavailableReason: '麦克风正在被其他录音任务占用' }, '我知道了'],
  [{ unavailableReason: '语音盘销准备失败' }, '我知道了'],
  [{ recoveryBlocked: true }, '取消本次盘销'],
  [{ recoveryBlocked: true, operationStatus: 'UPLOAD_FAILED' }, '重新提交'],
  [{ operationStatus: 'SESSION_INVALID' }, '重新开始'],
] as const)('the main action of the unavailable sheet for %j is %s', (fields, label) => {
  expect(sheetView({ ...initialSession(), sheet: 'unavailable', ...fields }).actions.at(-1)?.[0]).toBe(label)
})
