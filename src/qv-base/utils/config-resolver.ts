/** Fills {cfg_...} in texts that the servers configure. */
import { reportError } from '@/platform/log'
import { getEstateInfoSync, getLoginInfoSync, getRoleInfoSync } from './store'

type Values = Record<string, unknown>

/** Of the session, read at each call. */
export function entrancePlaceholders(): Record<string, string> {
  const { userinfo, tenant } = getLoginInfoSync()
  const { estateRole, tenantRole } = getRoleInfoSync()
  const cfg_role_code = estateRole?.roleCode || 'supperAdmin'
  return {
    cfg_tenantId: String(tenant?.id ?? ''),
    cfg_phone: String(userinfo?.phone ?? ''),
    cfg_estateId: String(getEstateInfoSync().id ?? ''),
    cfg_role_code,
    cfg_roleCode: tenantRole?.roleCode || cfg_role_code,
  }
}

/**
 * In a text every placeholder that has a value is replaced, the others stay. In a record a value that is one
 * placeholder becomes its value, or the empty text.
 */
export function resolveConfigParams<T>(value: T, extras: Values = {}): T {
  const values: Values = { ...entrancePlaceholders(), ...extras }
  const fill = (text: string) =>
    text.replace(/\{(cfg_[^}]+)\}/g, (written, key) => String(values[key] || written))
  if (typeof value === 'string') return fill(value) as T
  if (!value || typeof value !== 'object' || Array.isArray(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, one]) => {
      const key = typeof one === 'string' && /^\{(cfg_.*)\}$/.exec(one)?.[1]
      return [name, key ? values[key] || '' : one]
    }),
  ) as T
}

export function parseCardCustomParams(text: string | undefined, extras: Values = {}): any {
  if (!text) return {}
  try {
    return resolveConfigParams(JSON.parse(text), extras)
  } catch (error) {
    reportError('custom parameters', error, text)
    return {}
  }
}
