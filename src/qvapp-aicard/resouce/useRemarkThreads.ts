import { computed, nextTick, ref, shallowReactive, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { useLoad } from '@/composables/useLoad'
import { getCommentaryThreads, type CommentaryEntry } from './commentApi'

interface Card {
  list?: CommentaryEntry[]
  getList(): Promise<void>
  getCardListLoadStatus(): boolean
}

/** What is said of a recording, and the thread that somebody came for. */
export function useRemarkThreads(audioId: () => string) {
  const commentaryNum = ref(0)
  let loadedId = ''
  let audioType = '1'
  const state = useLoad(() => getCommentaryThreads(audioId(), audioType), {
    isEmpty: ({ commentaryList }) => !commentaryList?.length,
    onLoaded: loaded => (commentaryNum.value = loaded.commentaryNum ?? 0),
  })
  const commentaryList = computed(() => state.data?.commentaryList ?? [])

  /** Resolves to whether the threads arrived; a failure keeps those already shown. */
  async function load(type?: string) {
    if (!audioId()) return false
    audioType = type || '1'
    if (audioId() === loadedId) return state.refresh()
    loadedId = audioId()
    commentaryNum.value = 0
    return state.load()
  }

  const cards = shallowReactive(new Map<string, Card>())
  function attach(commentaryId: string, card: unknown) {
    if (card) cards.set(commentaryId, card as Card)
    else cards.delete(commentaryId)
  }

  // Cards grow as their comments come: only then does each have its place.
  const isSettled = computed(() =>
    commentaryList.value.every(({ commentaryId }) => cards.get(commentaryId)?.getCardListLoadStatus()),
  )
  const wanted = ref('')
  const active = ref('')
  const fade = useTimeoutFn(() => (active.value = ''), 2000, { immediate: false })
  watch([wanted, isSettled], async ([commentaryId, settled]) => {
    if (!commentaryId || !settled) return
    wanted.value = ''
    active.value = commentaryId
    await nextTick()
    fade.start()
  })

  return {
    commentaryList,
    commentaryNum,
    state,
    load,
    attach,
    /** The comments shown in a thread. Without an id the thread doesn't exist yet, so it has none. */
    commentsOf: (commentaryId: string) =>
      commentaryId ? cards.get(commentaryId)?.list : state.data && ([] as CommentaryEntry[]),
    /** The comments of one thread again. */
    reload: (commentaryId: string) => cards.get(commentaryId)?.getList(),
    /** The thread that is marked, for two seconds. */
    active,
    highlight: (commentaryId = '') => (wanted.value = commentaryId),
  }
}
