/** Records and lists of customers. */
import { networkType, onNetworkChange } from '@/platform/system'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { userScope } from '@/services/scopedStorage'
import type { TempGroupCondition } from '@/utils/temp-condition'
import type { CardFieldConfig, CopyField, CustomerRecord, PagedList, VorId } from './customer/records'

export * from './customer/forms'
export type * from './customer/records'

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const prefix = `${servicePrefixes.CUSTOMER}/customer`

/** The filter of a temporary group. */
export interface TempCondition {
  groupIds?: string[]
  conditions?: TempGroupCondition[]
  groupName?: string
}

export interface CustomerListQuery {
  page: number
  size: number
  /** Keyword. */
  key?: string
  /** `realId` of a group; "0" is the temporary one, with its `tempCondition`. */
  groupId?: string
  tempCondition?: TempCondition
  /** "ALL" from the global search. */
  type?: string
  /** Where a search sheet asks from. */
  sceneCode?: string
}

export const getCustomerList = (params: CustomerListQuery, options?: Options) =>
  POST<PagedList<CustomerRecord>>({ url: `${prefix}/list`, params, ...options })

/** The fresh row of one customer; no data once the customer is not in the user's list any more. */
export const getCustomerListItem = (params: { id: VorId }, options?: Options) =>
  GET<CustomerRecord | undefined>({ url: `${prefix}/list-item`, params, ...options })

export const customerGroupCount = (params: { groupIds: string[]; tempCondition: TempCondition }) =>
  POST<{ groupCounts?: Record<string, number> }>({
    url: `${prefix}/group-count`,
    params,
  })

export const getCardFields = (options?: Options) =>
  GET<CardFieldConfig[]>({ url: `${prefix}/list-page/config`, ...options })

export const saveCardFields = (cards: CardFieldConfig[]) =>
  POST({ url: `${prefix}/list-page/config`, params: { cards }, isFormatParams: true })

/** Told once after the project has changed its card fields. */
export const getTemplateChange = () =>
  GET<{ title?: string; swiperList?: string[] }>({
    url: `${prefix}/list-page/template-change`,
  })

/** Rejects on failure; `token` of a shared link. */
export const getCustomerDetail = (vorId: VorId, { token, ...options }: Options & { token?: string } = {}) =>
  GET<CustomerRecord>({
    url: `${prefix}/detail/${encodeURIComponent(vorId)}`,
    params: { vorId, token },
    ...options,
  })

export const setCustomerFollow = (params: { vorId: VorId; follow: boolean }) =>
  POST({ url: `${prefix}/follow`, params })

export const setCustomerValid = (params: { vorId: VorId; valid: boolean }) =>
  POST({ url: `${prefix}/valid`, params })

/** The customer in plain words, field by field. */
export const getCopyTagSettings = (params: { vorId: VorId }) =>
  GET<CopyField[]>({ url: `${prefix}/copy-tag`, params })

/** Whether a field is part of the text that "复制白描" copies. */
export const setCopyFieldShow = (params: { id: string; hasShow: number }) =>
  POST({ url: `${prefix}/copy-tag/show`, params })

/** A call that was begun, to a customer or to a clue. Made without a network, it is recorded once there is one. */
export async function createPhoneFollowRecord(
  params: { vorId: VorId } | { clueId: string },
  options?: Options,
) {
  const owner = userScope()
  if ((await networkType()) === 'none')
    await new Promise<void>(done => {
      const stop = onNetworkChange(({ connected }) => {
        // The call belongs to the user and the project that it was made in.
        if (!connected || userScope() !== owner) return
        stop()
        done()
      })
    })
  return POST({ url: `${servicePrefixes.CUSTOMER}/follow/phone-record`, params, ...options })
}

/** What the strip of counters over the customer's page shows. */
export type NotifyCounters = Record<
  'todo' | 'comment' | 'viewNum' | 'updateNum' | 'collaborateMember',
  number
>
export const getNotifyCounters = (params: { vorId: VorId }) =>
  GET<NotifyCounters>({
    url: `${servicePrefixes.CUSTOMER}/notify/counters`,
    params,
  })
