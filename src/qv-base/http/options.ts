import { getDataType } from '@/utils/dataType'

/** Request options; a field of the wrong type or value falls back to its default. */
export interface HttpRequestOptions {
  /** Path after the base, with or without a query. */
  url?: string
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  params?: unknown
  /** The field of `AppConfig` whose value is the base. */
  serverKey?: string
  token?: boolean
  isShowToast?: 'error' | 'success' | 'none'
  errorToastText?: string
  successToastText?: string
  /** A failure rejects (true) or resolves with the response (false). */
  isReject?: boolean
  isShowLoading?: boolean
  loadingMask?: boolean
  loadingText?: string
  /** For a GET that changes something: after a lost answer pages read again what they show. */
  isChange?: boolean
  /** Appends a timestamp to bypass caches. */
  disCache?: boolean
  header?: Record<string, string>
  /** Drops empty parameters; false where an empty text means "cleared". */
  isFormatParams?: boolean
  /** ms */
  timeout?: number
  /** "error" where outside input named the path: a redirect would pass the token on. */
  redirect?: 'follow' | 'error'
}

export type CheckedOptions = Required<HttpRequestOptions>

type Kind = 'string' | 'number' | 'boolean' | 'object' | 'array' | 'file'
type Field = readonly [kinds: Kind | readonly Kind[], otherwise: () => unknown, allowed?: readonly unknown[]]

const schema: Record<keyof HttpRequestOptions, Field> = {
  url: ['string', () => ''],
  method: ['string', () => 'GET', ['GET', 'POST', 'PUT', 'PATCH', 'DELETE']],
  params: [['object', 'file', 'array', 'string', 'number'], () => ({})],
  serverKey: ['string', () => 'vorane'],
  token: ['boolean', () => true],
  isShowToast: ['string', () => 'error', ['error', 'success', 'none']],
  errorToastText: ['string', () => '网络开小差～'],
  successToastText: ['string', () => '请求成功'],
  isReject: ['boolean', () => true],
  isShowLoading: ['boolean', () => false],
  loadingMask: ['boolean', () => false],
  loadingText: ['string', () => '加载中'],
  isChange: ['boolean', () => false],
  disCache: ['boolean', () => true],
  header: ['object', () => ({})],
  isFormatParams: ['boolean', () => true],
  timeout: ['number', () => 60_000],
  redirect: ['string', () => 'follow', ['follow', 'error']],
}

export function checkOptions(given: HttpRequestOptions): CheckedOptions {
  const fields = Object.entries(schema).map(([name, [kinds, otherwise, allowed]]) => {
    const value = given[name as keyof HttpRequestOptions]
    const fits = [kinds].flat().includes(getDataType(value) as Kind) && (!allowed || allowed.includes(value))
    return [name, fits ? value : otherwise()]
  })
  return Object.fromEntries(fields)
}
