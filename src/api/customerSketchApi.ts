/** The AI's written overview of a customer. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost, type ServiceAnswer } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customer/records'
import type { CommentRecord } from './customerCommentApi'

const prefix = servicePrefixes.CUSTOMER
const stage = '/panke/new/sop/two/stage'

export interface CustomerSketch {
  sketch?: string | null
  /** The same text with tappable profile values. */
  highlightingSketch?: string | null
}

export const getCustomerSketch = (params: { vorId: VorId }) =>
  serviceGet<CustomerSketch>({ prefix, url: '/customer/sketch', params })
export const getTwoStageSketch = (params: { vorId: VorId }) =>
  serviceGet<CustomerSketch>({ prefix: servicePrefixes.PANKE, url: `${stage}/sketch`, params })

/** The server returns either the sketch record or just the new text. */
export async function regenerateCustomerSketch(params: {
  vorId: VorId
}): Promise<ServiceAnswer<CustomerSketch>> {
  const response = await servicePost({ prefix, url: '/customer/sketch/regenerate', params })
  return typeof response.data === 'string' ? { ...response, data: { sketch: response.data } } : response
}

/** 1 being generated, 0 nothing generated. `type`: 1 the sketch, 2 focus points, 3 resistance points. */
export const getCustomerSketchStatus = (params: { type: number; customerId: string; vorId: VorId }) =>
  GET<number>({ url: `${prefix}/customer/sketch/status`, params, isShowToast: 'none' })

/** These requests take the `vorId` as `customerId`. */
const create = (path: string) => (params: { customerId: VorId }) =>
  POST({ url: `${prefix}/customer/${path}/create`, params })
export const createByVorId = {
  createWhileDesApi: create('sketch'),
  createFocusApi: create('focus'),
  createResistanceApi: create('resistance'),
}

export const getTwoStageFieldComments = (vorId: VorId, fieldId: string) =>
  GET<CommentRecord[]>({ url: `${servicePrefixes.PANKE}${stage}/field/list`, params: { vorId, fieldId } })
