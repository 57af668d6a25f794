import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import type { TranscriptText } from '@/api/audioApi'
import type { SentenceChoice } from './commands'
import { tapInRange, type Range } from '@/utils/transcriptSearch'

/** Marks one run of sentences and hands it on. `mode` is "select" meanwhile. */
export function useSentenceChoice(
  mode: Ref<'normal' | 'select'>,
  texts: () => TranscriptText[],
  confirmed: (choice: SentenceChoice) => void,
) {
  const range = ref<Range>()
  const modeOptions = shallowRef<Record<string, any>>({})
  const isAllSelected = computed(() => range.value?.start === 0 && range.value.end === texts().length - 1)

  function select(options: Record<string, any> = {}) {
    modeOptions.value = options
    mode.value = 'select'
  }
  function onSelectAll() {
    range.value = texts().length ? { start: 0, end: texts().length - 1 } : undefined
  }
  function onSelectConfirm() {
    if (!range.value) return
    const { start, end } = range.value
    confirmed({
      range: { start, end },
      texts: texts().slice(start, end + 1),
      isAllSelected: isAllSelected.value,
      modeOptions: modeOptions.value,
    })
    mode.value = 'normal'
  }
  watch(mode, now => {
    if (now === 'select') return
    range.value = undefined
    modeOptions.value = {}
  })

  return {
    isAllSelected,
    count: computed(() => (range.value ? range.value.end - range.value.start + 1 : 0)),
    isInRange: (index: number) => !!range.value && index >= range.value.start && index <= range.value.end,
    select,
    onRangeSelection: (index: number) => void (range.value = tapInRange(range.value, index)),
    onSelectAll,
    clear: () => void (range.value = undefined),
    onSelectConfirm,
  }
}
