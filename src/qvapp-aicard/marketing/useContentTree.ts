import { computed, nextTick, reactive, ref, watch } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import type { Ref } from 'vue'
import type { RhetoricContext } from './api/rhetoric'
import { ancestorsOf, hiddenIds } from './contentTree'

const firstScreen = 20
const batch = 15

/** Renders the first screen of a set at once and the rest in batches; keeps the folded branches. */
export function useContentTree(nodes: Readonly<Ref<RhetoricContext[]>>) {
  const drawnCount = ref(firstScreen)
  const folded = reactive(new Set<string>())
  const disabledIds = computed(() => hiddenIds(nodes.value, folded))
  const parentIds = computed(() => new Set(nodes.value.map(node => node.rhetoricParentId)))
  const contexts = computed(() => nodes.value.slice(0, drawnCount.value))

  const reveal = useIntervalFn(
    () => {
      drawnCount.value += batch
      if (drawnCount.value >= nodes.value.length) reveal.pause()
    },
    60,
    { immediate: false },
  )
  watch(nodes, ({ length }) => length > drawnCount.value && reveal.resume())

  function handleOpenDetail(id: string) {
    if (!folded.delete(id)) folded.add(id)
  }

  /** Renders and unfolds a node. Resolves when it is in the document. */
  function expose(index: number) {
    drawnCount.value = Math.max(drawnCount.value, index + firstScreen)
    for (const id of ancestorsOf(nodes.value, index)) folded.delete(id)
    return nextTick()
  }
  return { contexts, folded, disabledIds, parentIds, handleOpenDetail, expose }
}
