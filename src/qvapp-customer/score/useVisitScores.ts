/*
 * Loads the scored visits of a customer and the score card of one of them. A change of customerId
 * runs start, which clears the old data, asks whether scoring is configured and, if so, goes on
 * through reflash to select. select settles which record applies, loads its card and hands both to
 * setVisitData; later choices and the sellingPointReach event enter there directly.
 */
import { ref, watch } from 'vue'
import { visitScoreApi, type ScoredVisit, type ServiceScoreCard } from '@/api/visitScoreApi'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { findVisit, isSameVisit, overallOf } from './scoreRules'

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
  /** Undefined: all visits together. */
  const chosen = ref<ScoredVisit>()
  /** The record whose score is shown. */
  const selected = ref<ScoredVisit>()
  const visits = useLoad(async () =>
    listOf((await requests.visitScoreSellingPointReachRecord({ customerId: customerId() })).data),
  )
  const score = useLoad(() => requests.visitScoreCardInfo({ ...selected.value }))

  async function select(visit = chosen.value) {
    const list = visits.data ?? []
    const before = selected.value
    chosen.value = findVisit(list, visit)
    // When findVisit yields nothing, the record of overallOf is shown, while chosen itself becomes
    // undefined.
    const record = (selected.value = chosen.value ?? overallOf(list))
    if (!record) return
    const isSame = before && isSameVisit(record, before)
    if (await (isSame ? score.refresh() : score.load())) setVisitData(record, score.data)
  }

  async function reflash() {
    if (!isShow.value) return
    await visits.refresh()
    await select()
  }

  async function start(id?: string) {
    const isLatest = begin()
    isShow.value = false
    // With selected cleared, the next select finds no earlier record and uses score.load instead
    // of score.refresh.
    selected.value = visits.data = undefined
    if (!id) return
    try {
      const { data } = await requests.visitScoreFindConfig({ customerId: id })
      // An answer for a customer who has since been replaced is dropped here.
      if (!isLatest()) return
      // reflash returns at once while isShow is false, so the flag is set first.
      isShow.value = Boolean(data?.length)
      await reflash()
    } catch (error) {
      reportError('score configuration', error)
    }
  }
  watch(customerId, start, { immediate: true })
  useEvent('sellingPointReach', () => void select())

  return { isShow, visits, chosen, selected, score, select, reflash }
}
