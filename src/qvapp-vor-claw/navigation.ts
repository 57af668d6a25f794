import { events } from '@/platform/events'
import { goBack, openPage, pageStack, pageUrl } from '@/platform/pages'

declare module '@/platform/events' {
  interface Events {
    /** An empty id starts a new conversation. */
    clawOpenConversation: { conversationId: string; title: string }
    clawConversationChanged: { conversationId: string; title?: string; deleted?: boolean }
    clawScheduleTasksChanged: { focusTaskId: string }
  }
}

export const clawRoutes = {
  home: '/qvapp-vor-claw/index/index',
  history: '/qvapp-vor-claw/history/index',
  file: '/qvapp-vor-claw/file/index',
  schedule: '/qvapp-vor-claw/schedule/index',
  taskEdit: '/qvapp-vor-claw/task/edit',
  channelSession: '/qvapp-vor-claw/channel-session/index',
  channelSettings: '/qvapp-vor-claw/channel-settings/index',
}

/** Shows a conversation on the workspace page, going back to that page when it is on the stack. */
export async function showConversation(conversationId = '', title = '') {
  const stack = pageStack()
  const at = stack.findIndex(({ route }) => `/${route}` === clawRoutes.home)
  if (at < 0) return openPage(pageUrl(clawRoutes.home, conversationId ? { conversationId, title } : {}))
  const moved = await goBack(stack.length - 1 - at)
  // After a reload the workspace page is made by the return, and hears nothing before.
  if (moved.ok) events.emit('clawOpenConversation', { conversationId, title })
  return moved
}
