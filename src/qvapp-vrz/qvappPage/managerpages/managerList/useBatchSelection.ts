import { computed, reactive, ref, shallowRef } from 'vue'

/**
 * The cards chosen in batch mode. "Select all" takes the whole filter result, or the loaded cards where its ids are not
 * known. `total` is the size of the result.
 */
export function useBatchSelection(loadedIds: () => string[], total: () => number) {
  const isAllAction = ref(false)
  const allIds = shallowRef<string[]>([])
  const picked = shallowRef<ReadonlySet<string>>(new Set())
  const takesAll = ref(false)

  const everything = computed(() => new Set(allIds.value.length ? allIds.value : loadedIds()))
  const ids = computed(() => (takesAll.value ? everything.value : picked.value))
  const isAllSelect = computed(
    () => ids.value.size > 0 && ids.value.size >= Math.max(total(), everything.value.size),
  )
  /** "Select all" has taken only a part of the result. */
  const isPartial = computed(() => takesAll.value && ids.value.size > 0 && !isAllSelect.value)

  function choose(chosen: ReadonlySet<string>, all = false) {
    picked.value = chosen
    takesAll.value = all
  }
  const clear = () => choose(new Set())

  return reactive({
    isAllAction,
    allIds,
    ids,
    isAllSelect,
    isPartial,
    clear,
    selectedCard(id: string) {
      const chosen = new Set(ids.value)
      if (!chosen.delete(id)) chosen.add(id)
      choose(chosen)
    },
    selectAll: () => choose(new Set(), !isAllSelect.value && !isPartial.value),
    setMode(isOn: boolean) {
      isAllAction.value = isOn
      clear()
    },
  })
}
