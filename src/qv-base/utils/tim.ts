/** The wrapper of the chat service, `hlv.im`. The service's client loads with the first sign-in. */
import type { ChatClient } from '@/platform/chat'
import { events } from '@/platform/events'
import { onPushTapped } from '@/platform/push'
import { serviceGet } from '../http/serviceRequest'
import { servicePrefixes } from '../http/servicePrefixes'
import { setImKicked, setLoginedStatus, setSyncDone, type OfflinePushData } from './globalData'
import { getToken, setImInfo } from './store'

interface ChatAccount {
  accId: string
  appId: number
  sign: string
}

const relayed = [
  'CONVERSATION_LIST_UPDATED',
  'MESSAGE_RECEIVED',
  'KICKED_OUT',
  'TOTAL_UNREAD_MESSAGE_COUNT_UPDATED',
]

/** The signed-in client; `token` is the session it belongs to. */
let signedIn: { client: ChatClient; token: string } | undefined
let signingIn: Promise<void> | undefined

/** Hears the pushes that the user taps, from launch on. */
export const setOfflinePushListener = (hear: (push: OfflinePushData) => void) => onPushTapped(hear)

async function signIn() {
  const token = getToken()
  if (!token || signedIn?.token === token) return
  await destroy()
  const [{ data }, { signInToChat }] = await Promise.all([
    serviceGet<ChatAccount>({ prefix: servicePrefixes.SAAS, url: '/v2/user/im', isShowToast: 'none' }),
    import('@/platform/chat'),
  ])
  if (!data?.accId || token !== getToken()) return
  setImInfo(data)
  const client = await signInToChat({ SDKAppID: data.appId, userID: data.accId, credential: data.sign })
  // The user may have left while the client was connecting.
  if (token !== getToken()) return client.signOut()
  signedIn = { client, token }
  for (const name of relayed) client.on(name, event => events.emit(name, event))
  client.on('KICKED_OUT', () => setImKicked(true))
  setImKicked(false)
  setLoginedStatus(true)
}

/** Signs in to the chat service as the session's user; a client that is signed in already stays. */
export const imLogin = (): Promise<void> =>
  (signingIn ??= signIn().finally(() => {
    signingIn = undefined
  }))

export async function imPostLogin() {
  setSyncDone(Boolean(signedIn))
}

export const totalUnreadCount = async () => (await signedIn?.client.unreadCount()) ?? 0

/** Signs the client out and drops it. */
export async function destroy() {
  const leaving = signedIn?.client
  signedIn = undefined
  setLoginedStatus(false)
  setSyncDone(false)
  await leaving?.signOut()
}

export const getUsersNameCardFromServer = async (accounts: string[]) =>
  (await signedIn?.client.nameCards(accounts)) ?? []

/** The members of `hlv.im`. */
export const im = { destroy, getUsersNameCardFromServer }
