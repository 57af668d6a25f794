/**
 * Sends a read before the code that needs it runs, which saves a round trip on a mobile network. The same request, made
 * later on the same page, receives this response once, so that code stays as it is.
 */
import type { Task } from '@/platform/http'
import { topPage } from '@/platform/pages/stack'
import { getEstateInfoSync, getToken } from '../utils/store'

/** ms. An older response is requested anew. */
const life = 10_000
const responses = new Map<string, Task<any>>()
let isAsking = false
export const isAskingAhead = () => isAsking

/** Each function makes one request that only reads. Its own promise never settles. */
export function askAhead(...asks: (() => unknown)[]): void {
  isAsking = true
  try {
    for (const ask of asks) void ask()
  } finally {
    isAsking = false
  }
}

/** Another page may read the same record after a change. The token stays the same in another project. */
const keyOf = (request: unknown[]) =>
  JSON.stringify([topPage()?.entry.id, getToken(), getEstateInfoSync().id, request])

/** `request`: what tells one request from another. Returns the promise that never settles. */
export function keepAhead(request: unknown[], response: Task<any>): Promise<never> {
  const key = keyOf(request)
  const forget = () => void (responses.get(key) === response && responses.delete(key))
  responses.set(key, response)
  response.then(() => setTimeout(forget, life), forget)
  return new Promise(() => {})
}

export function takeAhead(request: unknown[]): Task<any> | undefined {
  if (!responses.size) return
  const key = keyOf(request)
  const response = responses.get(key)
  responses.delete(key)
  return response
}
