import { computed, nextTick, onScopeDispose, reactive, ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import type { Ref } from 'vue'
import type { RhetoricContext } from './api/rhetoric'
import { ancestorsOf, countToFill, hiddenIds } from './contentTree'

const batch = 15

/** Renders the first screen of a set at once and the rest in batches; keeps the folded branches. */
export function useContentTree(nodes: Readonly<Ref<RhetoricContext[]>>) {
  const drawnCount = ref(0)
  let isGone = false
  const folded = reactive(new Set<string>())
  const disabledIds = computed(() => hiddenIds(nodes.value, folded))
  const parentIds = computed(() => new Set(nodes.value.map(node => node.rhetoricParentId)))
  const contexts = computed(() => nodes.value.slice(0, drawnCount.value))

  const nextBatch = useTimeoutFn(() => drawUpTo(drawnCount.value + batch), 60, { immediate: false })
  function drawUpTo(count: number) {
    drawnCount.value = Math.max(drawnCount.value, count)
    // The pause starts with the next frame, so a batch never delays the paint of the one before.
    if (drawnCount.value < nodes.value.length) requestAnimationFrame(() => isGone || nextBatch.start())
  }
  const drawScreenFrom = (index: number) =>
    drawUpTo(index + countToFill(nodes.value.slice(index), innerHeight))
  watch(nodes, () => drawScreenFrom(0))
  onScopeDispose(() => (isGone = true))

  function handleOpenDetail(id: string) {
    if (!folded.delete(id)) folded.add(id)
  }

  /** Renders and unfolds a node. Resolves when it is in the document. */
  function expose(index: number) {
    drawScreenFrom(index)
    for (const id of ancestorsOf(nodes.value, index)) folded.delete(id)
    return nextTick()
  }
  return { contexts, folded, disabledIds, parentIds, handleOpenDetail, expose }
}
