/*
 * Loads the conversations, reloads them on each update event and passes them to the unread
 * display. One function serves as first load, retry and event handler; it writes the list or an
 * error, and `status` is derived from these. Being kicked out overrides both and stops further
 * requests.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import type { LoadStatus } from '@/composables/useLoad'
import { useEvent } from '@/platform/events'
import { ownConversations, showUnread } from '@/qv-base/unread'
import { getImKicked } from '@/qv-base/utils/globalData'
import { isImSuccess, type ImConversation } from '@/qv-base/utils/imRecords'
import { im } from '@/qv-base/utils/tim'
import { sleep } from '@/qv-base/utils/tools'

/** The user's conversations, kept in step with the chat service, as a state for `LoadView`. */
export function useConversations() {
  const recentMsgList = shallowRef<ImConversation[]>()
  const kicked = ref(Boolean(getImKicked()))
  const error = ref('')
  let doneMsgNum = 1
  let isClosed = false

  async function imDoneSuccess(): Promise<void> {
    if (kicked.value || isClosed) return
    error.value = ''
    const answer = await im.getConversationList()
    if (isClosed) return
    if (!isImSuccess(answer)) {
      error.value = '会话加载失败'
    } else if (answer.data?.isSyncCompleted === false) {
      // The first repeat follows at once, later ones after 100 ms. The counter is shared by all
      // calls and stops the repeating at the 99th request.
      if (doneMsgNum > 1) await sleep(100)
      if (++doneMsgNum < 100) return imDoneSuccess()
      // Ends the loading state with an empty list, but keeps one that was loaded before.
      recentMsgList.value ??= []
    } else {
      recentMsgList.value = ownConversations(answer.data?.conversationList)
      showUnread(recentMsgList.value)
    }
  }

  useEvent('CONVERSATION_LIST_UPDATED', imDoneSuccess)
  useEvent('KICKED_OUT', () => (kicked.value = true))
  onScopeDispose(() => (isClosed = true))

  const status = computed<LoadStatus>(() => {
    if (kicked.value) return 'empty'
    // A list once loaded outranks an error, so a failed reload does not hide it.
    if (recentMsgList.value) return recentMsgList.value.length ? 'ready' : 'empty'
    return error.value ? 'failed' : 'loading'
  })
  return reactive({ data: recentMsgList, status, error, kicked, load: imDoneSuccess, retry: imDoneSuccess })
}
