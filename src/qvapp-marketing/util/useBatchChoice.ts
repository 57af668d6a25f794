import { computed, reactive, ref } from 'vue'
import type { Id } from '@/qvapp-vrz/util/api/records'

/** Batch mode of a list. The choice may hold ids that a later filter no longer shows. */
export function useBatchChoice(loadedIds: () => Id[]) {
  const isAllAction = ref(false)
  const selectIds = ref<Id[]>([])
  const has = (id: Id) => selectIds.value.includes(id)
  const isAllSelect = computed(() => loadedIds().length > 0 && loadedIds().every(has))

  function toggle(id: Id) {
    selectIds.value = has(id) ? selectIds.value.filter(other => other !== id) : [...selectIds.value, id]
  }

  function changeAction({ type }: { type: 'all' | 'cancel' }) {
    selectIds.value = type === 'all' && !isAllSelect.value ? loadedIds() : []
    if (type === 'cancel') isAllAction.value = false
  }

  return reactive({ isAllAction, selectIds, isAllSelect, has, toggle, changeAction })
}
