import { getThirdAuthProjectInfo, getThirdResoureTag, getToken } from '@/qv-base/utils/store'
import type { SseOptions, SseRequest } from '@/utils/sse'

/** The request of a stream component: what the caller gives, and the marks of a session from an outside system. */
export function streamRequest(
  url: string,
  { method, headers, body, endsInSilence }: SseOptions = {},
): SseRequest {
  const project = getThirdAuthProjectInfo()
  const token = getThirdResoureTag() && getToken()
  return {
    url,
    method: method?.toUpperCase() || 'GET',
    headers: {
      Accept: 'text/event-stream',
      'Cache-Control': 'no-cache',
      ...headers,
      ...(project && { 'X-Project': project }),
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: body === undefined || body === null ? undefined : JSON.stringify(body),
    endsInSilence,
  }
}
