import { computed, ref, watch } from 'vue'
import { useLoad, type Loader } from '@/composables/useLoad'
import { reportError } from '@/platform/log'
import { usePage } from '@/platform/pages'
import {
  getAiClasses,
  getGraphCounts,
  getGraphData,
  type PortraitGraph,
  type PortraitGraphData,
  type PortraitGraphQuery,
} from './api'
import { normalizeGraphData, withFieldNames } from './portraitRules'

export interface PortraitCard {
  graph: PortraitGraph
  graphData?: PortraitGraphData
  /** Its data is still to be requested; that of an earlier list is on show until then. */
  isDue?: boolean
  isLoading?: boolean
  hasFailed?: boolean
  znLoading?: boolean
}

/**
 * The portrait's cards. The first `showNum` load one after another; a later one loads when it is chosen.
 * Responses are written into their own card, so those of a replaced list change nothing on screen.
 */
export function useGraphCards(
  query: () => PortraitGraphQuery,
  loadGraphs: () => Promise<{ limit?: number; graphs: PortraitGraph[] }>,
) {
  const { shown: pageShow } = usePage()
  const currentIndex = ref(0)
  const list: Loader<{ showNum: number; cards: PortraitCard[] }> = useLoad(
    async () => {
      const { limit, graphs } = await loadGraphs()
      const shown = new Map(list.data?.cards.map(({ graph, graphData }) => [graph.fieldCode, graphData]))
      return {
        showNum: limit || 15,
        cards: graphs.map(graph => ({ graph, graphData: shown.get(graph.fieldCode), isDue: true })),
      }
    },
    { isEmpty: ({ cards }) => !cards.length },
  )
  const counts = useLoad(() => getGraphCounts(query()))

  const graphListAll = computed(() => list.data?.cards ?? [])
  const graphList = computed(() => graphListAll.value.slice(0, list.data?.showNum))
  const isSingle = computed(() => currentIndex.value >= graphList.value.length)
  const shownCards = computed(() =>
    isSingle.value ? graphListAll.value.slice(currentIndex.value, currentIndex.value + 1) : graphList.value,
  )

  async function fetchGraph(card: PortraitCard) {
    if (card.isLoading) return
    Object.assign(card, { isLoading: true, hasFailed: false })
    const { unknownSwitch, groupId, tempCondition, ...timeAndScope } = query()
    const { error, data } = await getGraphData({
      unknownSwitch,
      groupId,
      tempCondition: withFieldNames(tempCondition),
      ...card.graph,
      ...timeAndScope,
    })
    if (!error) card.graphData = { ...card.graph, ...normalizeGraphData(data ?? {}), id: card.graph.id }
    Object.assign(card, { isLoading: false, isDue: !card.graphData, hasFailed: Boolean(error) })
  }

  // The card on show comes first. The chain waits at a failed card until it is retried, and while the page is hidden.
  const nextCard = computed(() => [...shownCards.value, ...graphList.value].find(card => card.isDue))
  /** Its data is still to come, and so may be that of the cards above. */
  const isWaiting = ({ graphData, isLoading, hasFailed }: PortraitCard) =>
    !graphData && !hasFailed && (isLoading || !nextCard.value?.hasFailed)
  watch([nextCard, pageShow], ([card, isShown]) => card && isShown && !card.hasFailed && fetchGraph(card))

  function refresh() {
    currentIndex.value = 0
    void counts.load()
    return list.load()
  }

  /** Returns false for an index that has no card. */
  function choose(index: number): boolean {
    if (!graphListAll.value[index]) return false
    currentIndex.value = index
    return true
  }

  async function znClcik(card: PortraitCard) {
    const { graph, graphData } = card
    if (!graphData || card.znLoading) return
    card.znLoading = true
    try {
      const { fieldCode, fieldName } = graph
      const { data } = await getAiClasses({
        fieldCode,
        fieldName,
        total: graphData.count || 0,
        values: graphData.contentBodyList,
      })
      graphData.isZn = true
      graphData.chartData = (data?.classes ?? []).map(one => ({ ...one, value: one.count }))
    } catch (error) {
      reportError('AI classes', error)
    }
    card.znLoading = false
  }

  const countOf = ({ graph, graphData }: PortraitCard) =>
    graphData?.count ??
    (Array.isArray(counts.data)
      ? counts.data.find(one => one?.fieldCode === graph.fieldCode)?.count
      : undefined)

  return {
    list,
    graphListAll,
    graphList,
    shownCards,
    currentIndex,
    isSingle,
    isWaiting,
    countOf,
    refresh,
    choose,
    fetchGraph,
    znClcik,
  }
}
