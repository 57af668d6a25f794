/** What the global search asks beside the lists of other features. */
import { isLunexEdition } from '@/config/baseUrl'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { PagedList } from './customerApi'

type Options = Pick<HttpRequestOptions, 'isShowToast'>

export interface StaffHit {
  userId: string
  name: string
  teamName?: string
  roleName?: string
  avatar?: string | { url?: string } | null
}

export const searchStaffPage = (
  params: { pageNum: number; pageSize: number; keyword?: string },
  options?: Options,
) =>
  POST<{ list?: StaffHit[]; total?: number | string; pageNum?: number; pageSize?: number }>({
    url: `${servicePrefixes.STAFF}/app/sales-center/staff/search/page`,
    params,
    ...options,
  })

interface NoteUser {
  userId?: string
  userName?: string
  /** 1 leads the reception. */
  hasMajor?: number
  avatar?: string | { url?: string } | null
}

/** A recording, by its people and customers. */
export interface NoteHit {
  id?: string
  audioId?: string
  audioShowName?: string
  userName?: string
  audioStatus?: number | string
  status?: number | string
  hasValid?: number | string
  startTime?: string
  endTime?: string
  duration?: number
  warnCount?: number
  userList?: NoteUser[]
  visitCustomerList?: {
    name?: string
    phone?: string
    avatar?: { url?: string } | null
    gender?: number
  }[]
  customerName?: string
  customerPhone?: string
  cusNum?: string
  customer?: { cusNum?: string } | null
  hasBindVisitGroup?: unknown
  visitId?: string
  /** A `SourceType` of the recording page; a visit's recording without it. */
  audioType?: string | number | null
  /** Texts that take the place of those made from the fields above. */
  audioStatusText?: string
  hasValidText?: string
  startTimeText?: string
  timeRangeText?: string
  durationText?: string
  warningText?: string
  customerDisplay?: string
}

/** A recording in which the keyword is said. */
export interface NoteTextHit extends NoteHit {
  /** The sentences that hold it. */
  textList?: (string | { text?: string; beginTime?: number })[]
  userHeadUrl?: string
  customerGender?: number
  customerAvatar?: string
}

type NoteQuery = { page: number; size: number; searchKey: string }
const notes = () =>
  `${isLunexEdition() ? servicePrefixes.LUNEX_AUDIO : servicePrefixes.VORANE_AUDIO}/app/note`

export const searchNotes = (params: NoteQuery, options?: Options) =>
  GET<PagedList<NoteHit>>({ url: `${notes()}/search`, params, ...options })

export const searchNoteTexts = (params: NoteQuery, options?: Options) =>
  GET<PagedList<NoteTextHit>>({ url: `${notes()}/search-text`, params, ...options })
