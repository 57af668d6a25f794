/** What the user reads when a request got no response. */
export const offlineText = '网络开小差～'

const hasChinese = (text: string) => /[\u4e00-\u9fff]/.test(text)

/**
 * The text to show for a failure: the server's message, or `fallback` when there is none.
 * Technical messages of thrown errors ("Cannot read properties of null") never reach the screen.
 */
export function failureText(thrown: unknown, fallback = '加载失败'): string {
  const { msg, message } = (thrown ?? {}) as { msg?: unknown; message?: unknown }
  const text = typeof thrown === 'string' ? thrown : msg || message
  if (typeof text !== 'string' || !text) return fallback
  // Streams, uploads and downloads fail in the platform layer without passing the HTTP client.
  if (text.startsWith('request:')) return offlineText
  return thrown instanceof Error && !hasChinese(text) ? fallback : text
}
