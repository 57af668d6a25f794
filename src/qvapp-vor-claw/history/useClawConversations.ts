/*
 * Loads a project's conversations page by page with a cursor and shows them in two groups by the
 * day of their last activity. The groups are computed from items, so a load, a rename or a delete
 * just replaces that array. Only the newest load may write its result. Failures of a load are kept
 * in error, while those of a rename or delete are thrown to the caller.
 */
import dayjs from 'dayjs'
import { computed, reactive, ref, shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { toTimestampMs } from '@/utils/date'
import { today } from '@/utils/today'
import {
  fetchConversations,
  patchConversationTitle,
  removeConversation,
  type ClawConversationItem,
} from '../composables/clawApi'
import { checkAnswer, currentProjectId } from '../composables/clawRequest'

export interface ConversationEntry {
  id: string
  text: string
  conversationKind?: string
}
export interface ClawConversationGroup {
  group: '今天' | '更早'
  items: ConversationEntry[]
}

/**
 * NaN would fail both comparisons with midnight and drop the conversation from both groups. As 0
 * it lands at the end of the older ones.
 */
const timeOf = (item: ClawConversationItem) => toTimestampMs(item.lastActivityAt) || 0

const entryOf = ({ conversationId, title, conversationKind }: ClawConversationItem): ConversationEntry => ({
  id: conversationId,
  text: title?.trim() || '未命名会话',
  ...(conversationKind && { conversationKind }),
})

export function groupConversations(items: ClawConversationItem[], now = today()): ClawConversationGroup[] {
  const midnight = dayjs(now).startOf('day').valueOf()
  // Sorting a copy leaves the caller's array in its own order. Activity at exactly midnight counts
  // as today.
  const sorted = [...items].sort((one, other) => timeOf(other) - timeOf(one))
  const groups: ClawConversationGroup[] = [
    { group: '今天', items: sorted.filter(item => timeOf(item) >= midnight).map(entryOf) },
    { group: '更早', items: sorted.filter(item => timeOf(item) < midnight).map(entryOf) },
  ]
  return groups.filter(group => group.items.length)
}

export function useClawConversations(options: { projectId?: MaybeRefOrGetter<string | undefined> } = {}) {
  const { begin } = useLatest()
  const items = shallowRef<ClawConversationItem[]>([])
  const allGroups = computed(() => groupConversations(items.value))
  const loading = ref(false)
  const loadingMore = ref(false)
  const error = ref('')
  const nextCursor = ref<string | null>(null)
  const hasMore = ref(true)
  let lastLoad = {}

  function resetConversations() {
    items.value = []
    nextCursor.value = null
    hasMore.value = true
  }

  /** A first page always goes out and overtakes a running load. A failure is kept in `error`. */
  async function loadConversations({ titleLike = '', append = false } = {}) {
    if (append && (loading.value || loadingMore.value || !hasMore.value)) return
    const projectId = toValue(options.projectId) || currentProjectId()
    // Without a project nothing is requested. The reset sets hasMore to true, so it is cleared
    // afterwards, or scrolling would go on asking for pages.
    if (!projectId) {
      resetConversations()
      return void (hasMore.value = false)
    }
    const isLatest = begin()
    lastLoad = { titleLike, append }
    // Both flags are set each time because a first page may overtake an append. The overtaken load
    // returns without clearing its flag, which would otherwise stay up.
    loading.value = !append
    loadingMore.value = append
    error.value = ''
    const answer = await fetchConversations({
      projectId,
      cursor: append ? nextCursor.value : null,
      titleLike: titleLike.trim(),
    })
    if (!isLatest()) return
    loading.value = loadingMore.value = false
    try {
      const data = checkAnswer(answer, '')
      // The check comes before any state is written, so a malformed answer leaves the rows and the
      // cursor as they were.
      if (!Array.isArray(data?.items)) throw new Error('conversation list response missing items')
      items.value = [...(append ? items.value : []), ...listOf(data.items)]
      nextCursor.value = data.nextCursor || null
      hasMore.value = !!data.hasMore
    } catch (thrown) {
      reportError('load', thrown)
      error.value = failureText(thrown)
    }
  }

  /** A list that was requested before a change would bring the old state back. */
  const renewRunningLoad = () => void (loading.value && loadConversations(lastLoad))

  async function renameConversation({ id }: ConversationEntry, title: string) {
    checkAnswer(await patchConversationTitle(id, title), '重命名失败')
    // items is a shallowRef, so a title changed inside a row would go unnoticed. The new array is
    // what makes the groups compute again.
    items.value = items.value.map(item => (item.conversationId === id ? { ...item, title } : item))
    renewRunningLoad()
  }

  async function deleteConversation({ id }: ConversationEntry) {
    checkAnswer(await removeConversation(id), '删除失败')
    items.value = items.value.filter(item => item.conversationId !== id)
    renewRunningLoad()
  }

  useReread(async () => {
    // The search words of the last load are kept, but the list starts again at its first page,
    // even if the last load was an append.
    await loadConversations({ ...lastLoad, append: false })
    return !error.value
  })

  return reactive({
    allGroups,
    loading,
    loadingMore,
    error,
    nextCursor,
    hasMore,
    resetConversations,
    loadConversations,
    // A failed load leaves the cursor alone, so repeating an append asks for the same page again.
    retry: () => loadConversations(lastLoad),
    renameConversation,
    deleteConversation,
  })
}
