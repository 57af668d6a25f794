/*
 * Holds the state of a visitor order and turns it into the bodies for the phone check and the
 * creation. Phone entry, customer, entries and portrait are built in that order because each one
 * reads those before it. A value typed into the form goes to the shared entries, and reads come
 * back from there or from the customer on the order. The page calls `initRouteOptions` first;
 * `createBody` then builds on `checkBody`, so both requests carry the same phone and time.
 */
import { computed, reactive, toRef } from 'vue'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { queryText, type Query } from '@/platform/pages'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { formatDate } from '@/utils/date'
import { isEmpty } from '@/utils/looseFields'
import { areaOf } from '@/utils/phoneWay'
import type { VisitorOrderCreate, VisitorPhoneCheck } from './api'
import { phoneCheckFields } from './matching'
import { useCommunicationTypes } from './useCommunicationTypes'
import { useEntries } from './useEntries'
import { useOrderCustomer } from './useOrderCustomer'
import { usePortrait } from './usePortrait'

/**
 * What is entered on the visitor order, and the request bodies made from it. The form is computed from the number, the
 * customers who have been on the order and the entries; none of them overwrites another.
 */
export function useOrderForm() {
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const orderCustomer = useOrderCustomer(phoneEntry)
  const { customer, numberOwner } = orderCustomer
  const entries = useEntries(customer)
  /** As it was entered for the customer, else as it is on file, else as it was last entered. */
  const detail = <T>(field: 'name' | 'gender', start: T) =>
    computed<T>({
      get() {
        // An entry of this customer's own wins even when it is blank, so a name the user has
        // cleared does not spring back to the stored one.
        const own = entries.own(field)
        if (own) return own.value
        const stored = customer.value?.[field]
        return isEmpty(stored) ? (entries.newest(field)?.value ?? start) : (stored as T)
      },
      set: value => entries.enter(field, value),
    })
  // `reactive` unwraps the computed refs: assigning `form.name` records an entry, and `{ ...form
  // }` copies plain values. `customerId` has no setter and follows the customer.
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
  // The ref stays linked to `form.userId`, so the value set later by `initRouteOptions` gets
  // through.
  const communication = useCommunicationTypes(toRef(form, 'userId'))
  const portrait = usePortrait(customer, entries)

  async function initRouteOptions(query: Query) {
    const [id, pickerWay] = [queryText(query, 'id'), queryText(query, 'pickerWay')]
    form.userId = id || String(getUserInfoSync().id ?? '')
    form.isTimeLocked = Boolean(queryText(query, 'timeDisabled'))
    // A missing, zero or non-numeric time falls back to the present moment.
    form.visitTime = Number(queryText(query, 'time')) || Date.now()
    const { ways } = phone.value
    // An explicit `pickerWay` decides, even "0"; otherwise an `id` in the query picks index 1 and
    // its absence index 0. An index outside the list ends at the first way.
    const way = ways[pickerWay ? Number(pickerWay) : id ? 1 : 0] ?? ways[0]
    phoneEntry.chooseWay(way, { clear: false, isPreset: true })
    // Not awaited, so slow portrait fields don't hold up the phone setup.
    void portrait.loadFields()
    await phoneEntry.initPhoneConfig()
    // Reads the way again after the wait, so a choice made meanwhile is not undone by the one
    // worked out above.
    phoneEntry.chooseWay(phone.value.way, { clear: false, isPreset: phone.value.isWayPreset })
  }

  function checkBody(): VisitorPhoneCheck {
    const fields = phoneCheckFields(phone.value)
    const areaCode = numberOwner.value?.areaCode
    // The owner's area code is used only where `areaOf` finds nothing for it. Seconds are fixed at
    // 00, so the snapshot that the phone check compares changes with the minute at the earliest.
    return {
      ...fields,
      internationalAreaCode: areaCode && !areaOf(areaCode) ? areaCode : fields.internationalAreaCode,
      visitTime: formatDate(form.visitTime, 'YYYY-MM-DD HH:mm:00'),
      visitCount: customer.value ? undefined : form.visitCount,
    }
  }

  function createBody(): VisitorOrderCreate {
    const { phone, internationalAreaCode, visitTime, visitCount } = checkBody()
    const { userId, customerId, gender, minorUserIds } = form
    // A new customer without a name gets one from the phone: a number ending in 1234 gives 客户1234.
    // An existing customer's blank name is left out instead. The main salesperson is dropped from
    // `minorUserIds`, and an area code is sent only along with a phone.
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
    ...orderCustomer,
    initRouteOptions,
    checkBody,
    createBody,
  }
}
export type OrderForm = ReturnType<typeof useOrderForm>
