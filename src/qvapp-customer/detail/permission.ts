import { getAivoicePermission } from '@/api/aiVoicePermission'
import { pankeSopApi } from '@/api/pankeApi'
import { reportError } from '@/platform/log'
import { painted } from '@/platform/screen'
import { userScope } from '@/services/scopedStorage'

export interface Permission {
  /** The project has guided reviews; undefined until the server has answered. */
  hasSop?: boolean
  codes: string[]
}

/** Of each user and project: a page waits for it once, later ones take the last answer at once. */
const known = new Map<string, Permission>()
let asking: { scope: string; answer: Promise<Permission> } | undefined

async function ask(scope: string) {
  const [sop, codes] = await Promise.all([pankeSopApi.hasSopAuth(), getAivoicePermission()])
  const hasSop = sop.error ? known.get(scope)?.hasSop : (sop.data ?? undefined)
  const permission = { hasSop, codes: Array.isArray(codes.data) ? codes.data : [] }
  if (hasSop !== undefined) known.set(scope, permission)
  return permission
}

/** Asks the server; a call while one is under way joins it. */
export function renewPermission(): Promise<Permission> {
  const scope = userScope()
  if (asking?.scope !== scope) {
    // A page that has a last answer is drawn with it first.
    const ready = known.has(scope) ? painted() : Promise.resolve()
    const answer = ready.then(() => ask(scope)).finally(() => (asking = undefined))
    asking = { scope, answer }
  }
  return asking.answer
}

/** The response to the page's own request, for its parts that start later. */
export const latestPermission = async (): Promise<Permission> =>
  (!asking && known.get(userScope())) || renewPermission()

export async function fetchPermission(): Promise<Permission> {
  const answer = renewPermission().catch(error => {
    reportError('permissions', error)
    return { codes: [] }
  })
  return known.get(userScope()) ?? answer
}
