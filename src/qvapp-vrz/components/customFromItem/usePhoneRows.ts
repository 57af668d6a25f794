import { computed, inject, type InjectionKey, ref, shallowRef, watch } from 'vue'
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { masked } from '@/platform/masked'
import { hideKeyboard } from '@/platform/screen'
import { isOk } from '@/qv-base/http/http'
import { checkPhoneByAreaCode, mayBeginWithCode, readPhone } from '@/utils/phoneWay'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { customerCrmApi } from '../../util/api/crm'
import { customerCenterApi } from '../../util/api/customerCenter'
import type { CustomerDetail } from '../../util/api/records'
import { robGuest } from '../customerActions/actionSteps'
import type { CustomerSwitch, PhoneEntry } from './fields'
import { emptyPhoneRow, fullPhone, joinPhones, splitPhones } from './phoneRows'
import { type FieldProps, useField } from './useField'

export interface PhoneFieldProps extends FieldProps {
  isHaveManyPhone?: boolean
  /** Report mode: numbers are not checked. */
  isReport?: boolean
  isNeedCheckPermit?: boolean
  /** Loads the existing customer into the form; it is awaited. */
  callBack?: (customer: CustomerSwitch) => unknown
  /** The customer's deal state, shown beside the number. */
  cusStatusObj?: { stateDesc?: string; colorColde?: string } | null
}

/** A form may provide a set that collects the typed numbers that no customer had. */
export const freeNumbersKey: InjectionKey<Set<string>> = Symbol('free numbers')

/** One timer for all phone fields: a newer switch cancels a pending rebuild. */
let rebuildTimer: ReturnType<typeof setTimeout> | undefined

/** The rows live in the record's `selectCodeArr`, and `fieldValue` always holds them joined. */
export function usePhoneRows(props: PhoneFieldProps) {
  const base = useField(props)
  const { field, rules, editable } = base
  const rows = computed(() => field.value.selectCodeArr ?? [])
  const found = shallowRef<{ customer: CustomerDetail; row: PhoneEntry }>()
  /** Stored numbers, and typed ones that are looked up already: a change and the blur after it ask once. */
  let settled = new Set<string>()
  const freeNumbers = inject(freeNumbersKey, undefined)

  const markAreaCode = (code: string) => rules.value.marksAreaCode && (field.value.selectCode = code)

  function build() {
    if (props.isDeatil) return
    field.value.selectCodeArr = splitPhones(field.value.fieldValue, !!field.value.enableEdit)
    settled = new Set(rows.value.map(fullPhone))
    markAreaCode(rows.value.at(-1)!.areaCode)
  }
  watch([field, editable, () => props.isDeatil], build, { immediate: true })

  const store = () => void (field.value.fieldValue = joinPhones(rows.value))
  // The page may set the value itself, for instance when it picks another buyer.
  watch(
    () => field.value.fieldValue ?? '',
    value => value !== joinPhones(rows.value) && build(),
  )

  function change(row: PhoneEntry, changes: Partial<PhoneEntry>) {
    Object.assign(row, changes)
    store()
  }

  function refuse(row: PhoneEntry, message?: string) {
    if (message) showToast(message)
    change(row, { phone: '' })
  }

  async function check(row: PhoneEntry) {
    if (!row.phone || props.isReport || field.value.colName !== 'phone') return
    const phone = fullPhone(row)
    if (rows.value.some(other => other !== row && fullPhone(other) === phone)) return refuse(row, '重复号码')
    if (!checkPhoneByAreaCode(row.phone, row.areaCode) || settled.has(phone)) return
    settled.add(phone)
    const ask = () => customerCrmApi.checkPhone(phone).catch(() => undefined)
    const response = await (rules.value.checksPhoneOnInput ? masked('正在查重中', ask) : ask())
    const customer = response && isOk(response.code) ? response.data : undefined
    const exists = !!(customer?.oppId || customer?.cusId)
    if (exists || !isOk(response?.code)) settled.delete(phone)
    else freeNumbers?.add(phone)
    // The number may stand in another row by now, which hasn't been looked up again.
    const holder = rows.value.find(one => fullPhone(one) === phone)
    if (!exists || !holder) return
    if (holder === rows.value[0]) found.value = { customer, row: holder }
    else refuse(holder, '重复客户')
    hideKeyboard()
  }

  function dismiss() {
    if (found.value) refuse(found.value.row)
    found.value = undefined
  }

  async function switchToFound() {
    const { oppId, cusId } = found.value!.customer
    found.value = undefined
    await props.callBack?.({ oppId, cusId, title: '完善资料' })
    clearTimeout(rebuildTimer)
    rebuildTimer = setTimeout(build, 200)
  }

  async function robFound() {
    if (await robGuest(found.value!.customer)) await switchToFound()
    else dismiss()
  }

  const needsPermit = computed(() => rules.value.phonePermits && props.isNeedCheckPermit)
  const permit = ref({ add: true, remove: false })

  async function refreshPermit() {
    const { roleCode, estateId } = getCurrentIdsSync()
    if (props.isDeatil || !needsPermit.value || roleCode !== 'ZYGW') return
    const response = await customerCenterApi.getClientBtnPermit({ estateId }).catch(() => undefined)
    if (!response) return
    const flags = response.data?.multiphonePermit
    permit.value = { add: flags?.enableFlag === true, remove: flags?.deleteEnableFlag === true }
  }
  void refreshPermit()
  useEvent('authConfigRefresh', refreshPermit)

  return {
    ...base,
    rows,
    found,
    canAdd: computed(
      () => props.isHaveManyPhone && permit.value.add && (editable.value || rules.value.phonePermits),
    ),
    canDeletePhone: computed(() => !needsPermit.value || permit.value.remove),
    type(row: PhoneEntry, typed: string) {
      const read = readPhone(typed, row.areaCode, row.phone)
      const isOneMore = read.areaCode === row.areaCode && read.phone.length === row.phone.length + 1
      const isInside = isOneMore && !typed.startsWith(row.phone)
      // Deals are saved without a check, so a whole number takes no digit in its middle there either.
      if (field.value.colName !== 'phone' && isInside && checkPhoneByAreaCode(row.phone, row.areaCode)) return
      if (read.areaCode !== row.areaCode) markAreaCode(read.areaCode)
      change(row, read)
      // The check takes the keyboard away, so a number that may go on is checked when the input is left.
      if (rules.value.checksPhoneOnInput && !mayBeginWithCode(row.phone)) void check(row)
    },
    // Closing the keyboard for the popup blurs the input, which must not ask again.
    leave: (row: PhoneEntry) => void (found.value || check(row)),
    setAreaCode(row: PhoneEntry, areaCode: string) {
      change(row, { areaCode, phone: '' })
      markAreaCode(areaCode)
    },
    add: () => void rows.value.push(emptyPhoneRow()),
    remove(row: PhoneEntry) {
      const others = rows.value.filter(other => other !== row)
      field.value.selectCodeArr = others.length ? others : [emptyPhoneRow()]
      store()
    },
    dismiss,
    switchToFound,
    robFound,
  }
}
