import { reactive, toRef } from 'vue'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { queryText, type Query } from '@/platform/pages'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { formatDate } from '@/utils/date'
import { areaOf } from '@/utils/phoneWay'
import type { VisitorMatchCustomer, VisitorOrderCreate, VisitorPhoneCheck } from './api'
import { areaAndWayOf, phoneCheckFields } from './matching'
import { useCommunicationTypes } from './useCommunicationTypes'
import { usePortrait } from './usePortrait'

/** What is entered on the visitor order, and the request bodies made from it. */
export function useOrderForm() {
  const form = reactive({
    userId: '',
    minorUserIds: [] as string[],
    /** Empty for a new customer. */
    customerId: '',
    name: '',
    gender: undefined as number | undefined,
    mergeItem: undefined as VisitorMatchCustomer | undefined,
    visitTime: Date.now(),
    isTimeLocked: false,
    visitCount: 1 as number | undefined,
    /** The server knows which visit it is for a known customer. */
    isVisitorTypeHidden: false,
  })
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const communication = useCommunicationTypes(toRef(form, 'userId'))
  const portrait = usePortrait()
  let filledByMatch: { name?: string; gender?: number } = {}
  let ownVisitCount: number | undefined
  /** Of a stored number from an area that the form doesn't offer. */
  let foreignAreaCode = ''
  /** The picked customer has no number yet: the one that is entered is theirs. */
  let lacksNumber = false

  async function initRouteOptions(query: Query) {
    const [id, pickerWay] = [queryText(query, 'id'), queryText(query, 'pickerWay')]
    form.userId = id || String(getUserInfoSync().id ?? '')
    form.isTimeLocked = Boolean(queryText(query, 'timeDisabled'))
    form.visitTime = Number(queryText(query, 'time')) || Date.now()
    const { ways } = phone.value
    phoneEntry.chooseWay(ways[pickerWay ? Number(pickerWay) : id ? 1 : 0] ?? ways[0], { clear: false })
    void portrait.loadFields()
    await phoneEntry.initPhoneConfig()
    phoneEntry.chooseWay(phone.value.way, { clear: false })
  }

  function showPhone(value: string, storedAreaCode?: string) {
    foreignAreaCode = areaOf(storedAreaCode) ? '' : (storedAreaCode ?? '')
    lacksNumber = !value
    const { areaCode, wayLabel } = areaAndWayOf(value, storedAreaCode)
    const keeping = { clear: false, fetch: false }
    phoneEntry.chooseArea(areaCode)
    if (value && !phoneEntry.applyWayConfigByLabel(wayLabel, keeping))
      phoneEntry.chooseWay(undefined, keeping)
    phoneEntry.set(value)
  }

  /** What the user has changed since `before`, by default since the last time, stays. */
  function fillCustomer(
    { name, gender }: VisitorMatchCustomer,
    before: { name?: string; gender?: number } = { name: '', ...filledByMatch },
  ) {
    const stored = { name: name ?? '', gender: gender === '' || gender == null ? undefined : Number(gender) }
    if (form.name === before.name) form.name = stored.name
    if (form.gender === before.gender) form.gender = stored.gender
    filledByMatch = stored
  }

  /** Clears what a match has filled in, and keeps what the user has typed. */
  function forgetCustomer() {
    foreignAreaCode = ''
    lacksNumber = false
    if (form.name === filledByMatch.name) form.name = ''
    if (form.gender === filledByMatch.gender) form.gender = undefined
    if (form.isVisitorTypeHidden) form.visitCount = ownVisitCount
    filledByMatch = {}
    Object.assign(form, { customerId: '', mergeItem: undefined, isVisitorTypeHidden: false })
    portrait.forgetPrefill()
  }

  /** Another number is another customer's. */
  function changeNumber() {
    foreignAreaCode = ''
    if (!lacksNumber) forgetCustomer()
  }

  function hideVisitStatus() {
    if (!form.isVisitorTypeHidden) {
      ownVisitCount = form.visitCount
      form.visitCount = undefined
    }
    form.isVisitorTypeHidden = true
  }

  function checkBody(): VisitorPhoneCheck {
    const fields = phoneCheckFields(phone.value)
    return {
      ...fields,
      internationalAreaCode: foreignAreaCode || fields.internationalAreaCode,
      visitTime: formatDate(form.visitTime, 'YYYY-MM-DD HH:mm:00'),
      visitCount: form.visitCount,
    }
  }

  function createBody(): VisitorOrderCreate {
    const { phone, internationalAreaCode, visitTime, visitCount } = checkBody()
    const { userId, customerId, gender, mergeItem, minorUserIds } = form
    return {
      userId,
      customerId: customerId || undefined,
      mergeItem,
      phone: phone || undefined,
      internationalAreaCode: (phone && internationalAreaCode) || undefined,
      visitTime,
      visitCount,
      name: form.name.trim() || (customerId ? undefined : `客户${phone.slice(-4)}`),
      gender,
      intentLevel: portrait.intentLevel(),
      level2Type: communication.chosen.length ? communication.chosen : undefined,
      minorUserIds,
      tags: portrait.tags(),
    }
  }

  return {
    form,
    phoneEntry,
    communication,
    portrait,
    initRouteOptions,
    showPhone,
    fillCustomer,
    forgetCustomer,
    changeNumber,
    hideVisitStatus,
    checkBody,
    createBody,
  }
}
export type OrderForm = ReturnType<typeof useOrderForm>
