import { computed, reactive, shallowRef, toRef } from 'vue'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { queryText, type Query } from '@/platform/pages'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { formatDate } from '@/utils/date'
import { sameId } from '@/utils/ids'
import { isEmpty } from '@/utils/looseFields'
import { areaOf, type PhoneState } from '@/utils/phoneWay'
import type { FieldTag } from '@/utils/portraitFields'
import type { VisitorMatchCustomer, VisitorOrderCreate, VisitorPhoneCheck } from './api'
import { areaAndWayOf, phoneCheckFields } from './matching'
import { useCommunicationTypes } from './useCommunicationTypes'
import { useEntries } from './useEntries'
import { usePortrait } from './usePortrait'

/** Somebody on file whom the order may be for. */
interface OrderCustomer {
  id: string
  name: string
  gender?: number
  /** With its area. Empty for somebody who has none yet: any number may be theirs. */
  number: string
  /** The form may not offer it. */
  areaCode?: string
  tags?: FieldTag[]
  mergeItem?: VisitorMatchCustomer
  /** The number that a customer chosen from the list has replaced. */
  phoneBefore?: PhoneState
}

type KnownCustomer = Omit<OrderCustomer, 'number'>

/**
 * What is entered on the visitor order, and the request bodies made from it. What is on file of the customer lies over the
 * entries and never overwrites them, so it goes and comes back with the customer.
 */
export function useOrderForm() {
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const customers = shallowRef<OrderCustomer[]>([])
  function numberOnForm() {
    const { value, area } = phone.value
    return value && `${area.internationalAreaCode} ${value}`
  }
  /** Another number is another customer's. */
  const customer = computed(() =>
    customers.value.findLast(({ number }) => !number || number === numberOnForm()),
  )

  const entries = useEntries(customer)
  /** As it was entered for the customer, else as it is on file, else as it was last entered. */
  const detail = <T>(field: 'name' | 'gender', start: T) =>
    computed<T>({
      get() {
        const own = entries.own(field)
        if (own) return own.value
        const stored = customer.value?.[field]
        return isEmpty(stored) ? (entries.newest(field)?.value ?? start) : (stored as T)
      },
      set: value => entries.enter(field, value),
    })
  const form = reactive({
    userId: '',
    minorUserIds: [] as string[],
    /** Empty for a new customer. */
    customerId: computed(() => customer.value?.id ?? ''),
    name: detail('name', ''),
    gender: detail<number | undefined>('gender', undefined),
    visitTime: Date.now(),
    isTimeLocked: false,
    /** Only for new customers: the server knows how often the others have come. */
    visitCount: 1,
  })
  const communication = useCommunicationTypes(toRef(form, 'userId'))
  const portrait = usePortrait(customer, entries)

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
    const { areaCode, wayLabel } = areaAndWayOf(value, storedAreaCode)
    const keeping = { clear: false, fetch: false }
    phoneEntry.chooseArea(areaCode)
    if (value && !phoneEntry.applyWayConfigByLabel(wayLabel, keeping))
      phoneEntry.chooseWay(undefined, keeping)
    phoneEntry.set(value)
  }

  /** `phoneNumber` replaces the one on the form. */
  function putCustomer(next: KnownCustomer, phoneNumber?: string) {
    const before = sameId(customer.value?.id, next.id) ? customer.value : undefined
    if (phoneNumber !== undefined) showPhone(phoneNumber, next.areaCode)
    const number = before?.number === '' ? '' : numberOnForm()
    customers.value = [...customers.value.filter(one => one !== before), { ...before, ...next, number }]
  }

  /** Takes the customer off the order, and their number with them. */
  function removeCustomer() {
    const { number, phoneBefore = { ...phone.value, value: '' } } = customer.value ?? {}
    customers.value = customers.value.filter(one => one !== customer.value)
    if (number === numberOnForm()) phone.value = phoneBefore
  }

  function chooseCustomer(chosen: KnownCustomer, phoneNumber: string) {
    if (customer.value?.phoneBefore) removeCustomer()
    // Somebody chosen before who has no number would come back with the next one.
    customers.value = customers.value.filter(one => !one.phoneBefore)
    putCustomer({ ...chosen, phoneBefore: phone.value }, phoneNumber)
  }

  function checkBody(): VisitorPhoneCheck {
    const fields = phoneCheckFields(phone.value)
    const { number, areaCode } = customer.value ?? {}
    return {
      ...fields,
      internationalAreaCode:
        number && areaCode && !areaOf(areaCode) ? areaCode : fields.internationalAreaCode,
      visitTime: formatDate(form.visitTime, 'YYYY-MM-DD HH:mm:00'),
      visitCount: customer.value ? undefined : form.visitCount,
    }
  }

  function createBody(): VisitorOrderCreate {
    const { phone, internationalAreaCode, visitTime, visitCount } = checkBody()
    const { userId, customerId, gender, minorUserIds } = form
    return {
      userId,
      customerId: customerId || undefined,
      mergeItem: customer.value?.mergeItem,
      phone: phone || undefined,
      internationalAreaCode: (phone && internationalAreaCode) || undefined,
      visitTime,
      visitCount,
      name: form.name.trim() || (customerId ? undefined : `客户${phone.slice(-4)}`),
      gender,
      intentLevel: portrait.intentLevel(),
      level2Type: communication.chosen.length ? communication.chosen : undefined,
      minorUserIds: minorUserIds.filter(id => id !== userId),
      tags: portrait.tags(),
    }
  }

  return {
    form,
    phoneEntry,
    communication,
    portrait,
    customer,
    entryCount: entries.count,
    initRouteOptions,
    putCustomer,
    chooseCustomer,
    removeCustomer,
    checkBody,
    createBody,
  }
}
export type OrderForm = ReturnType<typeof useOrderForm>
