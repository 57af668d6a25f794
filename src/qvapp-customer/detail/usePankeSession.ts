import { computed, onScopeDispose, reactive, watch } from 'vue'
import { until } from '@vueuse/core'
import { checkPankeRecord, getPankeStartPermission } from '@/api/pankeApi'
import { useSecondClock } from '@/composables/useSecondClock'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageUnload, openPage, pageUrl, usePage } from '@/platform/pages'
import { needsNetwork } from '@/platform/recorder'
import { formatDuration } from '@/utils/duration'
import { useDetail } from './context'
import { hasText, secondsOf } from './panke/review'
import { pankeSession, type Finished, type PankeSessionDraft } from './pankeSession'
import { usePankeVoice } from './usePankeVoice'

const recordPage = 'qvapp-beta/guest-reception-sop/record'

/** The customer's page shows the app's review session while it is about this customer, and steers it. */
export function usePankeSession() {
  const detail = useDetail()
  const { commands } = detail
  const session = pankeSession()
  const { shown } = usePage()
  const now = useSecondClock()
  const popups = reactive({ normal: false, voice: false })
  /** The user has gone back once: ending the recording also leaves the page. */
  let isLeaving = false
  let isClosed = false
  onPageUnload(() => (isClosed = true))

  const own = computed(() => {
    const state = session.state.value
    return state.vorId === detail.vorId && state.session.status === 'running' ? state : undefined
  })
  /** A start by voice has no session yet. */
  const phase = computed(() => {
    const state = session.state.value
    return state.vorId === detail.vorId ? state.phase : 'idle'
  })
  const durationText = computed(() => formatDuration(own.value ? secondsOf(own.value.session, now.value) : 0))
  // It may end while the page is out of sight; the next one must not begin with an open popup.
  watch(own, now => {
    if (!now) popups.normal = isLeaving = false
  })
  // A user who closes the popup goes on recording. A back action that closed it has ended the recording by then.
  watch(
    () => popups.voice,
    isOpen => {
      if (!isOpen && phase.value === 'recording') isLeaving = false
    },
    { flush: 'post' },
  )
  const customer = () => ({
    vorId: detail.vorId,
    visitId: detail.visitRecord.lastVisitId || detail.options.visitId || '',
  })
  // The journey, which knows the last visit, loads after the session has begun.
  watch(
    () => detail.visitRecord,
    ({ lastVisitId }) => lastVisitId && phase.value !== 'idle' && session.setVisit(lastVisitId),
  )

  const { showException, exceptionProps } = usePankeVoice(() => startNormal())

  /** What the server does not take must not stand in the way of all further reviews. */
  async function offerToDiscard(): Promise<boolean> {
    const reason = session.state.value.refusal || '服务器未接受这次盘客'
    const isGivenUp = await ask({
      title: '放弃未提交的盘客？',
      content: `${reason}。放弃后，未提交的内容无法恢复。`,
      confirmText: '放弃',
      cancelText: '保留',
      confirmColor: 'var(--bad)',
    })
    if (isGivenUp) session.discard()
    return isGivenUp
  }
  /** False: another customer's review stays in the way. */
  async function makeRoom() {
    const { vorId, refusal } = session.state.value
    return vorId === detail.vorId || refusal === undefined || offerToDiscard()
  }

  async function startNormal() {
    if ((await makeRoom()) && (await session.start(customer())))
      Object.assign(popups, { normal: true, voice: false })
  }

  const isVoiceSales = () => {
    if (session.isVoiceSales()) showToast('语音盘销中，无需重复开启语音盘客')
    return session.isVoiceSales()
  }

  async function startVoice() {
    if (isVoiceSales()) return
    const answer = (await makeRoom()) && (await session.record(customer()))
    if (answer === 'recording') popups.voice = false
    else if (answer === 'offline') showToast(needsNetwork)
    else if (answer) showException(answer === 'refused' ? 'no-permission' : 'occupied')
  }

  function openImmediateVoicePanke() {
    if (!detail.vorId) return showToast('客户信息缺失')
    if (!isVoiceSales()) popups.voice = true
  }

  function openSession() {
    if (own.value?.phase === 'writing') popups.normal = true
    else popups.voice = true
  }

  function finishVoice() {
    popups.voice = false
    void session.finish('MANUAL')
  }

  function save(draft: PankeSessionDraft) {
    session.write(draft)
    if (!hasText(draft)) return showToast('盘客提交失败，请至少填写一项内容')
    void session.finish('SAVE')
  }

  // what the page does when the session has ended

  async function openRecord(id: string) {
    return (await openPage(pageUrl(`/${recordPage}`, { id, vorId: detail.vorId, type: 3 }))).ok
  }

  async function finished({ isDone, reason, mode, sopId, wasInterrupted }: Finished) {
    const isByHand = reason === 'MANUAL'
    const leavesVoice = mode === 'voice' && (reason === 'BACK' || (isByHand && isLeaving))
    isLeaving = false
    if (!isDone) {
      const isRefused = session.state.value.refusal !== undefined
      if (isByHand && isRefused) await offerToDiscard()
      // The button to try again is at hand.
      else if (mode === 'voice' && ['MANUAL', 'BACK', 'SESSION_TIMEOUT'].includes(reason)) popups.voice = true
      return isByHand && isRefused
    }
    Object.assign(popups, { normal: false, voice: false })
    if (leavesVoice || reason === 'SAVE' || reason === 'SESSION_TIMEOUT')
      void commands.navigateBackFromCustomerDetail()
    else if (isByHand && sopId && !wasInterrupted) return openRecord(sopId)
    return false
  }
  onScopeDispose(session.join({ vorId: () => detail.vorId, isShown: () => shown.value, finished }))

  // what the page asks of the session

  /** Another customer may be open over this page, and a start here would end their session. */
  const whenReady = () => until(() => shown.value && Boolean(detail.vorData || detail.failure)).toBe(true)

  async function initPankeSession() {
    if (session.isVoiceSales() || !(await session.open(detail.vorId))) return
    const { error, data } = await getPankeStartPermission()
    if (error || data !== false) return
    await whenReady()
    if (!isClosed && !detail.failure) await session.start(customer())
  }

  async function handlePankeEntryAction() {
    const action = detail.options.pankeAction
    if (!['normal', 'voice'].includes(action) || session.isVoiceSales()) return
    await whenReady()
    if (isClosed || detail.failure) return
    if (!own.value) await session.start(customer())
    if (action === 'voice') openImmediateVoicePanke()
  }

  /** Returns true when the session has taken the back action. */
  function leavePankeSession(): boolean {
    switch (own.value?.phase) {
      case 'writing':
        void session.finish('BACK')
        return false
      case 'starting':
        return true
      case 'recording':
        if (isLeaving) void session.finish('BACK')
        else isLeaving = popups.voice = true
        return true
      default:
        return false
    }
  }

  /** The popup that asked is in front, and takes the second back action. */
  function backFromVoice() {
    if (isLeaving) leavePankeSession()
  }

  async function validatePankeRecordEntry() {
    if (!detail.vorId) {
      showToast('客户信息缺失')
      return false
    }
    try {
      await checkPankeRecord({ vorId: detail.vorId })
      return true
    } catch (error) {
      reportError('check of the review', error)
      return false
    }
  }

  /** Before the customer goes to a colleague. */
  async function finishRunningPankeSessionForRedistribute() {
    if (!own.value) return true
    return Boolean((await session.finish('REDISTRIBUTE'))?.isDone)
  }

  detail.opened.on(async () => {
    await initPankeSession()
    if (!isClosed) void handlePankeEntryAction()
  })
  detail.shown.on(again => session.show(detail.vorId, again))

  return {
    own,
    phase,
    popups,
    durationText,
    exceptionProps,
    startNormal,
    startVoice,
    finishVoice,
    backFromVoice,
    openSession,
    save,
    session,
    openImmediateVoicePanke,
    commands: {
      leavePankeSession,
      validatePankeRecordEntry,
      finishRunningPankeSessionForRedistribute,
    },
  }
}
