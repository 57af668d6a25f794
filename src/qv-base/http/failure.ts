/** What the user reads when a request got no response. */
export const offlineText = '网络开小差～'

/** Whether a server's text may be shown. Texts for developers are in English, or hold code, JSON or a stack trace. */
export const isForUsers = (text: string) =>
  /[\u4e00-\u9fff]/.test(text) && !/exception|traceback|error:|\bat \S+:\d|\bsql\b|\{\s*["']/i.test(text)

/** The record is gone, not for this user or badly addressed: another try can't help. */
export const isRefusal = (thrown: unknown) =>
  ['400', '403', '404'].includes(String((thrown as { code?: unknown } | null)?.code))

/** The request never reached the server, or got no usable response. */
export const isUnanswered = (thrown: unknown) =>
  ['-88', '-98'].includes(String((thrown as { code?: unknown } | null)?.code))

/**
 * What a toast says of a failed request. A server that has answered, though with a text for developers (`devMsg`), is no
 * fault of the network.
 */
export function failureToast(
  answer: { code: unknown; msg?: string; devMsg?: string },
  { method, isChange, errorToastText }: { method: string; isChange?: boolean; errorToastText: string },
) {
  if (answer.msg || !answer.devMsg || isUnanswered(answer)) return answer.msg || errorToastText
  return method === 'GET' && !isChange ? '加载失败' : '操作失败'
}

let unsureChanges = 0
/** How many requests that may change something got no answer. The server may have carried them out all the same. */
export const unsureChangeCount = () => unsureChanges
/** For the HTTP clients. */
export function noteOutcome({ method, isChange }: { method: string; isChange?: boolean }, answer: unknown) {
  if ((method !== 'GET' || isChange) && isUnanswered(answer)) unsureChanges++
}

/** A failure's text as it reads before "，点击重试". */
export const beforeComma = (text: string) => text.replace(/[～。]$/, '')

/** The text to show for a failed request or stream: the server's message, or `fallback` when it has none for users. */
export function failureText(thrown: unknown, fallback = '加载失败'): string {
  const { msg, message } = (thrown ?? {}) as { msg?: unknown; message?: unknown }
  const text = typeof thrown === 'string' ? thrown : msg || message
  if (typeof text !== 'string' || !text) return fallback
  // Streams, uploads and downloads fail in the platform layer without passing the HTTP client.
  if (text.startsWith('request:')) return offlineText
  return isForUsers(text) ? text : fallback
}
