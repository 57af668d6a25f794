import { shallowRef, type ShallowRef } from 'vue'
import type { VorId } from '@/api/customerApi'
import { getSalesManagerIntentLevel, reportPankeOperationRecord } from '@/api/pankeApi'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { customerEvents } from '@/utils/customerEvents'
import { textOf } from '@/utils/looseFields'
import {
  canFinish,
  idle,
  isFinishing,
  step,
  type Effect,
  type Finished,
  type FinishReason,
  type PankeEvent,
  type PankeState,
} from './panke/machine'
import { createTakeKeeper } from '@/services/takes/takeKeeper'
import { createTakeRecorder, type StartAnswer, type TakeRecorder } from '@/services/takes/takeRecorder'
import { messageOf } from '@/services/takes/uploading'
import {
  hasOwnWords,
  secondsOf,
  sessionLimit,
  type PankeSessionDraft,
  type Review,
  type Reviewed,
} from './panke/review'
import { findLast, submit, upload } from '@/services/pankeSending'
import { cameByItself, finishedText, loadingText } from './panke/texts'
import {
  clearPankeSessionCache,
  readPankeSessionCache,
  reviewOf,
  writePankeSessionCache,
} from './panke-session-cache'

export type { PankeSession, PankeSessionDraft, PankeVoiceRecordState } from './panke/review'
export type { Finished, FinishReason } from './panke/machine'

const beat = 5000
/** There is one session, and so one recording. */
const subject = 'session'
/** A reload hides the app too, and would tear the submission off: that session comes back instead. */
const hideDelay = 300

const endBeforeSwitch = {
  title: '正在语音盘客',
  content: '切换项目前，录音会结束并提交。',
  confirmText: '结束并提交',
  cancelText: '继续录音',
}

export interface Clock {
  now(): number
  /** Returns a stop function. */
  every(ms: number, work: () => void): () => void
}
const phoneClock: Clock = {
  now: () => Date.now(),
  every(ms, work) {
    const timer = setInterval(work, ms)
    return () => clearInterval(timer)
  },
}

/** A page that shows a customer. */
export interface Viewer {
  vorId(): string
  isShown(): boolean
  /** Returns true when the page itself shows what became of the session. */
  finished(finished: Finished): Promise<boolean>
}

/**
 * The app's one review session. It lives outside the pages: they open and close, the session goes on, is ended when
 * another customer opens, and comes back after a reload.
 */
export function createPankeSession(recorder: TakeRecorder, clock = phoneClock) {
  const keeper = createTakeKeeper<Review>('panke', recorder, upload)
  const state = shallowRef(idle)
  const viewers = new Set<Viewer>()
  let waiters: ((finished: Finished) => void)[] = []
  /** What a customer's page still has to say. */
  let notice: { vorId: string; text: string } | undefined
  let stopBeat: (() => void) | undefined
  let loading = ''
  let hideOverlay = () => {}

  const isRecording = () => state.value.phase === 'recording'
  const signedIn = () => getLoginInfoSync().userinfo?.id ?? ''
  const settled = () => new Promise<Finished>(resolve => waiters.push(resolve))

  function dispatch(event: PankeEvent) {
    const before = state.value
    const [next, ...effects] = step(before, event, clock.now())
    if (next !== before) follow(before, next)
    effects.forEach(perform)
  }

  function store(before: PankeState, next: PankeState) {
    try {
      if (next.session.status === 'running') writePankeSessionCache(next)
      else if (before.session.status === 'running') clearPankeSessionCache(before.userId)
    } catch (thrown) {
      // A full storage must not keep the review from being sent.
      reportError('review not kept on the phone', thrown)
    }
  }

  function follow(before: PankeState, next: PankeState) {
    state.value = next
    store(before, next)
    setBeat(next.phase === 'writing' || next.phase === 'recording')
    if (before.phase === 'idle' && next.earlierId === undefined) void fetchEarlier(next.vorId)
    const text = loadingText(next)
    if (text === loading) return
    loading = text
    hideOverlay()
    if (!text) return
    const isHidden = new Promise<void>(resolve => (hideOverlay = resolve))
    // A user who has moved on to another customer is not blocked.
    void masked(text, () => isHidden, { taps: next.reason === 'HANDOVER' })
  }

  async function fetchEarlier(vorId: VorId) {
    const last = await findLast(vorId)
    if (last) dispatch({ is: 'earlier', vorId, earlierId: last.id })
  }

  function setBeat(isOn: boolean) {
    if (isOn) return void (stopBeat ??= clock.every(beat, tick))
    stopBeat?.()
    stopBeat = undefined
  }

  function perform(effect: Effect) {
    switch (effect.do) {
      case 'keep':
        return void keeper.stop(subject, effect.userId).then(() => dispatch({ is: 'uploaded' }))
      case 'upload':
        return void keeper
          .upload(subject, effect.userId)
          .catch(thrown => ({ msg: messageOf(thrown), failed: 'upload' as const }))
          .then(sent => dispatch({ is: 'uploaded', ...sent }))
      case 'submit':
        // Its user has signed out: it waits for the next login.
        if (state.value.userId !== signedIn()) return dispatch({ is: 'submitted' })
        return void submit(effect.body, effect.before, effect.earlierId)
          .catch(thrown => ({ msg: messageOf(thrown) }))
          .then(answer => dispatch({ is: 'submitted', ...answer }))
      case 'forget':
        return keeper.submitted(subject, effect.userId)
      case 'discard':
        return keeper.discard(subject, effect.userId)
      case 'report':
        return void reportPankeOperationRecord({ operation: effect.operation, vorId: effect.vorId })
      case 'settle':
        return void settle(effect.finished)
    }
  }

  async function settle(finished: Finished) {
    if (!finished.isDone) logNote('review not submitted', finished)
    const heard = waiters
    waiters = []
    heard.forEach(resolve => resolve(finished))
    const viewer = [...viewers].find(one => one.vorId() === finished.vorId && one.isShown())
    const text = finishedText(finished)
    if ((await viewer?.finished(finished)) || !text) return
    if (cameByItself(finished) && !viewer) notice = { vorId: finished.vorId, text }
    else showToast(text)
  }

  /** Ends the running session; nothing when none runs or its end is under way. */
  async function finish(reason: FinishReason = 'MANUAL'): Promise<Finished | undefined> {
    if (!canFinish(state.value)) return undefined
    const done = settled()
    dispatch({ is: 'finish', reason })
    return done
  }

  /** Somebody else has signed in: the session before waits for its owner, and the microphone is off. */
  async function leaveOthers() {
    if (state.value.phase === 'idle' || state.value.userId === signedIn()) return
    if (isRecording()) await finish('SIGNED_OUT')
    else if (isFinishing(state.value)) await settled()
    setBeat(false)
    state.value = idle
  }

  function check() {
    if (state.value.userId !== signedIn()) return void leaveOthers()
    if (isRecording() && !recorder.isRecording())
      return dispatch({ is: 'interrupted', reason: 'RECORD_INTERRUPTED' })
    dispatch({ is: 'limit' })
  }

  function tick() {
    check()
    // An app that is killed says nothing: the review ends where it was last stored.
    if (state.value.phase === 'writing') store(state.value, state.value)
  }

  keeper.onInterrupted(reason =>
    dispatch({
      is: 'interrupted',
      reason: reason === 'mic_occupied' ? 'MIC_OCCUPIED' : 'RECORD_INTERRUPTED',
    }),
  )
  keeper.onArrived(
    () => state.value.phase === 'waiting' && dispatch({ is: 'finish', reason: 'RECORD_INTERRUPTED' }),
  )

  /** Returns true when a reload has cut a recording off. */
  async function restore(): Promise<boolean> {
    const cache = readPankeSessionCache()
    const stored = cache && reviewOf(cache)
    if (stored?.session.mode === 'voice' && !keeper.find(subject)) {
      // An older version of the app kept the recording with the session.
      const { filePath: path, nativeDuration: seconds, fileId } = stored.voice
      if (fileId || path || recorder.hasTake())
        keeper.adopt(stored.userId, subject, stored, { path, seconds, fileId })
    }
    const take = await keeper.open(subject)
    // Another page has restored it meanwhile.
    if (state.value.phase !== 'idle') return false
    const review = stored ?? take?.about
    if (!review) return false
    const { voice, session } = review
    const isVoice = session.mode === 'voice'
    if (take) {
      follow(idle, { ...review, phase: 'waiting', voice: { ...voice, isInterrupted: true } })
      return !voice.isInterrupted
    }
    // A voice session without a recording has nothing to save but what was written before.
    if (!isVoice || hasOwnWords(review))
      follow(idle, { ...review, phase: 'writing', session: { ...session, mode: 'normal' } })
    else clearPankeSessionCache()
    return false
  }

  /**
   * The user opens a customer. A session of that customer goes on; one of another customer is ended and sent first.
   * Returns whether a new one may start.
   */
  async function open(vorId: VorId): Promise<boolean> {
    await leaveOthers()
    const isCutOff = state.value.phase === 'idle' && (await restore())
    if (isFinishing(state.value)) await settled()
    if (state.value.phase === 'idle') return true
    if (state.value.vorId !== vorId) return Boolean((await finish('HANDOVER'))?.isDone)
    if (state.value.session.leftAt) {
      if ((await finish('BACK'))?.isDone) return true
      dispatch({ is: 'return' })
    }
    if (isCutOff) dispatch({ is: 'finish', reason: 'RECORD_INTERRUPTED' })
    else check()
    if (state.value.phase === 'writing' && !state.value.draft.salesManagerIntentLevel) void fetchLevel(vorId)
    return false
  }

  /** Only the time is kept, and what the user writes. Returns whether such a session runs now. */
  async function start(customer: Omit<Reviewed, 'userId'>): Promise<boolean> {
    const reviewed = { ...customer, userId: signedIn() }
    if (state.value.vorId !== customer.vorId && !(await open(customer.vorId))) return false
    dispatch({ is: 'start', customer: reviewed })
    if (!state.value.draft.salesManagerIntentLevel) void fetchLevel(customer.vorId)
    return state.value.phase === 'writing'
  }

  async function fetchLevel(vorId: string) {
    const { data } = await getSalesManagerIntentLevel({ vorId })
    const salesManagerIntentLevel = textOf(data?.salesManagerIntentLevel)
    const { draft } = state.value
    if (!salesManagerIntentLevel || state.value.vorId !== vorId || draft.salesManagerIntentLevel) return
    dispatch({ is: 'write', draft: { salesManagerIntentLevel }, isKnown: true })
  }

  /** Returns nothing when the session is busy, or another customer's could not be sent. */
  async function record(customer: Omit<Reviewed, 'userId'>): Promise<StartAnswer | undefined> {
    const reviewed = { ...customer, userId: signedIn() }
    if (state.value.vorId !== customer.vorId && !(await open(customer.vorId))) return undefined
    if (!['idle', 'writing'].includes(state.value.phase)) return undefined
    const left = sessionLimit - secondsOf(state.value.session, clock.now())
    if (left <= 0) return void finish('SESSION_TIMEOUT')
    dispatch({ is: 'record', customer: reviewed })
    if (state.value.phase !== 'starting') return undefined
    const answer = await keeper.record(subject, state.value, left)
    dispatch({ is: answer === 'recording' ? 'recording' : 'notRecording' })
    // The user has signed out meanwhile.
    if (answer === 'recording' && !isRecording()) keeper.discard(subject, reviewed.userId)
    else keeper.note(subject, state.value)
    return answer
  }

  return {
    state: state as Readonly<ShallowRef<PankeState>>,
    /** Another feature records a talk that reviews may not disturb. */
    isVoiceSales: () => recorder.isVoiceSales(),
    open,
    start,
    record,
    finish,
    write: (draft: Partial<PankeSessionDraft>) => dispatch({ is: 'write', draft }),
    /** The journey has named the customer's last visit. */
    setVisit: (visitId: string) => dispatch({ is: 'visit', visitId }),
    /** The app goes to the background: a recording goes on there, all else ends. */
    hide: () =>
      void setTimeout(() => {
        if (state.value.phase === 'writing') void finish('APP_HIDE')
      }, hideDelay),
    /** Before the project changes: a review sent later would end up in the next one. */
    async sendRunning() {
      if (state.value.phase === 'idle') await restore()
      if (isFinishing(state.value)) await settled()
      if (isRecording() && !(await ask(endBeforeSwitch))) return false
      const { isDone, failed } = (await finish('HANDOVER')) ?? { isDone: true }
      // What the server refuses will not be accepted later either, but a recording may only be late.
      return isDone || (failed !== 'file' && state.value.refusal !== undefined)
    },
    /** Gives up what the server does not take. */
    discard: () => dispatch({ is: 'discard' }),
    /** The merged customer's page closes, so the review ends with it; a recording goes on. */
    merge(vorId: VorId, into: VorId) {
      if (state.value.vorId !== vorId) return
      dispatch({ is: 'merged', into })
      if (state.value.phase === 'writing') void finish('BACK')
    },
    /** The customer's page comes to the front, `again` when it was open below. */
    show(vorId: string, again = false) {
      if (notice?.vorId === vorId) showToast(notice.text)
      if (notice?.vorId === vorId) notice = undefined
      if (state.value.vorId !== vorId) return
      if (again) dispatch({ is: 'return' })
      check()
    },
    join(viewer: Viewer): () => void {
      viewers.add(viewer)
      return () => void viewers.delete(viewer)
    },
  }
}
export type PankeSessionStore = ReturnType<typeof createPankeSession>

let session: PankeSessionStore | undefined
export function pankeSession(): PankeSessionStore {
  if (session) return session
  session = createPankeSession(createTakeRecorder('panke'))
  events.on(customerEvents.PankeAppHide, session.hide)
  events.on(customerEvents.UpdateCustomerList, ({ action, vorId, updateId }) => {
    if (action === 'remove' && vorId && updateId) pankeSession().merge(vorId, updateId)
  })
  return session
}
