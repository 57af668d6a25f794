/*
 * Loads a card's visit counts and joins them to a fixed list of groups. Which groups appear, and
 * in what order, follows `visitGroupLabels` and not the answer. The caller starts it with
 * `counts.load(cardId)`.
 */
import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { visitGroupLabels } from '@/utils/visitLabels'
import { getCardVisitCounts, type CardId } from './cardApi'

export const visitGroups = Object.keys(visitGroupLabels)

/** The six visitor groups with their counts: 0 until the first response, "--" when it failed. */
export function useVisitCounts() {
  const counts = useLoad((cardId: CardId) => getCardVisitCounts(cardId))
  // A missing row or a total that is no number gives NaN, which `|| 0` turns into 0.
  const groups = computed(() => {
    const rows = Array.isArray(counts.data) ? counts.data : []
    return visitGroups.map(value => ({
      value,
      label: visitGroupLabels[value],
      count:
        counts.status === 'failed' ? '--' : Number(rows.find(row => row?.groupType === value)?.total) || 0,
    }))
  })
  return { counts, groups }
}
