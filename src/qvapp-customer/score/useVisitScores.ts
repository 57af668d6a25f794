import { ref, watch } from 'vue'
import { visitScoreApi, type ScoredVisit, type ServiceScoreCard } from '@/api/visitScoreApi'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { chooseVisit } from './scoreRules'

export type ScoreRequests = Pick<
  typeof visitScoreApi,
  'visitScoreFindConfig' | 'visitScoreSellingPointReachRecord' | 'visitScoreCardInfo' | 'riskVorList'
>

/** A customer's visits and the service score of the selected one. */
export function useVisitScores(
  customerId: () => string | undefined,
  setVisitData: (visit: ScoredVisit, card?: ServiceScoreCard) => void,
  requests: ScoreRequests = visitScoreApi,
) {
  const { begin } = useLatest()
  const isShow = ref(false)
  const selectType = ref(-1)
  const selected = ref<ScoredVisit>()
  const visits = useLoad(async () =>
    listOf((await requests.visitScoreSellingPointReachRecord({ customerId: customerId() })).data),
  )
  const score = useLoad(() => requests.visitScoreCardInfo({ ...selected.value }))

  async function select(ordinal = selectType.value) {
    const choice = chooseVisit(visits.data ?? [], ordinal)
    const isSameVisit =
      selected.value &&
      choice.visit?.visitId === selected.value.visitId &&
      choice.ordinal === selectType.value
    selectType.value = choice.ordinal
    selected.value = choice.visit
    if (!choice.visit) return
    if (await (isSameVisit ? score.refresh() : score.load())) setVisitData(choice.visit, score.data)
  }

  async function reflash() {
    if (!isShow.value) return
    await visits.refresh()
    await select()
  }

  async function start(id?: string) {
    const isLatest = begin()
    isShow.value = false
    selected.value = visits.data = undefined
    if (!id) return
    try {
      const { data } = await requests.visitScoreFindConfig({ customerId: id })
      if (!isLatest()) return
      isShow.value = Boolean(data?.length)
      await reflash()
    } catch (error) {
      reportError('score configuration', error)
    }
  }
  watch(customerId, start, { immediate: true })
  useEvent('sellingPointReach', () => void select())

  return { isShow, visits, selectType, selected, score, select, reflash }
}
