/*
 * Wraps the channel endpoints of the service and checks what they answer. Requests pass through
 * get or post, which hand the answer to checkAnswer with a text for the failure. Status and credit
 * lookups turn a failure into null or an empty list so that their callers can go on; the other
 * requests let the error through.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { GET, POST } from '@/qv-base/http/http'
import { firstText } from '@/utils/looseFields'
import { initIdentity } from '../composables/clawApi'
import { checkAnswer, clawJsonHeaders, clawServiceBase, quietly } from '../composables/clawRequest'
import {
  channelOf,
  clawChannels,
  readChannelSessions,
  type ChannelRecord,
  type ChannelStatuses,
  type ClawChannelStatus,
} from './clawChannels'

const clawChannelBase = `${clawServiceBase}/app/v2/channels`

const get = async <T>(path: string, type: string | undefined, failed = '') =>
  checkAnswer(await GET<T>({ ...quietly, url: clawChannelBase + path, params: { type } }), failed)

const post = async <T>(path: string, type: string, failed: string) =>
  checkAnswer(
    await POST<T>({ ...quietly, url: `${clawChannelBase}${path}?type=${type}`, header: clawJsonHeaders }),
    failed,
  )

/** null when the request failed. */
export const fetchChannelStatus = async (type: string) =>
  (await get<ClawChannelStatus>('/status', type).catch(() => null)) ?? null

/**
 * The requests run in parallel. Because fetchChannelStatus resolves to null on failure, one
 * failing type doesn't cost the others their status.
 */
export const fetchChannelStatuses = async (): Promise<ChannelStatuses> =>
  Object.fromEntries(
    await Promise.all(clawChannels.map(async ({ type }) => [type, await fetchChannelStatus(type)])),
  )

export async function fetchQrCode(type: string) {
  // The identity has to be initialised first; if that fails, no code is requested.
  checkAnswer(await initIdentity(), 'Agent Identity 初始化失败')
  const data = await post<{ expiresAt?: unknown }>('/qr-code', type, '获取二维码失败')
  const sessionKey = firstText(data, 'sessionKey')
  const image = firstText(data, 'qrcodeImgBase64', 'qrcodeImgUrl')
  if (!sessionKey || !image) throw new Error('二维码数据无效，请重新获取')
  // An image that is already a data URI or a web address is kept, while bare base64 gets the PNG
  // prefix: 'AAAA' becomes 'data:image/png;base64,AAAA'. An expiry that is missing, zero or not a
  // number becomes five minutes from now.
  return {
    sessionKey,
    image: /^(?:data:image\/|https?:\/\/)/i.test(image) ? image : `data:image/png;base64,${image}`,
    channelId: firstText(data, 'channelId'),
    expiresAt: Number(data?.expiresAt) || Date.now() + 300_000,
  }
}

export const fetchQrStatus = (sessionKey: string) =>
  get<{ status?: string; channelInstanceId?: string; channelId?: string }>(
    `/qr-code/${encodeURIComponent(sessionKey)}`,
    undefined,
  )

/** The type's first enabled channel, else its first one. */
export async function fetchChannelRecord(type: string) {
  // The type must be one of clawChannels, since its label is read without a check.
  const records = await get<ChannelRecord[]>('', type, `加载${channelOf(type)!.label}渠道失败`)
  if (!Array.isArray(records)) throw new Error('渠道数据无效，请重新加载')
  const channels = listOf(records)
  return channels.find(channel => channel.enabled) ?? channels.at(0)
}

export async function fetchInsufficientProjects(type: string): Promise<unknown[]> {
  const data = await get<{ insufficientProjects?: unknown }>('/credit-status', type).catch(() => null)
  return Array.isArray(data?.insufficientProjects) ? data.insufficientProjects : []
}

export const postUnbind = (channelId: string, type: string) =>
  post(`/${encodeURIComponent(channelId)}/unbind`, type, '解绑失败，请稍后重试')

/**
 * An absent list reads as no sessions, but a failed request still rejects.
 */
export const fetchChannelSessions = async () =>
  readChannelSessions((await get<unknown[]>('/sessions', undefined, '渠道会话加载失败')) ?? [])
