import { computed, reactive, ref, shallowRef } from 'vue'

/** The cards chosen in batch mode. "Select all" takes the whole filter result, or the loaded cards until its ids are known. */
export function useBatchSelection(loadedIds: () => string[]) {
  const isAllAction = ref(false)
  const allIds = shallowRef<string[]>([])
  const picked = shallowRef<ReadonlySet<string>>(new Set())
  const takesAll = ref(false)

  const everything = computed(() => new Set(allIds.value.length ? allIds.value : loadedIds()))
  const ids = computed(() => (takesAll.value ? everything.value : picked.value))
  const isAllSelect = computed(
    () => takesAll.value || (ids.value.size > 0 && ids.value.size === allIds.value.length),
  )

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
    clear,
    selectedCard(id: string) {
      const chosen = new Set(ids.value)
      if (!chosen.delete(id)) chosen.add(id)
      choose(chosen)
    },
    selectAll: () => choose(new Set(), !isAllSelect.value),
    setMode(isOn: boolean) {
      isAllAction.value = isOn
      clear()
    },
  })
}
