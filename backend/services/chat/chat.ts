/*
 * Runs the chat over one WebSocket per signed-in client. Each frame names an operation in calls
 * and carries an id; the handler runs it for the socket's account and writes back an answer with
 * that id, turning a thrown error into a code. Conversations and groups live in chats, while
 * sendMessage and tell carry news to the people concerned. Operations on a group go through
 * memberOf first.
 */
import { noSuchGroup, type Asked, type ChatAnswer, type ConversationType } from '@/platform/chat/records'
import { openLine, push, sendMessage, tell, write } from '#backend/server/news'
import { defineService, defineSockets, refuse } from '#backend/server/service'
import type { Files } from '#backend/server/files'
import { chats, profileOf } from '#backend/world/chats'

const pageSize = 15

/**
 * Splits off the prefix: 'C2Cim_9014' gives ['C2C', 'im_9014'], and 'GROUP' takes five characters.
 */
const partner = (conversationID: string): [ConversationType, string] =>
  conversationID.startsWith('GROUP') ? ['GROUP', conversationID.slice(5)] : ['C2C', conversationID.slice(3)]

/**
 * An unknown group and one the account is not in get the same refusal. The returned group is the
 * stored one, which callers change in place.
 */
const memberOf = (account: string, groupID: string) => {
  const group = chats.group(groupID)
  if (!group?.members.includes(account)) refuse(noSuchGroup, '你不在这个群里')
  return group
}

/**
 * Fields in more replace the empty defaults, so each caller passes only what its operation type
 * needs.
 */
const tip = (groupID: string, from: string, operationType: number, more: object = {}) =>
  sendMessage({
    from,
    to: groupID,
    conversationType: 'GROUP',
    type: 'TIMGroupTipElem',
    payload: { operationType, memberList: [], newGroupProfile: {}, ...more },
  })

/** A voice message brings its sound along as a data address. */
async function storeSound(sound: string, files: Files) {
  // Extra parameters before the base64 mark are skipped: 'data:audio/webm;codecs=opus;base64,AAAA'
  // yields 'webm' and 'AAAA'. A recording without bytes does not match and is refused.
  const [, type, bytes] =
    /^data:audio\/([\w-]+)[^,]*;base64,(.+)$/.exec(sound) ?? refuse(20001, '语音无法发送')
  const { id } = await files.save(
    new File([Buffer.from(bytes, 'base64')], `voice.${type === 'mpeg' ? 'mp3' : type}`),
  )
  return files.url(id)
}

type Line = { account: string; files: Files }

/**
 * The key is the operation name a client sends, and the result becomes the data of the answer.
 * Every entry can be called by any connected account, so a new group operation needs its own
 * memberOf check.
 */
const calls: Record<string, (given: any, line: Line) => unknown> = {
  conversations: (_, { account }) => ({
    isSyncCompleted: true,
    conversationList: chats.conversationsOf(account),
  }),
  messages({ conversationID, nextReqMessageID }, { account }) {
    const [type, to] = partner(conversationID)
    if (type === 'GROUP') memberOf(account, to)
    const all = chats.messagesOf(account, type, to)
    // The cursor is the ID of the oldest message already delivered, and the page ends just before
    // it. An unknown ID gives -1, which is clamped to an empty page.
    const end = nextReqMessageID ? all.findIndex(message => message.ID === nextReqMessageID) : all.length
    // With 40 messages the pages are 25 to 39, 10 to 24 and 0 to 9; the last has no more than
    // pageSize messages left, so its cursor is ''.
    const messageList = all.slice(Math.max(0, end - pageSize), Math.max(0, end))
    return { messageList, nextReqMessageID: end > pageSize ? messageList[0].ID : '' }
  },
  markRead({ conversationID }, { account }) {
    chats.markRead(account, ...partner(conversationID))
    tell(account, { event: 'CONVERSATION_LIST_UPDATED', data: chats.conversationsOf(account) })
  },
  async send({ message, sound }, { account, files }) {
    // Membership is checked before the sound is stored, so a refused message leaves no file
    // behind.
    if (message.conversationType === 'GROUP') memberOf(account, message.to)
    const payload = sound ? { ...message.payload, url: await storeSound(sound, files) } : message.payload
    // Only these fields are taken from the client; the sender is set from the socket's account,
    // whatever the message claims.
    const { ID, type, conversationType, to, cloudCustomData } = message
    return {
      message: chats.seenBy(
        account,
        sendMessage({ ID, type, conversationType, to, cloudCustomData, payload, from: account }),
      ),
    }
  },
  deleteConversations({ ids, clearHistory }, { account }) {
    if (clearHistory) for (const id of ids) chats.clear(account, ...partner(id))
    tell(account, { event: 'CONVERSATION_LIST_UPDATED', data: chats.conversationsOf(account) })
  },
  createGroup({ name, avatar, memberList }, { account }) {
    const group = chats.addGroup(
      name,
      account,
      memberList.map((member: { userID: string }) => member.userID),
      avatar,
    )
    // The payload of this custom message holds JSON text, not an object.
    const data = JSON.stringify({
      businessID: 'group_create',
      content: `${profileOf(account).name}创建了群聊`,
    })
    sendMessage({
      from: account,
      to: group.groupID,
      conversationType: 'GROUP',
      type: 'TIMCustomElem',
      payload: { data },
    })
    return { group }
  },
  addMembers({ groupID, userIDList }, { account }) {
    const group = memberOf(account, groupID)
    // People already in the group are skipped, and if nobody is left no tip is sent.
    const added = userIDList.filter((userID: string) => !group.members.includes(userID))
    group.members.push(...added)
    if (added.length) tip(groupID, account, 1, { memberList: added.map(profileOf) })
  },
  quitGroup({ groupID }, { account }) {
    const group = memberOf(account, groupID)
    // The tip goes out while the account is still a member; addMembers likewise adds people before
    // its tip.
    tip(groupID, account, 2)
    group.members.splice(group.members.indexOf(account), 1)
  },
  group({ groupID }, { account }) {
    const { members, ...group } = memberOf(account, groupID)
    return { group: { ...group, memberCount: members.length } }
  },
  updateGroup({ groupID, name, avatar }, { account }) {
    const group = memberOf(account, groupID)
    // An empty name or avatar leaves the old value. The tip carries the current name even if only
    // the avatar changed.
    if (name) group.name = name
    if (avatar) group.avatar = avatar
    tip(groupID, account, 6, { newGroupProfile: { groupName: group.name } })
    return { group }
  },
  members({ groupID, offset = 0, count = 100 }, { account }) {
    return {
      memberList: memberOf(account, groupID)
        .members.slice(offset, offset + count)
        .map(profileOf),
    }
  },
  profiles: ({ userIDList }) => userIDList.map(profileOf),
  unreadCount: (_, { account }) => ({
    count: chats.conversationsOf(account).reduce((sum, one) => sum + one.unreadCount, 0),
  }),
}

export const sockets = defineSockets({
  '/im/chat': (socket, { user, files, origin }) => {
    openLine(user.accId, socket, origin)
    socket.on('message', async raw => {
      // Stays 0 if the frame cannot be parsed, so the error answer still has an id.
      let id = 0
      let answer: ChatAnswer
      try {
        const asked: Asked = JSON.parse(String(raw))
        id = asked.id
        // Only own keys count; an inherited name such as 'constructor' would otherwise be found
        // and called.
        const call = Object.hasOwn(calls, asked.call)
          ? calls[asked.call]
          : refuse(10001, `没有操作 ${asked.call}`)
        // await covers plain and asynchronous operations alike, and one that returns nothing
        // answers with {}.
        answer = { code: 0, data: (await call(asked.with ?? {}, { account: user.accId, files })) ?? {} }
      } catch (error) {
        // A refusal code of '404' becomes 404; a missing or non-numeric code becomes -1.
        answer = { code: Number((error as any).code) || -1, msg: (error as Error).message, data: {} }
      }
      // Frames are handled without waiting for each other, so a slow voice message may be answered
      // after a later call. The id tells the client which is which.
      write(socket, { id, answer }, origin)
    })
  },
})

/**
 * A push goes to the person with the given phone number, or to userId from the body when none
 * matches.
 */
export default defineService({
  'GET /saas/v2/user/im': ({ user, session }) => ({
    accId: user.accId,
    appId: 1400000001,
    sign: session.token,
  }),
  /** For tests and the phone's panel: a push as the maker's service would bring it. */
  'POST /local-backend/push': ({ body, world }) =>
    push(world.people.byPhone(body.phone)?.id ?? body.userId, body.jump ?? {}, body.title ?? '', body.text),
})
