/** The wrapper of the chat service, `hlv.im`. The service's client loads with the first sign-in. */
import { AppConfig } from '@/config/baseUrl'
import type { ChatClient, Receiver } from '@/platform/chat'
import { events } from '@/platform/events'
import { readFile } from '@/platform/files'
import { reportError } from '@/platform/log'
import { onPushTapped } from '@/platform/push'
import { serviceGet } from '../http/serviceRequest'
import { servicePrefixes } from '../http/servicePrefixes'
import { setImKicked, setLoginedStatus, setSyncDone, type OfflinePushData } from './globalData'
import type { ImAnswer, ImMessage } from './imRecords'
import { getImUserInfoSync, getToken, keepImUserInfo, setImInfo, type ChatProfile } from './store'

interface ChatAccount {
  accId: string
  appId: number
  sign: string
}

/** The signed-in client; `token` is the session it belongs to. */
let signedIn: { client: ChatClient; token: string } | undefined
let signingIn: { done: Promise<void>; token: string } | undefined

/** Hears the pushes that the user taps, from launch on. */
export const setOfflinePushListener = (hear: (push: OfflinePushData) => void) => onPushTapped(hear)

async function signIn(token: string) {
  if (!token || signedIn?.token === token) return
  await destroy()
  const [{ data }, { signInToChat }, { imEventCatalogue }] = await Promise.all([
    serviceGet<ChatAccount>({ prefix: servicePrefixes.SAAS, url: '/v2/user/im', isShowToast: 'none' }),
    import('@/platform/chat'),
    import('./imEventCatalogue'),
  ])
  if (!data?.accId || token !== getToken()) return
  setImInfo(data)
  const client = await signInToChat({
    server: AppConfig.vorane,
    SDKAppID: data.appId,
    userID: data.accId,
    credential: data.sign,
  })
  // While the client was connecting, the user may have left, or come back and signed in again.
  if (token !== getToken() || signedIn?.token === token) return client.signOut()
  signedIn = { client, token }
  client.on('KICKED_OUT', () => setImKicked(true))
  for (const { key } of Object.values(imEventCatalogue)) client.on(key, event => events.emit(key, event))
  setLoginedStatus(true)
}

/** Signs in to the chat service as the session's user; a client that is signed in already stays. */
export function imLogin(): Promise<void> {
  const token = getToken()
  // A pending sign-in of another session is no use: it drops its client when it ends.
  if (signingIn?.token === token) return signingIn.done
  const own = { token, done: signIn(token) }
  signingIn = own
  return (own.done = own.done.finally(() => {
    if (signingIn === own) signingIn = undefined
  }))
}

export async function imPostLogin() {
  setSyncDone(Boolean(signedIn))
}

export const totalUnreadCount = async () => (await signedIn?.client.unreadCount()) ?? 0

/** Signs the client out and drops it. */
export async function destroy() {
  const leaving = signedIn?.client
  signedIn = undefined
  // The next session's first page may open before its client has signed in.
  setImKicked(false)
  setLoginedStatus(false)
  setSyncDone(false)
  await leaving?.signOut()
}

export const getUsersNameCardFromServer = async (accounts: string[]) =>
  (await signedIn?.client.nameCards(accounts)) ?? []

/** The stored profile, else the name card of the chat service, which is stored then. */
export async function getImUserInfo(chatId: string): Promise<ChatProfile> {
  const stored = getImUserInfoSync(chatId)
  if (Object.keys(stored).length || !chatId) return stored
  const [card] = await getUsersNameCardFromServer([chatId])
  if (card) keepImUserInfo(card)
  return card ?? {}
}

/**
 * Wraps a call of the client; a failure is logged and returns undefined. The client signs in beside the first
 * page, so a call waits for that, and repeats a sign-in that failed.
 */
const operation =
  <A, R>(run: (client: ChatClient, given: A) => R | Promise<R>) =>
  async (given: A): Promise<R | undefined> => {
    try {
      await imLogin()
      if (!signedIn) throw new Error('not signed in')
      return await run(signedIn.client, given)
    } catch (error) {
      reportError('chat', error)
    }
  }

async function soundOf(path: string) {
  const reader = new FileReader()
  reader.readAsDataURL(await readFile(path))
  return new Promise<string>((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
  })
}

type Mentioning = Receiver & { text: string; atUserList: string[]; cloudCustomData: string }
type VoiceFile = Omit<Parameters<ChatClient['voiceMessage']>[1], 'sound'>
type Given<Name extends keyof ChatClient> = Parameters<ChatClient[Name]>[0]

/** The members of `hlv.im`. */
export const im = {
  destroy,
  getUsersNameCardFromServer,
  getConversationList: operation((client, _: void) => client.conversations()),
  getMessageList: operation((client, from: Given<'messages'>) => client.messages(from)),
  setMessageRead: operation((client, of: { conversationID: string }) => client.markRead(of.conversationID)),
  createTextMessage: operation((client, { text, ...to }: Receiver & { text: string }) =>
    client.textMessage(to, text),
  ),
  createTextAtMessage: operation((client, { text, atUserList, cloudCustomData, ...to }: Mentioning) =>
    client.textMessage(to, text, {
      atUserList: [...atUserList],
      cloudCustomData,
      needReadReceipt: true,
      isSupportExtension: true,
    }),
  ),
  createAudioMessage: operation(async (client, { file, ...to }: Receiver & { file: VoiceFile }) =>
    client.voiceMessage(to, { ...file, sound: await soundOf(file.path) }),
  ),
  sendMessage: operation((client, message: ImMessage) => client.sendMessage(message)),
  deleteConversation: operation(
    (client, given: { conversationIDList: string[]; clearHistoryMessage: boolean }) =>
      client.deleteConversations(given.conversationIDList, given.clearHistoryMessage),
  ),
  createGroup: operation((client, group: Given<'createGroup'>) => client.createGroup(group)),
  addGroupMember: operation((client, given: { groupID: string; userIDList: string[] }) =>
    client.addMembers(given.groupID, given.userIDList),
  ),
  quitGroup: operation((client, groupID: string) => client.quitGroup(groupID)),
  getGroupProfile: operation((client, of: { groupID: string }) => client.group(of.groupID)),
  /** Sends the given fields only, so a rename leaves the picture and the group's rules alone. */
  updateGroupProfile: operation<Given<'updateGroup'>, ImAnswer>((client, change) =>
    change.groupID ? client.updateGroup(change) : { code: '-9', msg: 'groupID is required', data: {} },
  ),
  getGroupMemberList: operation((client, of: Given<'members'>) => client.members(of)),
  getUserProfile: operation((client, of: { userIDList: string[] }) => client.profiles(of.userIDList)),
}
