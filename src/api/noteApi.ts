/** What can be done with a recording itself. */
import type { ListPage } from '@/composables/usePagedList'
import { events } from '@/platform/events'
import { isOk, POST, PUT, type HttpAnswer } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

const prefix = `${servicePrefixes.VORANE_AUDIO}/app`

declare module '@/platform/events' {
  interface Events {
    /** A recording was renamed, cut, deleted or restored: lists of them are out of date. */
    recordingsChanged: undefined
  }
}
async function change(request: Promise<HttpAnswer>) {
  const answer = await request
  if (isOk(answer.code)) events.emit('recordingsChanged')
  return answer
}

export const moveAudiosToRecycle = (idList: string[]) =>
  change(POST({ url: `${prefix}/note/recycle`, params: { idList } }))

/** The name under which it is shown. */
export const changeShowName = (params: { id: string; showName: string }) =>
  change(POST({ url: `${prefix}/audio/change-show-name`, params, isFormatParams: false }))

/** Times "YYYY-MM-DD HH:mm:ss". */
export interface RecordingCutRequest {
  id: string
  endTime: string
  startTime: string
}
/** Shortens it for good; the server analyses it anew. */
export const cutRecording = (params: RecordingCutRequest) =>
  change(PUT({ url: `${prefix}/note/cut`, params }))

/** A customer to whom a recording is bound. */
export interface NoteCustomer {
  audioId?: string
  visitId?: string
  customerName?: string
  name?: string
  customerPhone?: string
  phone?: string
  customerAvatar?: { url?: string } | null
  visitCount?: number
  /** Empty while the recording is unbound. */
  userList?: { userName?: string; hasMajor?: number }[] | null
  shareNum?: number
  browseNum?: number
  receiveNum?: number
  status?: number
  warnCount?: number
}

/** A badge recording of a customer interview. */
export interface SaleNote extends NoteCustomer {
  id: string
  audioShowName?: string
  userId?: string
  userName?: string
  startTime?: string
  endTime?: string
  /** ms */
  duration?: number
  cutting?: boolean
  noCut?: boolean
  hasBindVisitGroup?: boolean
  visitCustomerList?: NoteCustomer[] | null
}

export const getSaleRecordingPage = (params: object) =>
  POST<ListPage<SaleNote>>({ url: `${prefix}/note/page`, params })

export const getRecycledNotePage = (params: object, options?: { isShowToast: 'none' }) =>
  POST<ListPage<SaleNote>>({ url: `${prefix}/note/recycle/page`, params, ...options })

export const restoreAudios = (idList: string[]) =>
  change(POST({ url: `${prefix}/note/recycle/restore`, params: { idList } }))

export const deleteAudiosForGood = (idList: string[]) =>
  POST({ url: `${prefix}/note/recycle/delete`, params: { idList } })
