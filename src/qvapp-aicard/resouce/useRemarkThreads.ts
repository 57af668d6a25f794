import { computed, nextTick, ref, shallowReactive, shallowRef, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { useLatest } from '@/composables/useLatest'
import { getCommentaryThreads, type CommentaryThread } from './commentApi'

interface Card {
  getList(): Promise<void>
  getCardListLoadStatus(): boolean
}

/** What is said of a recording, and the thread that somebody came for. */
export function useRemarkThreads(audioId: () => string) {
  const commentaryList = shallowRef<CommentaryThread[]>([])
  const commentaryNum = ref(0)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const { begin, invalidate } = useLatest()

  watch(audioId, () => {
    invalidate()
    commentaryList.value = []
    commentaryNum.value = 0
    state.value = 'loading'
  })

  /** Answers whether they came; a failure keeps those that are there. */
  async function load(audioType?: string) {
    if (!audioId()) return false
    const isLatest = begin()
    if (!commentaryList.value.length) state.value = 'loading'
    try {
      const { data } = await getCommentaryThreads(audioId(), audioType || '1')
      if (!isLatest()) return false
      commentaryList.value = data?.commentaryList ?? []
      commentaryNum.value = data?.commentaryNum ?? 0
      state.value = 'ready'
      return true
    } catch (error) {
      console.warn('comments', error)
      if (isLatest()) state.value = 'failed'
      return false
    }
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
    /** The comments of one thread again. */
    reload: (commentaryId: string) => cards.get(commentaryId)?.getList(),
    /** The thread that is marked, for two seconds. */
    active,
    highlight: (commentaryId = '') => (wanted.value = commentaryId),
  }
}
