import { ref } from 'vue'
import type { RankingConfig, TabChoice } from '@/services/vureDirStorage'
import { analyticsEvents } from '@/utils/qt-analytics'
import { useBoard, type CardProps } from './card'
import type { SortChoice } from './selectOptions'

/** The tab and sort order of a ranking card. A change is stored and reloads only the list. */
export function useRankingCard(
  props: CardProps,
  start: RankingConfig,
  store: (config: RankingConfig) => void,
) {
  const board = useBoard()
  const config = ref(start)

  function change(changes: Partial<RankingConfig>) {
    config.value = { ...config.value, ...changes }
    store(config.value)
    board.cardClick(props.index, { reuse: true })
  }

  function onSelectConfirm({ rule, sort, name }: SortChoice) {
    change({ field: rule, sort, sortName: name })
    analyticsEvents.VureDir.switchSortPopConfig(props.itemData.name, name)
  }

  return { config, onSelectConfirm, changeTab: (typeTab: TabChoice) => change({ typeTab }) }
}
