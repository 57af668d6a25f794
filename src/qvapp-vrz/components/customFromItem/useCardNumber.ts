/*
 * Keeps a certificate's number normalised in the record and asks the customer centre who else
 * holds it. Typing clears the warning; a check sets it again from the answer. Forms whose rules
 * have checksCardNo off just store the trimmed number.
 */
import { isOk } from '@/qv-base/http/http'
import { firstNumber } from '@/utils/phone'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { customerCenterApi, type SimpleCustomerInfo } from '../../util/api/customerCenter'
import { normaliseCardNo } from './fields'
import { type FieldProps, useField } from './useField'

/**
 * The pattern needs eleven plain digits, so a number that is already masked passes through
 * unchanged.
 */
export function cardRepeatText({ cusName, cusPhone }: SimpleCustomerInfo) {
  const phone = firstNumber(cusPhone)
    .replaceAll('#', '*')
    .replace(/^(\d{3})\d+(\d{4})$/, '$1****$2')
  return `与【${[cusName, phone].filter(Boolean).join('-') || '该客户'}】证件号重复。`
}

/** A certificate's type and number, with an advisory warning when another customer holds the number. */
export function useCardNumber(props: FieldProps & { currentOppId?: string | number }) {
  const base = useField(props)
  const { field, rules } = base
  const current = () => normaliseCardNo(field.value.fieldValue, field.value.cardNo)

  function warn(holder: SimpleCustomerInfo | null) {
    field.value.cardRepeatText = holder ? cardRepeatText(holder) : ''
    field.value.cardRepeatInfo = holder
  }

  function setNumber(typed: string) {
    field.value.cardNo = typed.trim()
    if (!rules.value.checksCardNo) return
    field.value.cardNo = current()
    warn(null)
  }

  async function check() {
    if (!rules.value.checksCardNo) return
    setNumber(current())
    const cardNo = current()
    const { estateId } = getCurrentIdsSync()
    if (!cardNo || !estateId) return
    const response = await customerCenterApi
      .getSimpleCustomerInfo({ estateId, cardNo })
      .catch(() => undefined)
    // The type or number may have changed during the request, and an answer for the old number
    // must not mark the new one.
    if (current() !== cardNo) return
    // A failed request counts as no holder, so it never blocks the user with a warning.
    const holder = (response && isOk(response.code) && response.data) || {}
    const isCustomer = holder.cusName || holder.cusPhone || holder.cardNo
    // Without a current id nobody counts as the customer being edited; otherwise a holder lacking
    // an oppId would match an empty one.
    const isSelf = props.currentOppId && String(holder.oppId ?? '') === String(props.currentOppId)
    warn(isCustomer && !isSelf ? holder : null)
  }

  function setType(type: string) {
    field.value.fieldValue = type
    return check()
  }

  return { ...base, setNumber, setType, check }
}
