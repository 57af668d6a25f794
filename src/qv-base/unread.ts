/** Unread chat messages, as the tab bar and the app's icon show them. */
import { tabbar } from './utils/hlv'
import { isImSuccess, type ImConversation } from './utils/imRecords'
import { im } from './utils/tim'

/** The list without the service's own conversation, which no page shows. */
export const ownConversations = (list?: ImConversation[] | null): ImConversation[] =>
  (list ?? []).filter(one => one?.conversationID && one.type !== '@TIM#SYSTEM')

export function showUnread(conversations: ImConversation[]) {
  const total = conversations.reduce((sum, { unreadCount }) => sum + (unreadCount || 0), 0)
  tabbar.setAppBadgeNumber(total)
  const menu = tabbar.getMenuByPagepath('/pages/message/index')
  if (!menu?.id) return
  if (total > 0) tabbar.showTabBarRedDot(menu.id)
  else tabbar.hideTabBarRedDot(menu.id)
}

export async function countUnread() {
  const answer = await im.getConversationList()
  if (isImSuccess(answer) && answer.data?.isSyncCompleted !== false)
    showUnread(ownConversations(answer.data?.conversationList))
}
