/*
 * Keeps one selection of hits and the position in it, either handed in through `handle` or found
 * by a text search. Both ways replace the selection, start at the first hit and reveal it; paging
 * afterwards moves only the position. The current entry follows from the two and is undefined when
 * there is none.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import type { TranscriptSentence } from '@/api/audioApi'
import { findMatches } from '@/utils/transcriptSearch'
import { reportClick } from '../reportClick'
import type { HitEntry, HitSelection } from './api'

/** Searches a transcript and steps through hits. `reveal` brings the current entry into view. */
export function useHitPager(
  sentences: () => readonly TranscriptSentence[],
  reveal: (entry: HitEntry, isPaging: boolean) => void,
) {
  const hit = shallowRef<HitSelection>({})
  /** Counted from 1; 0 after a search that found nothing. */
  const page = ref(0)
  const entries = computed(() => hit.value.hitItemList ?? [])
  const cur = computed<HitEntry | undefined>(() => entries.value[page.value - 1])
  const isActive = computed(() => hit.value.type === 'search' || entries.value.length > 0)

  function handle(selection?: HitSelection) {
    const first = selection?.hitItemList?.[0]
    // An empty selection leaves the current one in place, unless it comes from a search, which
    // must be able to show that nothing was found.
    if (!selection || (!first && selection.type !== 'search')) return
    hit.value = selection
    page.value = first ? 1 : 0
    if (first) reveal(first, false)
  }

  function closeSearch() {
    hit.value = {}
    page.value = 0
  }

  function searchKey({ keyword: typed }: { keyword: string }) {
    const keyword = typed.trim()
    if (!keyword) return closeSearch()
    const texts = sentences()
    // There is one entry per occurrence, so a sentence with two hits fills two pages. Each entry
    // is a copy, so feedback set on it doesn't reach the transcript.
    const hitItemList = findMatches(texts, { keyword }).map(({ textIndex }) => ({
      ...texts[textIndex],
      matches: [keyword],
      search: true,
    }))
    handle({ type: 'search', id: 'sd', key: '搜索', modelId: 'rdf', val: keyword, hitItemList })
    reportClick('录音详情:文本搜索')
  }

  function goPage(number: number) {
    if (number < 1 || number > entries.value.length) return
    page.value = number
    reveal(cur.value!, true)
  }

  function afterHit(_: unknown, feedback: number) {
    if (cur.value) cur.value.feedback = feedback
  }

  return reactive({ hit, page, entries, cur, isActive, handle, closeSearch, searchKey, goPage, afterHit })
}
export type HitPagerState = ReturnType<typeof useHitPager>
