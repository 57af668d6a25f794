/*
 * Keeps track of the reception running with the customer and opens its console or its recording. A
 * check on loading and on each showing of the page fills startReceive, from which the clock and
 * the commands read, and decides whether polling goes on. One tap on the control opens the console
 * and a quick second tap the recording, so a single tap has to wait until the second can no longer
 * come.
 */
import { computed, ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { checkStartReception, type StartReception } from '@/api/virtualVisit'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useSecondClock } from '@/composables/useSecondClock'
import { isLunexEdition } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { formatElapsed } from '@/utils/duration'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { useDetail } from './context'
import { shortTitle, showsClock } from './visitRules'

const doubleTap = 300

/** The reception that runs with this customer: its clock, its live recording, the console. */
export function useRunningReception() {
  const detail = useDetail()

  const startReceive = ref<StartReception>()
  const latest = useLatest()
  const now = useSecondClock()
  const isLive = computed(() => showsClock(startReceive.value ?? {}, detail.isManager))
  // Reading the clock here makes the text move on with it; without a live reception there is no
  // text and no such dependency.
  const currentLiveTime = computed(() =>
    isLive.value
      ? formatElapsed(startReceive.value?.startVisitTime, { now: now.value, forceHours: true }).text
      : '',
  )
  // Users who only watch a reception learn from this check that it has ended; participants end it themselves.
  const check = usePoll(() => checkReception({ isShowToast: 'none' }), 30_000)

  async function checkReception(options?: { isShowToast: 'none' }) {
    // False means that polling is not needed, as there is nothing to look up.
    if (isLunexEdition() || !detail.aiVoiceId) return false
    const isLatest = latest.begin()
    const { data } = await checkStartReception({ customerId: detail.aiVoiceId }, options)
    // Overwritten even by an empty answer, so that a reception that has ended disappears.
    if (isLatest()) startReceive.value = { ...data, title: shortTitle(data?.title) }
    const { hasReception, hasMyself } = startReceive.value ?? {}
    // Polling goes on for a running reception unless the user takes part in it without being a
    // manager.
    return Boolean(hasReception && !(hasMyself && !detail.isManager))
  }
  async function checkStartReceive() {
    try {
      if (await checkReception()) check.start()
      else check.stop()
    } catch (error) {
      reportError('reception check', error)
      // A failed check tells nothing about the reception, so polling starts and tries again.
      check.start()
    }
    // After a failure this is the last known state, or an empty object before the first answer.
    return startReceive.value ?? {}
  }

  const goVoiceControl = () => openPage(pageUrl('/qvapp-aicard/receive/index', { cusId: detail.aiVoiceId }))

  async function goVoiceDetail() {
    // Checks again first, so the recording is opened with the ids of the current reception.
    const found = await maskedLookup(checkStartReceive)
    if (!found) return
    const { receptionTime, visitId, virtuallyVisitId: virtualId } = found
    if (receptionTime === '0') return showToast('录音正在上传中')
    await openPage(buildVoiceDetailRoute({ sourceType: 4, visitId, virtualId, vorId: detail.vorId }))
  }

  // Stands for no earlier tap: the distance to it is infinite, so a first tap never passes for a
  // second.
  let lastTap = -Infinity
  const singleTap = useTimeoutFn(
    (kind: string) => {
      lastTap = -Infinity
      // A single tap of another kind does nothing; such a control reacts to a double tap.
      if (kind === 'control') void goVoiceControl()
    },
    doubleTap,
    { immediate: false },
  )
  function handleRecordingDragTap(kind = 'control') {
    const time = Date.now()
    // Taps at 1000 and 1250 are 250 ms apart, so the waiting single tap is cancelled and the
    // recording opens. At 1000 and 1400 they count as two single taps.
    if (time - lastTap <= doubleTap) {
      singleTap.stop()
      // Without this, a third quick tap would open the recording again.
      lastTap = -Infinity
      void goVoiceDetail()
    } else {
      lastTap = time
      singleTap.start(kind)
    }
  }

  // Undefined means that no check has answered yet, an empty object that no reception is running.
  const getRunningReception = () =>
    startReceive.value && (startReceive.value.hasReception ? startReceive.value : {})

  detail.loaded.on(checkStartReceive)
  detail.shown.on(checkStartReceive)

  return {
    startReceive,
    isLive,
    currentLiveTime,
    handleRecordingDragTap,
    commands: { goVoiceControl, getRunningReception },
  }
}
