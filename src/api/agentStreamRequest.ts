import { BaseUrlOem } from '@/config/baseUrl'
import { getToken } from '@/qv-base/utils/store'
import type { SseOptions } from '@/utils/sse'

/** The options of a signed-in stream request to one of the agent services. */
export function agentStreamRequest(
  body?: unknown,
  headers: Record<string, string> = {},
  method = 'POST',
): SseOptions {
  const token = getToken()
  const verb = method.toUpperCase() || 'POST'
  return {
    method: verb,
    headers: {
      Accept: 'text/event-stream',
      'Cache-Control': 'no-cache',
      'Content-Type': 'application/json; charset=utf-8',
      'x-platform-client': BaseUrlOem.sourcePlatform.toLowerCase(),
      'x-auth-token': token,
      ...headers,
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    ...(verb !== 'GET' && { body }),
  }
}

export const agentRejoinRequest = (lastEventId?: string) =>
  agentStreamRequest(undefined, lastEventId ? { 'Last-Event-ID': lastEventId } : {}, 'GET')
