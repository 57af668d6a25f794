/** What a phone check puts to the user, and how a customer's stored phone enters the form. */
import type { Outcome } from '@/composables/useSave'
import { areaOf, isFullWay, resolvePhoneWay, type PhoneState } from '@/utils/phoneWay'
import type { VisitorMatchCustomer } from './api'

/** What a button does. In a list of customers one may be ticked. */
type Answer = (ticked?: VisitorMatchCustomer) => Outcome | Promise<Outcome>

export interface MatchPrompt {
  type: 'OWNER_CONSULTANT' | 'PHONE_EXIST' | 'PHONE_SIMILAR' | 'PHONE_VISIT' | 'PHONE_VISIT_SUB'
  title: string
  cancelText: string
  confirmText: string
  isBtnRow: boolean
  isShowConfirmBtn: boolean
  list: VisitorMatchCustomer[]
  cancel?: Answer
  confirm?: Answer
}

const prompt = (
  type: MatchPrompt['type'],
  title: string,
  [cancelText, confirmText]: [string, string],
  more: Partial<MatchPrompt> = {},
): MatchPrompt => ({
  type,
  title,
  cancelText,
  confirmText,
  isBtnRow: true,
  isShowConfirmBtn: true,
  list: [],
  ...more,
})

/** The prompt for a customer who belongs to somebody else; nothing for the user's own. */
export function conflictPrompt(customer: VisitorMatchCustomer, selfId: unknown, { isPrecise = false } = {}) {
  const isOther = (id: unknown) => Boolean(id) && String(id) !== String(selfId)
  const name = customer.user?.name ?? ''
  if (isOther(customer.userId))
    return prompt('OWNER_CONSULTANT', `查询到该客户的归属销售为${name}`, ['取消', '确认并继续创建'])
  if (isOther(customer.user?.id))
    return prompt('PHONE_EXIST', `查询到手机号的主销为${name}`, ['我为辅销', '创建新客户'], {
      isShowConfirmBtn: !isPrecise,
    })
  return undefined
}

export const similarPrompt = (list: VisitorMatchCustomer[]) =>
  prompt('PHONE_SIMILAR', '该手机号疑似相同', ['是，合并为一位客户', '否，创建新客户'], {
    list,
    isBtnRow: false,
  })

/** Only the main salesperson is offered the earlier visit of the day. */
export const sameDayPrompt = (isMainSaler: boolean) =>
  isMainSaler
    ? prompt('PHONE_VISIT', '该客户当天已有来访单', ['继续创建', '查看来访单'])
    : prompt('PHONE_VISIT_SUB', '该客户当天已有来访单', ['继续创建', '暂不创建'])

/** The stored area goes first: the digits alone can't tell Hong Kong from Macau or Taiwan. */
export function areaAndWayOf(phone: string, storedAreaCode?: string) {
  const { internationalAreaCode, wayLabel } = resolvePhoneWay(phone, { stored: true })
  const areaCode = areaOf(storedAreaCode)?.internationalAreaCode || internationalAreaCode || '0086'
  return { areaCode, wayLabel }
}

/** A whole number is worth more than a masked one. */
export function mergedPhone(customerPhone: string | undefined, formPhone: string) {
  const isWhole = (phone = '') => /^\d+$/.test(phone)
  return isWhole(customerPhone) && !isWhole(formPhone) ? customerPhone! : formPhone
}

export function phoneCheckFields({ value, way, area }: PhoneState) {
  const phone = value.trim()
  const [, start, end] = /^(\d*)\*+(\d*)$/.exec(phone) ?? []
  return {
    phone,
    phonePrefix: start?.length,
    phoneSuffix: end?.length,
    isFullPhone: (!way || isFullWay(way)) && !phone.includes('*'),
    internationalAreaCode: area.internationalAreaCode,
  }
}
