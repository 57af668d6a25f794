export const isFullPhone = (phone: string) => /^1[3-9]\d{9}$/.test(phone)

/** The known ends of a masked or incomplete number, and how many digits lie between them. */
export function parsePhoneMissingInfo(phone: string) {
  if (!phone) return { prefix: '', suffix: '', missingCount: 0 }
  const [first, last] = [phone.indexOf('*'), phone.lastIndexOf('*')]
  return first < 0
    ? { prefix: phone.slice(0, 3), suffix: phone.slice(-4), missingCount: 4 }
    : { prefix: phone.slice(0, first), suffix: phone.slice(last + 1), missingCount: last - first + 1 }
}
