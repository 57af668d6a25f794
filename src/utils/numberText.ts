/** What a number field keeps of typed text: digits and one point. */
export const tidyDecimal = (typed: string): string =>
  typed
    .replace(/。/g, '.')
    .replace(/[^\d.]/g, '')
    .replace(/^(\d*\.\d*).*$/, '$1')

export function sizeText(bytes: number): string {
  if (bytes < 1024) return bytes ? `${bytes}B` : '0KB'
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${Math.round(kilobytes)}KB` : `${(kilobytes / 1024).toFixed(1)}MB`
}
