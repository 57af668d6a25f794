/** Scores of receptions, and the points that matter to a customer. */
import { DELETE } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** Empty parameters are sent too. */
export const deleteFocus = (params: { id: string; reason?: string }) =>
  DELETE({ url: `${servicePrefixes.PANKE}/focus/delete-focus`, params, isFormatParams: false })
