/*
 * Holds the chat client's event names with a description of each, and derives from that one table
 * the name type, the typing of the app's event bus and the catalogue used at run time. Nothing is
 * subscribed or sent here.
 */
import type { ChatEvent } from '@/platform/chat'

/**
 * The keys are the event names themselves, so a renamed key changes the name on the bus too. A new
 * row is enough to add an event: ERROR, for instance, becomes { key: 'ERROR', desc: … } in the
 * catalogue.
 */
const descriptions = {
  SDK_READY: 'SDK 进入 ready 状态',
  SDK_NOT_READY: 'SDK 进入 not ready 状态',
  MESSAGE_RECEIVED: 'SDK 收到推送的单聊、群聊、群提示、群系统通知的新消息',
  MESSAGE_MODIFIED: 'SDK 收到消息被修改的通知',
  MESSAGE_REVOKED: 'SDK 收到消息被撤回的通知',
  MESSAGE_READ_BY_PEER: 'SDK 收到对端已读消息的通知',
  MESSAGE_READ_RECEIPT_RECEIVED: 'SDK 收到了消息的已读回执通知',
  MESSAGE_EXTENSIONS_UPDATED: 'SDK 收到消息扩展更新通知',
  MESSAGE_EXTENSIONS_DELETED: 'SDK 收到消息扩展删除通知',
  CONVERSATION_LIST_UPDATED: '会话列表更新',
  TOTAL_UNREAD_MESSAGE_COUNT_UPDATED: '会话未读总数更新',
  CONVERSATION_GROUP_LIST_UPDATED: '会话分组更新时触发',
  CONVERSATION_IN_GROUP_UPDATED: '会话分组内的会话更新时触发',
  GROUP_LIST_UPDATED: 'SDK 群组列表更新时触发',
  GROUP_ATTRIBUTES_UPDATED: '群属性更新时触发',
  GROUP_COUNTER_UPDATED: 'SDK 收到群计数器更新通知',
  TOPIC_CREATED: '创建话题时触发',
  TOPIC_DELETED: '删除话题时触发',
  TOPIC_UPDATED: '话题资料更新时触发',
  PROFILE_UPDATED: '自己或好友的资料发生变更时触发',
  USER_STATUS_UPDATED: '已订阅用户或好友的状态变更',
  BLACKLIST_UPDATED: 'SDK 黑名单列表更新时触发',
  FRIEND_LIST_UPDATED: '好友列表更新时触发',
  FRIEND_GROUP_LIST_UPDATED: '好友分组列表更新时触发',
  FRIEND_APPLICATION_LIST_UPDATED: 'SDK 好友申请列表更新时触发',
  KICKED_OUT: '用户被踢下线时触发',
  ERROR: 'SDK 遇到错误时触发',
  NET_STATE_CHANGE: '网络状态发生改变',
}

/**
 * Taken from the table's keys, so the bus typing below cannot drift from the catalogue.
 */
type ChatEventName = keyof typeof descriptions
declare module '@/platform/events' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface Events extends Record<ChatEventName, ChatEvent> {}
}

/** The chat client's events; the wrapper relays each on the app's bus under its `key`. */
export const imEventCatalogue = Object.fromEntries(
  Object.entries(descriptions).map(([key, desc]) => [key, { key, desc }]),
) as { [Key in ChatEventName]: { key: Key; desc: string } }
