/*
 * Holds an in-memory chat service: threads of messages for pairs and groups, and for each account
 * the moments up to which it has read or cleared a thread. Messages are stored once, and each
 * reader gets copies with the direction set from their side. Conversation lists and unread counts
 * are not stored but worked out from threads and these moments. Loading the module also fills it
 * with sample talks and cards; the read marks are set after them, because writing a message moves
 * its sender's mark.
 */
import type { ChatMessage, ConversationType } from '@/platform/chat/records'
import { people } from './people'
import { dayAt, minutesAgo, msOf } from './time'
import { requestedAt } from './visitApprovals'

export interface Group {
  groupID: string
  name: string
  avatar: string
  ownerId: string
  /** Chat accounts. */
  members: string[]
}

/** Messages of a pair or a group, oldest first; the key names both accounts, or the group. */
const threads = new Map<string, ChatMessage[]>()
const groups = new Map<string, Group>()
/** When an account last read a conversation, and from when on it still shows it; in ms. */
const read = new Map<string, number>()
const cleared = new Map<string, number>()
/** When each message was written, in ms; its own time has whole seconds only. */
const writtenAt = new Map<string, number>()
let made = 0

/**
 * Sorting the two accounts gives both directions the same key: "b" to "a" and "a" to "b" both
 * yield "a|b". For a group the asking account plays no part.
 */
const threadOf = (account: string, conversationType: ConversationType, to: string) =>
  conversationType === 'GROUP' ? `GROUP${to}` : [account, to].sort().join('|')

export const personOf = (account: string) => people.all.find(person => person.accId === account)
export const assistant = 'im_assistant'

export const profileOf = (account: string) => {
  // An account that belongs to nobody still gets a profile: its own id serves as the name, with an
  // empty user id and the assistant's picture.
  const person = personOf(account)
  const name = person?.name ?? (account === assistant ? '工作助手' : account)
  return {
    userID: account,
    nick: name,
    name,
    avatar: person?.avatar.url ?? '/oss/avatar/assistant.png',
    profileCustomField: [{ key: 'Tag_Profile_Custom_UserId', value: person?.id ?? '' }],
  }
}

export interface Written extends Partial<ChatMessage> {
  from: string
  to: string
  conversationType: ConversationType
  payload: any
}

/** What is sent again is there already. */
const sentBefore = ({ ID, from, to, conversationType }: Written) =>
  ID ? threads.get(threadOf(from, conversationType, to))?.find(message => message.ID === ID) : undefined

/** Adds a message and answers it as the service keeps it. */
function write(message: Written, at = Date.now()): ChatMessage {
  const { nick, avatar } = profileOf(message.from)
  // The order of the spread matters. A caller may replace the id, type, shown text and custom data
  // above it, but the sender's name, picture, status and time below it are set here. The stored
  // `flow` is only a placeholder, since `seenBy` sets it for each reader.
  const kept: ChatMessage = {
    ID: `m${at}-${++made}`,
    type: 'TIMTextElem',
    messageForShow: message.payload?.text ?? '',
    cloudCustomData: '',
    ...message,
    nick,
    avatar,
    flow: 'in',
    status: 'success',
    lastTime: Math.floor(at / 1000),
  }
  const key = threadOf(message.from, message.conversationType, message.to)
  // A new array replaces the old one, so a list taken earlier does not grow. Messages stand in the
  // order of the calls; `at` does not sort them.
  threads.set(key, [...(threads.get(key) ?? []), kept])
  writtenAt.set(kept.ID, at)
  // Whoever writes has read the thread up to that moment.
  read.set(`${message.from} ${key}`, at)
  return kept
}

const seenBy = (account: string, message: ChatMessage): ChatMessage => ({
  ...message,
  flow: message.from === account ? 'out' : 'in',
})

function messagesOf(account: string, type: ConversationType, to: string) {
  const key = threadOf(account, type, to)
  // Clearing hides messages from one account only; the thread stays whole for the others. Without
  // a mark the limit is 0 and everything shows.
  const from = cleared.get(`${account} ${key}`) ?? 0
  return (threads.get(key) ?? [])
    .filter(message => writtenAt.get(message.ID)! > from)
    .map(message => seenBy(account, message))
}

/** The conversations of an account, the newest first. */
function conversationsOf(account: string) {
  const partners = new Map<string, ConversationType>()
  for (const [key] of threads) {
    // Cutting five characters turns "GROUPG1001" into "G1001". The key of a pair leaves a
    // remainder that names no group and so falls to the branch below, where an account that wrote
    // to itself becomes its own partner.
    const group = groups.get(key.slice(5))
    if (group) {
      if (group.members.includes(account)) partners.set(group.groupID, 'GROUP')
    } else if (key.split('|').includes(account))
      partners.set(key.split('|').find(one => one !== account) ?? account, 'C2C')
  }
  return [...partners]
    .flatMap(([to, type]) => {
      const messages = messagesOf(account, type, to)
      const lastMessage = messages.at(-1)
      // A cleared conversation drops out of the list here and comes back with the next message.
      if (!lastMessage) return []
      // Unread are the incoming messages written after this mark; an account that has never read
      // or written there counts them all.
      const since = read.get(`${account} ${threadOf(account, type, to)}`) ?? 0
      return {
        conversationID: type + to,
        type,
        userProfile: type === 'C2C' ? profileOf(to) : undefined,
        groupProfile: type === 'GROUP' ? groups.get(to) : undefined,
        lastMessage,
        unreadCount: messages.filter(message => message.flow === 'in' && writtenAt.get(message.ID)! > since)
          .length,
      }
    })
    .sort((a, b) => b.lastMessage.lastTime - a.lastMessage.lastTime)
}

function addGroup(name: string, ownerId: string, members: string[], avatar = ''): Group {
  // Numbers follow from the size of the map, so the first group is G1001. This stays unique only
  // as long as no group is ever removed. The set keeps an owner who is also listed as a member
  // from appearing twice.
  const group = {
    groupID: `G${1001 + groups.size}`,
    name,
    avatar,
    ownerId,
    members: [...new Set([ownerId, ...members])],
  }
  groups.set(group.groupID, group)
  return group
}

const im = (id: string) => people.get(id).accId
/**
 * A target starting with "G" is taken as a group id and used as it is; other targets are person
 * ids, turned into chat accounts. `more` comes last and can replace the text payload.
 */
const say = (from: string, to: string, at: string, text: string, more: Partial<Written> = {}) =>
  write(
    {
      from: im(from),
      to: to[0] === 'G' ? to : im(to),
      conversationType: to[0] === 'G' ? 'GROUP' : 'C2C',
      payload: { text },
      ...more,
    },
    msOf(at),
  )

const team = addGroup(
  '云栖雅苑 · 销售一组',
  im('9002'),
  ['9001', '9011', '9013', '9014'].map(im),
  '/oss/vazaviv/vorane/group-chat.png',
)
say('9002', team.groupID, dayAt(-1, '17:40'), '明天上午有三组邀约客户，样板间八点半开放。')
say('9013', team.groupID, dayAt(-1, '17:46'), '收到，我早点过来开空调。')
say('9002', team.groupID, dayAt(-1, '17:52'), '', {
  type: 'TIMImageElem',
  payload: {
    imageInfoArray: Array(2).fill({ url: '/oss/sample/show-flat.jpg', width: 1080, height: 720 }),
  },
})
say('9014', team.groupID, dayAt(-1, '18:03'), '', {
  type: 'TIMSoundElem',
  payload: { url: '/oss/sample/voice-message.mp3', second: 6 },
})
say('9011', team.groupID, minutesAgo(95), '六号楼九楼先不要再推，周先生在谈。', {
  cloudCustomData: JSON.stringify({ [im('9001')]: { nick: '许诺' } }),
  payload: { text: '@许诺 六号楼九楼先不要再推，周先生在谈。' },
})
// Several pages of history between the consultant and the desk.
for (let day = -24; day < -1; day++) {
  say(
    '9003',
    '9001',
    dayAt(day, '09:10'),
    `今天你有 ${1 + (-day % 3)} 组预约，轮值排第 ${1 + (-day % 4)} 位。`,
  )
  say(
    '9001',
    '9003',
    dayAt(day, '09:12'),
    ['收到，到了叫我。', '好的，谢谢。', '知道了，我在洽谈区。'][-day % 3],
  )
}
say('9002', '9001', dayAt(-2, '16:05'), '林女士的首付分期，财务在看。')
say('9001', '9002', dayAt(-2, '16:08'), '好的，她周六会带先生过来，最好周六之前有结果。')
say('9002', '9001', minutesAgo(36), '批了，半年，写进补充协议。')
say('9003', '9001', minutesAgo(13), '陈先生到前台了，首访，已经登记。')
say('9004', '9002', dayAt(-1, '18:30'), '这周的接待质检报告看了吗？')
/** A card of the assistant, whose button opens a page. */
function card(
  to: string,
  at: string,
  title: string,
  facts: Record<string, string>,
  button: string,
  target: { url: string; p: Record<string, string> },
) {
  const content = Object.entries(facts).map(([label, value]) => ({ label, value }))
  // Travels as JSON text in the payload. Having no `text` there, a card keeps an empty
  // `messageForShow`.
  const data = {
    type: 0,
    title,
    body: { type: 1, content },
    footer: [{ text: button, action: 'open', target }],
    ext: { tenantId: '11', estateId: '1101' },
  }
  write(
    {
      from: assistant,
      to: im(to),
      conversationType: 'C2C',
      type: 'TIMCustomElem',
      payload: { data: JSON.stringify(data) },
    },
    msOf(at),
  )
}
card('9002', requestedAt, '特殊来访审批', { 说明: '有一条来访等待审批' }, '去审批', {
  url: '/qvapp-aicard/visit-approval/index',
  p: { approvalId: '470001' },
})
card('9002', dayAt(-3, '18:00'), '来访统计', { 说明: '各团队的来访总量' }, '查看', {
  url: '/qvapp-aicard/visitGross/index',
  p: { type: '1' },
})
card('9002', minutesAgo(130), '项目周报', { 说明: '本周的接待周报等待解读' }, '去解读', {
  url: '/qvapp-aicard/weeklyReport/readerIndex',
  p: { reportId: '9211010' },
})
card('9002', minutesAgo(125), '管理简报', { 说明: '本周的工牌使用情况' }, '查看', {
  url: '/qvapp-aicard/managePaper/managePaper',
  p: { reportId: '9211010' },
})
card('9001', dayAt(-3, '17:30'), '盘客记录', { 客户: '林晓' }, '去完善', {
  url: '/qvapp-beta/transit/index',
  p: { type: 'panke', customerId: '20100001' },
})
card('9001', dayAt(-3, '17:35'), '盘客收集表', { 客户: '林晓' }, '去填写', {
  url: '/qvapp-beta/panke/index',
  p: { messageId: '301000011' },
})
card('9001', dayAt(-2, '10:00'), '资料分享', { 说明: '最新的销售政策' }, '查看', {
  url: '/qvapp-resources/shares/files',
  p: { id: '5801' },
})
card('9001', minutesAgo(28), '客户意向待确认', { 客户: '林晓', 'AI 意向': 'A级' }, '去确认', {
  url: '/qvapp-customer/detail/index',
  p: { id: '10100001' },
})
// Must follow all samples: it walks the threads that exist by now and overwrites the marks that
// writing has set. In the team group 9001 then has five unread messages, and 9002 only the one
// from 95 minutes ago.
for (const [account, time] of [
  [im('9001'), dayAt(-1, '00:01')],
  [im('9002'), minutesAgo(120)],
])
  for (const key of threads.keys()) read.set(`${account} ${key}`, msOf(time))

export const chats = {
  sentBefore,
  write,
  seenBy,
  conversationsOf,
  messagesOf,
  group: (groupID: string) => groups.get(groupID),
  addGroup,
  markRead: (account: string, type: ConversationType, to: string) =>
    read.set(`${account} ${threadOf(account, type, to)}`, Date.now()),
  clear: (account: string, type: ConversationType, to: string) =>
    cleared.set(`${account} ${threadOf(account, type, to)}`, Date.now()),
}
