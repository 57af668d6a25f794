/** What a number field keeps of typed text: digits and one point. */
export const tidyDecimal = (typed: string): string =>
  typed
    .replace(/。/g, '.')
    .replace(/[^\d.]/g, '')
    .replace(/^(\d*\.\d*).*$/, '$1')
