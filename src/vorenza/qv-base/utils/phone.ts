/** Shows a phone number whole or masked, by the page's declaration and the tenant's settings. */
import { usePage } from '@/platform/pages'
import { formatPhoneByRegion, maskPhoneMiddle } from '@/utils/phone'
import { getBizConfig } from '@/vorenza/qv-base/utils/gutils'

declare module '@/platform/pages/routes' {
  interface PageOptions {
    /**
     * How details, forms and popups on the page show numbers: whole if the tenant's setting of that name allows it, or
     * always. Lists and searches follow "viewList" on every page.
     */
    phones?: 'viewList' | 'viewDetail' | 'whole'
  }
}

/** Whether the tenant lets whole numbers be seen on list or on detail pages. */
export const maySeePhones = (setting: 'viewList' | 'viewDetail') =>
  ['true', '1'].includes(String(getBizConfig()[setting]))

/** Several numbers are joined by ",". */
const shownPhones = (phones: unknown, isMasked: boolean) =>
  String(phones ?? '')
    .split(',')
    .map(text => {
      const number = /\d_\d/.test(text) ? text.split('_')[1] : text
      if (/\d\*+\d/.test(number)) return number
      return isMasked ? maskPhoneMiddle(number) : formatPhoneByRegion(number)
    })
    .join(',')

/** For every row of a list or a search that shows a customer's number, whatever the page. */
export const listPhone = (phone: unknown) => shownPhones(phone, !maySeePhones('viewList'))

/** Whole on every page, whatever the tenant's settings. */
export const wholePhone = (phone: unknown) => shownPhones(phone, false)

/** For details, forms and popups: follows the `phones` option of the page that the component is on. */
export function usePhoneBlank() {
  const { phones = 'viewDetail' } = usePage().options
  return (phone: unknown) => shownPhones(phone, phones !== 'whole' && !maySeePhones(phones))
}

/** How the customer detail shows a number: grouped, or masked whatever the page. */
export function formatDetailPhone(value: unknown, mask = false): string {
  const text = String(value ?? '')
  const number = /\d_\d/.test(text) ? text.split('_')[1] : text
  if (number.includes('*')) return number
  if (mask) return maskPhoneMiddle(number)
  const digits = number.replace(/\s/g, '')
  const groups = { 11: /^(\d{3})(\d{4})(\d{4})$/, 14: /^(\d{5})(\d{3})(\d{3})(\d+)$/ }[digits.length]
  const grouped = (groups ?? /^(\d{5})(\d{3})(\d*)$/).exec(digits)?.slice(1).join(' ').trim()
  return (grouped ?? digits).replace(/^00/, '+')
}
