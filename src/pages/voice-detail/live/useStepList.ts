/*
 * Loads the steps, the audio pieces and the visit of one reception and repeats the first two every
 * minute. The group at `options.templateIndex` becomes `shown`, is split by hour into `groups` and
 * reaches the list through `steps` together with its load state. The ids in `options` start empty
 * and are read at each request, so they have to be filled before `open`. Feedback takes its
 * subject from the loaded visit and reloads the steps.
 */
import { computed, reactive, ref } from 'vue'
import { getVisitFragments, type RealTimeRecordGroup, type VisitAudioFragment } from '@/api/realTimeApi'
import { getVirtualVisitDetail, type VirtualVisitDetail } from '@/api/virtualVisit'
import { useLiveReception } from '@/composables/useLiveReception'
import type { LoadState } from '@/composables/useLoad'
import { usePoll } from '@/composables/usePoll'
import { reportError } from '@/platform/log'
import { isRefusal } from '@/qv-base/http/failure'
import { groupByHour, type HourGroup } from './hourGroups'
import { useRealTimeFeedback } from './useRealTimeFeedback'

const quiet = { isShowToast: 'none' } as const
const refreshPeriod = 60_000

/** All steps of one reception by the hour, and what people think of its reminders. */
export function useStepList() {
  const options = reactive({ id: '', virtualId: '', sourceType: '4', templateIndex: 0 })
  const visit = ref<VirtualVisitDetail>({})
  const audioList = ref<VisitAudioFragment[]>([])
  const isRefused = ref(false)
  const live = useLiveReception({ visitId: () => options.id, reminders: false })

  /** An answer without the wanted template changes nothing. */
  const shown = computed<RealTimeRecordGroup | undefined>(
    before => live.realTimeRecordListArr[options.templateIndex] ?? before,
  )
  const groups = computed(() => groupByHour(shown.value?.infos ?? []))

  async function loadPieces(httpOptions?: typeof quiet) {
    try {
      const { data } = await getVisitFragments(options.id, httpOptions)
      // An answer without pieces takes nothing back.
      if (data?.length) audioList.value = data
      // An answer, even one without pieces, lifts an earlier refusal; after a failure isRefusal
      // decides.
      isRefused.value = false
    } catch (error) {
      reportError('pieces of the reception', error)
      isRefused.value = isRefusal(error)
    }
  }
  // An error goes to the caller, where the allSettled in `open` absorbs it, and `visit` stays as
  // it was.
  async function loadVisit() {
    if (!options.virtualId) return
    visit.value = (await getVirtualVisitDetail(options.virtualId)).data ?? {}
  }
  const loadSteps = live.fetchAudioRealTimeFragmentSummary
  const refresh = usePoll(() => Promise.allSettled([loadSteps(quiet), loadPieces(quiet)]), refreshPeriod)
  async function open() {
    // None of the three can keep the poll from starting by failing, as allSettled does not reject.
    await Promise.allSettled([loadSteps(), loadPieces(), loadVisit()])
    refresh.start()
  }

  // Ready without groups becomes 'empty', while loading and failure pass through unchanged. The
  // refusal comes from the request for the pieces, not from that for the steps.
  const steps = computed<LoadState<HourGroup[]>>(() => ({
    data: groups.value,
    status: live.recordState === 'ready' && !groups.value.length ? 'empty' : live.recordState,
    error: '实时记录加载失败',
    isRefused: isRefused.value,
    retry: () => loadSteps(),
  }))

  const feedback = useRealTimeFeedback({
    // Until the visit is loaded its object is empty, so the customer and order fields are
    // undefined rather than an error.
    subject: () => {
      const { customer, visit: order } = visit.value
      return {
        virtuallyVisitId: options.virtualId,
        visitId: options.id,
        customerName: customer?.name,
        customerPhone: customer?.phone,
        visitTime: order?.visitTime,
        dealStatus: customer?.hasDeal,
        consultantName: order?.majorSaleUser?.name,
        summaryForcing: '',
      }
    },
    reload: () => loadSteps(),
  })

  return {
    options,
    audioList,
    groups,
    templateId: computed(() => shown.value?.templateId),
    steps,
    loadSteps,
    loadPieces,
    open,
    feedback,
  }
}
