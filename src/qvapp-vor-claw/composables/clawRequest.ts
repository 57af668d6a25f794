import type { HttpAnswer } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { getEstateInfoSync } from '@/qv-base/utils/store'

export const clawServiceBase = servicePrefixes.VORCLAW
export const clawJsonHeaders = { 'Content-Type': 'application/json' }

/** Workspace requests neither toast nor reject; the caller checks the response. */
export const quietly = { isReject: false, isShowToast: 'none' } as const

export const currentProjectId = () => String(getEstateInfoSync().id ?? '').trim()

export const uniqueId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')

export type ClawAnswer<T> = HttpAnswer<T | null | undefined> & {
  ok?: boolean
  message?: string
  statusCode?: number
}

/** Returns the data of a successful response. Otherwise throws the server's message, else `fallback`. */
export function checkAnswer<T>(answer: ClawAnswer<T>, fallback: string) {
  const { error, ok, code, msg, message, statusCode, data } = answer
  if (!error && ok !== false && (code == null || Number(code) === 0)) return data
  throw Object.assign(new Error(error || msg || message || fallback, { cause: answer }), {
    code,
    statusCode,
    data,
  })
}
