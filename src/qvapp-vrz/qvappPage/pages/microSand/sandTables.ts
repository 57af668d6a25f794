/*
 * Lists sand tables, reads the room that a page announces in a message, and builds the links for
 * the two sides of a guided viewing. The room's `roomId` goes into both links.
 */
import { listOf } from '@/qv-base/http/dataOf'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { cmeApi } from '@/qvapp-vrz/util/cmeApi'
import { cmeShareApi } from '@/qvapp-vrz/util/cmeShareApi'

/**
 * Asks for a single page of up to 999 entries; no further page is fetched.
 */
export const loadSandTables = async () =>
  listOf((await cmeApi.getCmeList({ pageSize: 999, pageNo: 1, cmeType: '60', type: 1 })).data?.data)

export const getSandDetail = (cmeId: Id) => cmeShareApi.getContentDetail({ cmeId, cmeType: '60', type: 1 })

export type ViewingRoom = Record<'roomId' | 'title' | 'introduce' | 'thumbnailUrl', string>

/** The room of a "shareGuideRoom" message: null when it has none, undefined for any other message. */
export function readRoom(message: any): ViewingRoom | null | undefined {
  if (message?.event !== 'shareGuideRoom') return
  const room = message.data
  if (!room || typeof room !== 'object') return null
  // Numbers become text, so 42 gives '42'. Anything else that isn't a string gives ''.
  const text = (key: string) => (['string', 'number'].includes(typeof room[key]) ? String(room[key]) : '')
  return {
    roomId: text('roomId'),
    title: text('title'),
    introduce: text('introduce'),
    thumbnailUrl: text('thumbnailUrl'),
  }
}

/**
 * `shareUrl` must already have a query, since parameters are added with '&'. An empty `roomId`
 * leaves its parameter out.
 */
export const presenterLink = (shareUrl: string, roomId: string) =>
  `${shareUrl}&identity=presenter&boxPlatform=app${roomId && `&roomId=${encodeURIComponent(roomId)}`}`

export const audienceLink = (shareUrl: string, roomId: string) =>
  `${shareUrl}&identity=audience&boxPlatform=web&roomId=${encodeURIComponent(roomId)}`
