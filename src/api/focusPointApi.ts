/** What matters to a customer and what speaks against buying: made by the AI, and made again on request. */
import { DELETE, GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { AiVoiceCustomerId } from './customer/records'

const stage = `${servicePrefixes.PANKE}/panke/new/sop/two/stage`

/** A point that was taken from a follow-up. */
export const deleteFollowFocus = (params: { id: string; reason?: string }) =>
  DELETE({ url: `${servicePrefixes.FOLLOW}/app/follow/focus`, params, isFormatParams: false })

/** 1 under way, 0 nothing made. `type`: 1 the sketch, 2 focus points, 3 resistance points. */
export const getTwoStageResultStatus = (params: { type: number; customerId: AiVoiceCustomerId }) =>
  GET<number>({ url: `${stage}/result/status`, params, isShowToast: 'none' })

const make = (path: string) => (params: { customerId: AiVoiceCustomerId }) =>
  POST({ url: `${stage}/${path}/create`, params })

export const createByCustomerId = {
  createWhileDesApi: make('sketch'),
  createFocusApi: make('focus'),
  createResistanceApi: make('resistance'),
}
