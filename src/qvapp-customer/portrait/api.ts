/*
 * Types and requests behind the customer portrait. One PortraitGraphQuery describes the filter,
 * and the card list, the counts, the data of a card and the export all take it. The order of the
 * cards is read and stored apart from the list and refers to cards by id. The switch for unknown
 * values and the cached portrait belong to the customer service, while the graph requests use the
 * VORAI prefix.
 */
import type { TempCondition } from '@/api/customerApi'
import type { PortraitCacheEntry } from '@/api/customerGroupApi'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

export interface PortraitCache extends Partial<PortraitCacheEntry> {
  /** Set when one card was shared. */
  shareCurrentFieldCode?: string
  /** The filter summary of a shared portrait, for viewers without a session. */
  filterList?: string[]
  /** The data board's time field and range. */
  ptimeType?: string
  pdate?: string[]
}
/**
 * The ids that go along with the graph queries, the card order when it is read, and the staff
 * list.
 */
export type AuthForm = Pick<PortraitCache, 'tenantId' | 'estateId' | 'currentUserId'>

export interface PortraitGraphQuery extends AuthForm, Pick<PortraitCache, 'groupId' | 'ptimeType' | 'pdate'> {
  unknownSwitch: boolean
  tempCondition: TempCondition
}
export interface PortraitGraph {
  id: string
  fieldCode: string
  fieldName: string
}
interface ContentBody {
  code: string
  value?: string
  count?: number
  path?: string
}
export interface GraphResponse {
  fieldFormat?: number
  fieldCode?: string
  fieldName?: string
  count?: number
  contentBodyList?: ContentBody[] | null
  otherContentBody?: ContentBody | null
}
/**
 * An entry prepared for display. The text in value moves to name and the count moves to value, so
 * { value: '三房', count: 2 } becomes { name: '三房', value: 2 }.
 */
export interface ValueEntry extends Omit<ContentBody, 'value'> {
  name: string
  value: number
}
export interface AiClass {
  name?: string
  count?: number
  value?: number
}
export interface PortraitGraphData extends Omit<GraphResponse, 'contentBodyList'> {
  id?: string
  /** 3 a text field, 2 any other. */
  chartType: 2 | 3
  contentBodyList: ValueEntry[]
  isZn?: boolean
  chartData?: AiClass[]
}
/**
 * The position in the array is the card's place. A card without an entry is still shown, after
 * those that have one.
 */
export interface CardOrderEntry {
  id: string
  fieldName: string
  hasShow: boolean
}

const { CUSTOMER, VORAI: prefix } = servicePrefixes

export const getUnknownSwitch = () => GET<boolean>({ url: `${CUSTOMER}/common/portrait/unknown/get-cache` })
export const saveUnknownSwitch = (unknownSwitch: boolean) =>
  servicePost({
    prefix: CUSTOMER,
    url: '/common/portrait/unknown/save-cache',
    params: { unknownSwitch },
    isFormatParams: true,
  })
/**
 * The key is encoded so that a slash or question mark in it stays inside one path segment.
 * cacheStr holds JSON text, which the caller has to parse.
 */
export const getPortraitCache = (key: string) =>
  GET<{ cacheStr?: string }>({ url: `${CUSTOMER}/out/get-cache/${encodeURIComponent(key)}`, params: { key } })

export const getGraphList = (query: PortraitGraphQuery) =>
  servicePost<{ limit?: number; graphList?: PortraitGraph[] }>({
    prefix,
    url: '/out/graph/list',
    params: { ...query, fromApp: true },
  })
/**
 * Takes the same query as getGraphList, but the counts refer to cards by fieldCode and not by id.
 */
export const getGraphCounts = (query: PortraitGraphQuery) =>
  servicePost<{ fieldCode?: string; count?: number }[]>({
    prefix,
    url: '/out/graph/list/count',
    params: { ...query, fromApp: true },
  })
export const getGraphData = (params: PortraitGraph & PortraitGraphQuery) =>
  servicePost<GraphResponse>({ prefix, url: '/out/graph/card', params })
/**
 * Sends a card's values to be sorted into classes, with a timeout of its own, unlike the other
 * requests here.
 */
export const getAiClasses = (params: {
  fieldCode: string
  fieldName: string
  total: number
  values: ValueEntry[]
}) => POST<{ classes?: AiClass[] }>({ url: `${prefix}/out/graph/intellij-class`, params, timeout: 120_000 })
export const exportGraph = (params: PortraitGraphQuery & PortraitGraphData) =>
  servicePost<string>({ prefix, url: '/out/graph/export', params })

/** Without a toast: the portrait works without an order, and the order page shows the failure itself. */
export const getCardOrder = (params: AuthForm & { groupId?: string }) =>
  serviceGet<CardOrderEntry[]>({ prefix, url: '/out/graph/sort', params, isShowToast: 'none' })
/**
 * Expects the whole list, with hidden cards kept in it as hasShow false, and not just the card
 * that changed.
 */
export const saveCardOrder = (params: { groupId?: string; graphs: CardOrderEntry[] }) =>
  servicePost({ prefix, url: '/graph/sort', params, isFormatParams: true })

/**
 * The two endpoints name their columns differently: id and name for outside viewers, userId and
 * userName otherwise. Both end up as value and name. Without data the list is empty, and a missing
 * name becomes "".
 */
export async function getStaffOptions(params: AuthForm, isOutSide: boolean) {
  const { data } = await GET<{ id?: string; name?: string; userId?: string; userName?: string }[]>({
    url: isOutSide ? '/saas/out/estate/staff' : '/saas/v2/estate/staff',
    params,
  })
  return (data ?? []).map(row => ({
    value: isOutSide ? row.id : row.userId,
    name: (isOutSide ? row.name : row.userName) ?? '',
  }))
}
