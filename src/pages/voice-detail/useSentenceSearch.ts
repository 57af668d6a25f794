import { computed, nextTick, ref, shallowRef } from 'vue'
import type { TranscriptText } from '@/api/audioApi'
import type { TranscriptSearch } from './commands'
import { findMatches, isSearch, keywordsOf, type Match } from '@/utils/transcriptSearch'

/** The search over a transcript: its hits, and which of them the reader is at. */
export function useSentenceSearch(
  texts: () => TranscriptText[],
  isChat: () => boolean,
  show: (index: number) => void,
  /** Where a sentence stands among those shown, by its place among all; -1 when it is not shown. */
  indexOf: (place: number) => number,
) {
  const searchOptions = shallowRef<TranscriptSearch>({})
  const matchPositions = shallowRef<Match[]>([])
  const isSearchActive = ref(false)
  /** Counted from 1. */
  const currentKeywordIndex = ref(1)
  const totalKeywordNum = computed(() => matchPositions.value.length)
  const keywords = computed(() => (isSearchActive.value ? keywordsOf(searchOptions.value) : []))
  const hitSentences = computed(() => new Set(matchPositions.value.map(({ textIndex }) => textIndex)))

  function find() {
    const textIndexList = searchOptions.value.textIndexList?.map(indexOf)
    matchPositions.value = findMatches(texts(), { ...searchOptions.value, textIndexList }, isChat())
    currentKeywordIndex.value = Math.max(1, Math.min(currentKeywordIndex.value, totalKeywordNum.value))
  }
  function search(request: TranscriptSearch) {
    searchOptions.value = request
    isSearchActive.value = isSearch(request)
    currentKeywordIndex.value = 1
    find()
    const first = matchPositions.value.findIndex(
      ({ textIndex }) => texts()[textIndex].beginTime >= (request.startTime ?? 0),
    )
    if (totalKeywordNum.value) void nextTick(() => scrollToKeywordPosition(Math.max(0, first)))
  }
  /** Goes round at both ends. */
  function scrollToKeywordPosition(position: number) {
    const count = totalKeywordNum.value
    if (!count) return
    const at = (position + count) % count
    currentKeywordIndex.value = at + 1
    show(matchPositions.value[at].textIndex)
  }

  return {
    searchOptions,
    isSearchActive,
    currentKeywordIndex,
    totalKeywordNum,
    keywords,
    hitSentences,
    currentHit: computed(() => matchPositions.value[currentKeywordIndex.value - 1]?.textIndex ?? -1),
    find,
    search,
    scrollToKeywordPosition,
  }
}
