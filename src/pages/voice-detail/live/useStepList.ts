import { computed, reactive, ref, toRefs } from 'vue'
import { getVisitFragments, type RealTimeRecordGroup, type VisitAudioFragment } from '@/api/realTimeApi'
import { getVirtualVisitDetail, type VirtualVisitDetail } from '@/api/virtualVisit'
import { newestFirst } from '@/composables/realTimeSteps'
import { useLiveReception } from '@/composables/useLiveReception'
import { usePoll } from '@/composables/usePoll'
import { groupByHour } from './hourGroups'
import { useRealTimeFeedback } from './useRealTimeFeedback'

const quiet = { isShowToast: 'none' } as const
const refreshPeriod = 60_000

/** All steps of one reception by the hour, and what people think of its reminders. */
export function useStepList() {
  const options = reactive({ id: '', virtualId: '', sourceType: '4', templateIndex: 0 })
  const visit = ref<VirtualVisitDetail>({})
  const audioList = ref<VisitAudioFragment[]>([])
  const live = useLiveReception({ visitId: () => options.id, reminders: false })

  /** An answer without the wanted template changes nothing. */
  const shown = computed<RealTimeRecordGroup | undefined>(
    before => live.realTimeRecordListArr[options.templateIndex] ?? before,
  )
  const groups = computed(() => groupByHour(newestFirst(shown.value?.infos ?? [])))

  async function loadPieces() {
    try {
      audioList.value = (await getVisitFragments(options.id, quiet)).data ?? []
    } catch (error) {
      console.warn('pieces of the reception', error)
    }
  }
  async function loadVisit() {
    if (!options.virtualId) return
    visit.value = (await getVirtualVisitDetail(options.virtualId, quiet)).data ?? {}
  }
  const loadSteps = live.fetchAudioRealTimeFragmentSummary
  const refresh = usePoll(() => Promise.allSettled([loadSteps(), loadPieces()]), refreshPeriod)
  async function open() {
    await Promise.allSettled([loadSteps(), loadPieces(), loadVisit()])
    refresh.start()
  }

  const feedback = useRealTimeFeedback({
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
    reload: loadSteps,
  })

  return {
    options,
    audioList,
    groups,
    templateId: computed(() => shown.value?.templateId),
    recordState: toRefs(live).recordState,
    loadSteps,
    loadPieces,
    open,
    feedback,
  }
}
