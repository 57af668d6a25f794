export const isFullPhone = (phone: string) => /^1[3-9]\d{9}$/.test(phone)

/** The known ends of a masked or incomplete number, and how many digits lie between them. */
export function parsePhoneMissingInfo(phone: string) {
  if (!phone) return { prefix: '', suffix: '', missingCount: 0 }
  const [first, last] = [phone.indexOf('*'), phone.lastIndexOf('*')]
  if (first >= 0)
    return { prefix: phone.slice(0, first), suffix: phone.slice(last + 1), missingCount: last - first + 1 }
  // A short number gives each of its digits once.
  const [prefix, suffix] = [phone.slice(0, 3), phone.slice(3).slice(-4)]
  return { prefix, suffix, missingCount: Math.max(0, 11 - phone.length) }
}
