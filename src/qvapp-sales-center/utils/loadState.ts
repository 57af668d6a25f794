/*
 * Builds the successive states of one asynchronous load as fresh objects instead of changing the
 * old one. Beginning a load raises the request number, and a failure is applied only if it carries
 * the current number, so a late answer to an overtaken request leaves the state untouched.
 */
import { failureText } from '@/qv-base/http/failure'
import { isPermissionDenied } from './checks'

export type LoadStatus =
  | 'IDLE'
  | 'LOADING'
  | 'READY'
  | 'EMPTY'
  | 'PARTIAL'
  | 'ERROR'
  | 'UNAUTHORIZED'
  | 'UNAVAILABLE'
  | 'SOURCE_UNAVAILABLE'
  | 'DISABLED'
  | 'UNCONFIGURED'
  | 'OBSERVING'
  | 'INCOMPLETE'
  | 'FAILED'

/** Replaced whole by each step; only the newest `requestId` may change it. */
export interface LoadState<T> {
  requestId: number
  status: LoadStatus
  data: T | null
  error: string
  period?: string
  reasonCode?: string
}

export const idleLoad = <T>(requestId = 0): LoadState<T> => ({
  requestId,
  status: 'IDLE',
  data: null,
  error: '',
})

/**
 * Starting from a fresh idle state drops the previous data, error and reasonCode.
 */
export const beginLoad = <T>(state: LoadState<T>, period?: string): LoadState<T> => ({
  ...idleLoad<T>(state.requestId + 1),
  status: 'LOADING',
  period,
})

export function failLoad<T>(
  state: LoadState<T>,
  requestId: number,
  failure: unknown,
  fallback: string,
): LoadState<T> {
  if (requestId !== state.requestId) return state
  // The error text stays empty here, as the status alone tells the denial.
  if (isPermissionDenied(failure)) return { ...state, status: 'UNAUTHORIZED', data: null, error: '' }
  return { ...state, status: 'ERROR', data: null, error: failureText(failure, fallback) }
}
