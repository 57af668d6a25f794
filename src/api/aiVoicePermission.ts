/*
 * Logs one usage event, then fetches the codes from the service of the running edition.
 */
import { isLunexEdition } from '@/config/baseUrl'
import { pageStack } from '@/platform/pages'
import { GET, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { safeCustomReport } from '@/qv-base/utils/logs'

/** The user's permission codes in the current project, for `setCardPermission`. */
export function getAivoicePermission(params: object = {}, options: HttpRequestOptions = {}) {
  // Sent before the request, so failed calls count too; an empty page stack gives 'notpage'.
  safeCustomReport(
    { eventType: 'button_click' },
    { page_url: pageStack().at(-1)?.route ?? 'notpage', button_title: 'aivoice_permission调用次数' },
  )
  const prefix = isLunexEdition() ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT
  // Spread last: a key in `options` replaces the same one here.
  return GET<string[]>({ url: `${prefix}/permission`, params, ...options })
}
