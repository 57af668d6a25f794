/** Shows a phone number whole or masked, by the page on top and the tenant's settings. */
import { topRoute } from '@/qv-base/appOnePages'
import { formatPhoneByRegion, maskPhoneMiddle } from '@/utils/phone'
import { getBizConfig } from '@/vorenza/qv-base/utils/gutils'

const vrz = 'qvapp-vrz/qvappPage'
const desk = 'qvapp-reception/receptionPages'

const detailPages = [
  `${desk}/visitorRegister/edit`,
  `${vrz}/pages/customer/editorClues/index`,
  `${vrz}/pages/customer/cluesDetail/index`,
  `${vrz}/pages/customer/customerCluesDetail/index`,
  `${vrz}/pages/clienteleEdit/index`,
  `${vrz}/managerpages/allocation/index`,
  `${vrz}/pages/visitorFollowUp/index`,
  `${vrz}/pages/salesControl/transaction/detail-unocss`,
  `${vrz}/pages/salesControl/transaction/pre-unocss`,
]
const listPages = [
  `${desk}/visitorOrder/reception`,
  `${desk}/visitorRegister/auto`,
  `${desk}/matching/index`,
  `${desk}/matching/repeIndex`,
  `${vrz}/pages/customer/index`,
  `${vrz}/pages/visitorOrder/consultant`,
  `${vrz}/pages/houseSource/index`,
  `${vrz}/pages/mine/index`,
  `${vrz}/managerpages/managerList/index`,
  `${vrz}/managerpages/managerList/teamList`,
  `${vrz}/managerpages/overdueList/index`,
  `${vrz}/managerpages/statistical/index`,
]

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

/**
 * For details, forms and popups, which follow the page they are on. `route` is that page; pass it where a covered
 * page may render again.
 */
export function phoneBlank(phone: unknown, isFull = false, route = topRoute()): string {
  const isMasked =
    !isFull &&
    ((detailPages.includes(route) && !maySeePhones('viewDetail')) ||
      (listPages.includes(route) && !maySeePhones('viewList')))
  return shownPhones(phone, isMasked)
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
