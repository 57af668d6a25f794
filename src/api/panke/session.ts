/** What the review session on a customer's page asks of the server, beside its submission. */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from '../customerApi'

const prefix = servicePrefixes.PANKE
const isShowToast = 'none'

/** Exactly false: a session starts by itself as soon as the user opens a customer. */
export const getPankeStartPermission = () =>
  serviceGet<boolean>({ prefix, url: '/panke/sop/v2/start-permission' })

/** The level that the sales manager gave the customer last. */
export const getSalesManagerIntentLevel = (params: { vorId: VorId }) =>
  serviceGet<{ salesManagerIntentLevel?: string }>({
    prefix,
    url: '/panke/sop/v2/sales-manager-intent-level',
    params,
    isShowToast,
  })

export type PankeOperation = '开启盘客' | '结束盘客' | '普通盘客转语音盘客'
/** Silent, because it also follows submissions that must not show any message. */
export const reportPankeOperationRecord = (params: { vorId: VorId; operation: PankeOperation }) =>
  servicePost({ prefix, url: '/panke/sop/v2/operation-record', params, isShowToast })

/** Rejects when the user may not open the customer's review records. */
export const checkPankeRecord = (params: { vorId: VorId }) =>
  GET({ url: `${prefix}/app/panke/vor/customer/panke-record`, params })
