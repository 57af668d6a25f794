/*
 * Describes rhetoric sets and wraps the requests that list, read, rate, discuss, pin and measure
 * them. A set arrives as a flat list of nodes; its id alone addresses the whole set, while reading
 * positions and feedback need the id of a node as well. Requests built on `base` go through the
 * plain HTTP helpers, and the service helpers get the same address as a separate prefix and path.
 * Nothing is cached here, so callers must load again after a change.
 */
import { DELETE, GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceDelete, serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import { hostPicture } from '@/utils/pictures'
import type { ListPage } from '@/composables/usePagedList'

export interface RhetoricInfo {
  id: string
  rhetoricInfoName?: string
  infoType?: number
  /** 1: generated with AI. */
  infoAiType?: number
  userName?: string
  lastUpdateTime?: string
  readRate?: number
  /** 1 while the set is being generated. */
  ifAnalysis?: number
}
export interface RhetoricRankEntry {
  saleId: string
  saleAvatar?: { url?: string }
  saleName?: string
  learnMinute?: number
  lookCount?: number
  readRate?: number
}
export interface RhetoricUser {
  id?: string
  name?: string
  avatar?: { url?: string }
}
/**
 * One node of a set. The tree is flat: rhetoricParentId points at the parent, and the folding and
 * ancestor lookups in contentTree count on each parent standing before its children in the list.
 */
export interface RhetoricContext {
  id: string
  rhetoricContext?: string
  /** 0 label, 1 title, 2 subtitle, 30 talk content. */
  rhetoricLevel?: number
  rhetoricParentId?: string
  contextMp3File?: string
}
export interface RhetoricDetail {
  rhetoricInfoName?: string
  rhetoricInfoCreateByUser?: RhetoricUser | null
  rhetoricInfoUpdateByUser?: RhetoricUser[] | null
  contexts?: RhetoricContext[] | null
}
export interface RhetoricComment {
  id: string
  userId?: string
  userName?: string
  avatar?: { url?: string }
  content?: string
  createTime?: string
}
export interface RhetoricFeedback {
  /** 1 liked, -1 disliked, 0 neither. */
  feedback?: number
  goodCount?: number
  badCount?: number
}
export interface RhetoricStudyDetail extends Pick<
  RhetoricInfo,
  'rhetoricInfoName' | 'infoAiType' | 'infoType'
> {
  allStudyNumber?: number
  /** Seconds. */
  allStudyDuration?: number
  avgReadRate?: number
  details?: { date: string; studyNumber?: number; studyDuration?: number }[] | null
}
export interface RhetoricUpdateRecord {
  createTime?: string
  userName?: string
  content?: string
}
export interface RhetoricStudyRow {
  userId: string
  userAvatar?: { url?: string }
  userName?: string
  teamName?: string
  studyNumber?: number
  studyDuration?: number
  readRate?: number
}
/**
 * Names one node within one set. The same node id goes by `contextId` in the comment requests,
 * which take no set id.
 */
type NodeKey = { infoId: string; rhetoricContextId: string }

/**
 * The undefined in the value type makes callers deal with an infoType outside 0 to 3, since the
 * number comes from the server and may also be absent.
 */
export const rhetoricTypeMap: Record<
  number,
  { text: string; class: string; icon: string; theme: string } | undefined
> = {
  0: { text: '其他', class: 'other', icon: 'book', theme: 'info' },
  1: { text: '接待', class: 'reception', icon: 'users', theme: 'brand' },
  2: { text: '电话', class: 'telephone', icon: 'phone', theme: 'success' },
  3: { text: '线上', class: 'online', icon: 'message', theme: 'warning' },
}

/** The kinds of content that a shared or printed set can include. */
export const tagsMapText: Record<string, string> = { 1: '标准说辞', 2: '录音案例', 3: 'AI提炼' }

const prefix = servicePrefixes.DEFAULT
const path = '/app/standard/rhetoric'
const base = prefix + path
/**
 * Spread into requests that run beside the reading, so that they show no toast. `as const` keeps
 * the literal 'none', on which the options type of fetchRhetoricDetail is built.
 */
const quiet = { isShowToast: 'none' } as const

export const getRhetoricPage = (params: { page: number; size: number }) =>
  GET<ListPage<RhetoricInfo>>({ url: `${base}/page`, params })

/**
 * Asks for the first page of ten entries; there is no way to page further from here.
 */
export const getRhetoricRanking = () =>
  GET<RhetoricRankEntry[]>({ url: `${base}/rank-list`, params: { size: 10, page: 1 } })

/**
 * The options are spread last and can only switch the toast off. Without them the request keeps
 * the usual toast behaviour.
 */
export const fetchRhetoricDetail = (params: Record<string, unknown>, options: Partial<typeof quiet> = {}) =>
  GET<RhetoricDetail>({ url: `${prefix}/out/standard/rhetoric/detail`, params, ...options })

export const getRhetoricReadPosition = (infoId: string) =>
  GET<{ rhetoricContextId?: string }>({ url: `${base}/read`, params: { infoId }, ...quiet })

/**
 * Sends a position by POST to the same URL from which getRhetoricReadPosition fetches one by GET.
 * Only the method separates the two, so take care which of them is called.
 */
export const getRhetoricRead = (params: NodeKey) =>
  POST({ url: `${base}/read`, params, isReject: false, ...quiet })

export const getAudioStatus = (id: string) =>
  GET<'GENERATING' | 'FINISHED'>({ url: `${base}/audio-status`, params: { id }, ...quiet })

export const fetchRhetoricIfTop = (bizId: string) =>
  GET<boolean>({ url: `${base}/rhetoric-detail-top`, params: { bizId }, ...quiet })

/**
 * The id is sent twice: as bizId, which unpinRhetoric later uses, and inside the route that opens
 * the details page. The `path` key in the params is that route, whereas the `path` in the URL is
 * the constant above.
 */
export const pinRhetoric = (bizId: string, name: string | undefined) =>
  servicePost({
    prefix,
    url: `${path}/rhetoric-detail-top`,
    params: {
      bizId,
      type: 'page',
      name,
      icon: hostPicture('/vazaviv/vorane/rhetoric-pin-top.png'),
      path: `/qvapp-aicard/marketing/details?id=${bizId}`,
    },
  })

/**
 * The id is part of the query string and therefore encoded: 'a&b' becomes 'a%26b' and stays one
 * value.
 */
export const unpinRhetoric = (bizId: string) =>
  serviceDelete({ prefix, url: `${path}/rhetoric-detail-top?bizId=${encodeURIComponent(bizId)}` })

export const getFeedbackInfo = (params: NodeKey) => GET<RhetoricFeedback>({ url: `${base}/feedback`, params })

export const sendFeedback = (kind: 'good' | 'bad', params: NodeKey) =>
  POST({ url: `${base}/feedback/${kind}`, params })

/**
 * Reading comments goes through /out and names the user explicitly; adding and deleting use the
 * address without /out and send no user id.
 */
export const getRhetoricComments = (params: { userId: string; contextId: string }) =>
  GET<RhetoricComment[]>({ url: `${prefix}/out/standard/rhetoric/comments`, params })

export const addRhetoricComment = (params: { contextId: string; content: string }) =>
  POST({ url: `${prefix}/standard/rhetoric/comments`, params })

export const deleteRhetoricComment = (id: string) =>
  DELETE({ url: `${prefix}/standard/rhetoric/comments?id=${encodeURIComponent(id)}`, params: { id } })

export const getStudyDetail = (id: string) =>
  serviceGet<RhetoricStudyDetail>({ prefix, url: `${path}/study-detail`, params: { id } })

export const getUpdateDetail = (id: string) =>
  serviceGet<RhetoricUpdateRecord[]>({ prefix, url: `${path}/update-detail`, params: { id } })

/**
 * Returns rows that each name a user, for a single date, where getStudyDetail gives figures per
 * date.
 */
export const getStudyDrillDown = (id: string, date: string) =>
  servicePost<RhetoricStudyRow[]>({ prefix, url: `${path}/drill-down`, params: { id, date } })
