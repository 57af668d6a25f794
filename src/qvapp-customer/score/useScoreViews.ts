import { computed, reactive, ref, shallowReactive, shallowRef, watch } from 'vue'
import { visitScoreApi, type VisitQuery } from '@/api/visitScoreApi'
import { useLoad } from '@/composables/useLoad'
import { deepClone } from '@/utils/deepClone'
import type { ScoreOpenRequest } from './scoreRules'

type ScoreRecord = Record<string, any>
interface View {
  request: ScoreOpenRequest
  /** The figures, once they are known; going back shows them without a new request. */
  record?: ScoreRecord
}

/** The stack of views of the score popup. With `isCardOnly` a view shows the card's figures and requests none. */
export function useScoreViews(visitData: () => VisitQuery | undefined, isCardOnly = () => false) {
  const visible = ref(false)
  const historyStack = shallowReactive<View[]>([])
  const current = shallowRef<View>()
  let overview: ScoreOpenRequest | undefined

  const record = useLoad(
    async ({ targetType, obj }: ScoreOpenRequest): Promise<ScoreRecord> => {
      const view = current.value!
      const { data } = await (targetType === '0'
        ? visitScoreApi.visitScoreCardFlowList({ ...visitData() })
        : visitScoreApi.visitScoreCardDetailInfo({ ...visitData(), type: obj?.scoringType }))
      return (view.record = data ?? {})
    },
    { isEmpty: () => false },
  )
  const state = computed(() => {
    const loaded = { data: record.data, status: record.status, error: record.error, retry: record.retry }
    return given.value ? { ...loaded, data: given.value, status: 'ready' as const } : loaded
  })
  const given = shallowRef<ScoreRecord>()

  function show(view: View) {
    current.value = view
    given.value = view.record
    if (!view.record) void record.load(view.request)
  }

  function open(asked?: ScoreOpenRequest) {
    if (!asked) return back()
    const request = deepClone(asked)
    if (current.value) historyStack.push(current.value)
    if (request.targetType === '-1') show({ request, record: (overview = reactive(request)) })
    else if (request.targetType !== '0' && (request.useRealtimeData || isCardOnly()))
      show({ request, record: request.scoreData ?? request.obj ?? {} })
    else show({ request })
    visible.value = true
  }

  function back() {
    const previous = historyStack.pop()
    if (previous) return show(previous)
    close()
    if (overview) show({ request: overview, record: overview })
  }

  function close() {
    visible.value = false
    current.value = undefined
    historyStack.length = 0
  }

  // The kept overview belongs to one visit and must not come back under another.
  watch([() => visitData()?.customerId, () => visitData()?.visitId, () => visitData()?.visitTimes], () => {
    if (visible.value) return
    overview = undefined
    close()
  })

  /** Reloads the history after a calibration, and the score of the overview that lies below it. */
  async function reqData() {
    if (!current.value) return
    given.value = undefined
    if (!(await record.load(current.value.request)) || !overview) return
    overview.serviceScore = record.data?.serviceScore ?? record.data?.aiServiceScore
  }

  return { visible, request: computed(() => current.value?.request), state, open, close, reqData }
}
