/** Opens the page behind a customer's profile field, as the review service names it. */
import { reportError } from '@/platform/log'
import { POST } from '@/qv-base/http/http'
import { openProductPage } from '@/qv-base/utils/openProductPage'
import { mergeQuery } from '@/utils/query'

export interface FieldTarget {
  /** "open" when absent. */
  action?: 'open' | 'request' | (string & {})
  target?: { url?: string; p?: Record<string, any> } | null
  fieldId?: string
  customerId?: string
  /** The editor closes after saving. */
  isCloseEdit?: unknown
}

/** An answer may name the next target; a chain of them has an end. */
const maxHops = 5

export async function openFieldTarget(call: FieldTarget, hop = 0): Promise<void> {
  const { target, customerId, fieldId, isCloseEdit } = call
  const action = call.action || 'open'
  if (!target?.url) return
  try {
    if (action === 'open') {
      const redirectUrl = mergeQuery(target.url, { ...target.p, customerId, fieldId, isCloseEdit })
      await openProductPage({ redirectUrl, production: 'panke' })
    } else if (action === 'request' && target.url.startsWith('/') && hop < maxHops) {
      const { data } = await POST<FieldTarget>({ url: target.url, params: target.p ?? {} })
      if (data?.target) await openFieldTarget({ ...call, action: data.action, target: data.target }, hop + 1)
    }
  } catch (error) {
    reportError('field target', error)
  }
}
