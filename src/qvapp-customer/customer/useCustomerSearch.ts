import { watchDebounced } from '@vueuse/core'
import { computed, nextTick, ref, shallowRef, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'
import { useCustomerList } from './useCustomerList'

/** Looks through all customers while there is a keyword; the group underneath keeps its rows and its place. */
export function useCustomerSearch(
  ready: () => Promise<unknown>,
  list: Ref<{ measures(): any } | null>,
  initialText = '',
) {
  const { scroller } = usePage()
  const text = ref(initialText)
  const keyword = computed(() => text.value.trim())
  const isSearching = computed(() => keyword.value !== '')
  const search = useCustomerList(() => ({ key: keyword.value, type: 'ALL' }), { ready })

  let place = 0
  const measures = shallowRef()
  watch(isSearching, async now => {
    if (now) {
      place = scroller.value?.scrollTop ?? 0
      measures.value = list.value?.measures()
    }
    await nextTick()
    if (scroller.value) scroller.value.scrollTop = now ? 0 : place
  })
  const run = () => {
    if (isSearching.value) void search.record.reset()
  }
  // The old hits stay until somebody has finished typing.
  watchDebounced(keyword, run, { debounce: 250 })
  return { text, keyword, isSearching, measures, search }
}
