/** The saved filters that the customer list shows as groups, and the portrait cache. */
import { DELETE, GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { TempGroupCondition } from '@/utils/temp-condition'
import type { TempCondition } from './customerApi'

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const prefix = `${servicePrefixes.CUSTOMER}/customer-group`

export interface CustomerGroup {
  id: string
  /** What the customer list filters by. */
  realId: string
  groupName: string
  /** 1: made by the user. */
  ilk?: number
  /** Pinned as an entrance. */
  appTopupFlag?: boolean | number
  description?: string
}

export interface CustomerGroups {
  allGroups?: CustomerGroup[]
  pinGroups?: CustomerGroup[]
  sideGroups?: CustomerGroup[]
}

export const getCustomerGroups = (params: { allGroups?: boolean } = {}, options?: Options) =>
  GET<CustomerGroups>({ url: `${prefix}/list`, params, ...options })

/** `rule` is JSON text that holds the group's `conditions`. */
export const getCustomerGroupDetail = (params: { id: string }, options?: Options) =>
  GET<{ id?: string; groupName?: string; rule?: string }>({
    url: `${prefix}/detail`,
    params,
    ...options,
  })

export const deleteCustomerGroup = (id: string) => DELETE({ url: `${prefix}/${encodeURIComponent(id)}` })

export const renameCustomerGroup = (params: { id: string; groupName: string }) =>
  POST({ url: `${prefix}/rename`, params, isFormatParams: true })

/** The page says itself when it fails. */
export const sortCustomerGroups = (groups: { id: string; sort: number }[]) =>
  POST({ url: `${prefix}/sort`, params: { groups }, isShowToast: 'none' })

export const pinCustomerGroup = (params: { groupId: string; groupName: string }) =>
  POST({ url: `${prefix}/top-up`, params })

export const unpinCustomerGroup = (groupId: string) =>
  DELETE({ url: `${prefix}/top-up/${encodeURIComponent(groupId)}`, params: { groupId } })

/** What the portrait page reads back by its key, as JSON text in `cacheStr`. */
export interface PortraitCacheEntry {
  title: string
  tenantId?: string
  estateId?: string
  currentUserId?: string
  tempCondition: TempCondition
  groupId: string
  isChange: boolean
  actionInfo: Record<string, unknown>
}

export const customerPortraitCache = (params: {
  tenantId?: string
  estateId?: string
  currentUserId?: string
  hasExpireControl: boolean
  cacheStr: string
}) =>
  POST<{ key: string }>({ url: `${servicePrefixes.CUSTOMER}/out/save-cache`, params, isFormatParams: true })

/** An option of a condition; in trees with `children`. */
export interface ConditionOption {
  value: any
  name: string
  /** Of a tree's node. */
  path?: string | null
  children?: ConditionOption[]
  status?: number
}

/** A field by which customers can be filtered. */
export interface ConditionField {
  filedCode: string
  filedName: string
  /** In place of `filedCode`. */
  fieldCode?: string
  className?: string
  /** 1 one option, 2 several, 3 text, 4 texts, 5 time, 6 range, 7 number, 8 and 9 one or several of a tree. */
  fieldFormat: number
  /** 0 or false: the field is offered only while a stored condition uses it. */
  fieldStatus?: number | boolean
  values?: ConditionOption[]
  supportOther?: boolean | number
}

export interface ConditionClass {
  classId: string
  className: string
  conditions: ConditionField[]
}

const customer = servicePrefixes.CUSTOMER

/** All fields in one list. The data board names whose they are. */
export const getConditionFields = (
  params: { tenantId?: string; estateId?: string; currentUserId?: string } = {},
  options: { isShowToast?: 'none' } = {},
) =>
  serviceGet<{ conditions?: ConditionField[] }>({
    prefix: customer,
    url: '/customer-group/conditions',
    params,
    ...options,
  })

export const getConditionClasses = () =>
  serviceGet<ConditionClass[]>({ prefix: customer, url: '/customer-group/conditions-by:class' })

/** true: the fields of these conditions still exist. */
export const checkTempConditions = (conditions: TempGroupCondition[]) =>
  servicePost<boolean>({
    prefix: customer,
    url: '/customer-group/conditions/temp:check',
    params: conditions,
  })

interface GroupRule {
  groupName: string
  rule: { conditions: TempGroupCondition[] }
}

/** Tells the server which filter is in force. */
export const saveTempGroup = (params: GroupRule & { groupIds: string[] }) =>
  servicePost({ prefix: customer, url: '/customer-group/temp-group', params, isFormatParams: true })

/** Returns the group's id. */
export const saveCustomerGroup = (params: GroupRule & { id: string }) =>
  servicePost<string>({ prefix: customer, url: '/customer-group/save', params, isFormatParams: true })
