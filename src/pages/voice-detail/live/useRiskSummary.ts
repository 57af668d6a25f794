/*
 * Keeps the risk summary of the current visit up to date. A change of `about.visitId` empties
 * `riskInfo` and fetches; an answer with status 1 starts the 5 s poll, and another status stops
 * it. `refresh` asks for a new analysis through `recreate`, which fetches again a second later and
 * so lets the poll take over. Each fetch passes through `begin`, so that an overtaken answer is
 * dropped.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { getRiskSummary, reanalyzeRiskSummary, type RealTimeRiskInfo } from '@/api/realTimeApi'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useReread, withReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import { analyticsEvents } from '@/utils/qt-analytics'

const none: RealTimeRiskInfo = { status: 0, riskSummary: '', riskTimeRange: [], updateTime: '' }
const failed: RealTimeRiskInfo = { ...none, status: -1 }

interface About {
  visitId: string
  trackingInfo: { customerName?: string; customerPhone?: string; visitTime?: string }
}

/** The server's risk summary of one visit. */
export function useRiskSummary(about: About, tellVisible: (visible: boolean) => void) {
  /** The last answer; nothing until the first has come. */
  const riskInfo = shallowRef<RealTimeRiskInfo>()
  const isLoading = ref(false)
  const { begin } = useLatest()

  function setRiskInfo(info: RealTimeRiskInfo) {
    riskInfo.value = info
    tellVisible(info.status !== 0)
  }

  async function fetchRiskSummary(isSilent = false) {
    // Called before the check of the id, so clearing the visit also outdates a request still under
    // way.
    const isLatest = begin()
    if (!about.visitId) {
      riskInfo.value = undefined
      return tellVisible(true)
    }
    try {
      const { data } = await getRiskSummary(about.visitId, isSilent ? { isShowToast: 'none' } : {})
      // `none` fills in fields the answer leaves out; an answer without data counts as a failure.
      if (isLatest()) setRiskInfo(data ? { ...none, ...data } : failed)
    } catch (error) {
      if (!isLatest()) return
      reportError('risk summary', error)
      // What was known stays readable, and a card that had nothing to say stays away.
      const known = riskInfo.value
      if (known?.status === 0) return
      // A summary known at status 1 is kept with status -1, which also ends the polling.
      setRiskInfo(known?.riskSummary ? { ...known, status: -1 } : failed)
    }
  }

  const poll = usePoll(() => fetchRiskSummary(true), 5000)
  // The getter yields a boolean, so repeated answers with status 1 do not start the poll anew.
  watch(
    () => Boolean(about.visitId) && riskInfo.value?.status === 1,
    isAnalysing => (isAnalysing ? poll.start() : poll.stop()),
    { immediate: true },
  )
  watch(
    () => about.visitId,
    () => {
      // Emptied first, or a failed request for the new visit would fall back on the summary of the
      // old one.
      riskInfo.value = undefined
      void fetchRiskSummary()
    },
    { immediate: true },
  )

  useReread(() => fetchRiskSummary(true))

  const loadSoon = useTimeoutFn(() => fetchRiskSummary(true), 1000, { immediate: false })
  const calmSoon = useTimeoutFn(() => (isLoading.value = false), 1000, { immediate: false })

  async function recreate() {
    if (!about.visitId) return
    const { customerName, customerPhone, visitTime } = about.trackingInfo
    if (Object.keys(about.trackingInfo).length)
      analyticsEvents.AudioDetailPage.regenerateRiskSummary(customerName, customerPhone, visitTime)
    try {
      const { code } = await withReread(() => reanalyzeRiskSummary(about.visitId))
      if (!isOk(code)) return
      showToast('已提交重新分析')
      loadSoon.start()
    } catch (error) {
      reportError('risk analysis', error)
    }
  }
  async function refresh() {
    // The flag stays up until a second after `recreate` has ended, so quick repeated calls ask for
    // one analysis.
    if (isLoading.value) return
    isLoading.value = true
    await recreate()
    calmSoon.start()
  }

  // Before the first answer `info` is `none` while `isShown` is true, since undefined is not 0.
  return {
    info: computed(() => riskInfo.value ?? none),
    isShown: computed(() => riskInfo.value?.status !== 0),
    isLoading,
    refresh,
    recreate,
    fetchRiskSummary,
  }
}
