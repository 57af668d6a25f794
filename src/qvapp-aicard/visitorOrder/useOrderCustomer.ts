import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { getCustomerDetail, type CustomerRecord, type VorId } from '@/api/customerApi'
import { getCustomerVorId } from '@/api/customerLookupApi'
import type { PhoneEntry } from '@/composables/usePhoneWay'
import { reportError } from '@/platform/log'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import type { PhoneState } from '@/utils/phoneWay'
import type { FieldTag } from '@/utils/portraitFields'
import type { VisitorMatchCustomer } from './api'
import { areaAndWayOf } from './matching'

/** Somebody on file for whom the order may be. */
interface OrderCustomer {
  id: string
  vorId?: VorId
  name?: string
  gender?: number
  /** The form may not offer it. */
  areaCode?: string
  mergeItem?: VisitorMatchCustomer
  /** The phone that a customer chosen from the list has replaced. */
  phoneBefore?: PhoneState
}

/** What is stored of a customer, or why it can't be read. */
interface StoredProfile {
  tags?: FieldTag[]
  problem?: { text: string; isRefused: boolean }
}

/** Could `whole` be the stored number? A star stands for any digit, and nothing for a number that nobody has noted. */
const mayBecome = (stored: string, whole: string) =>
  !stored ||
  (stored.length === whole.length && [...stored].every((digit, at) => digit === '*' || digit === whole[at]))

/**
 * Whom the order is for. The number on the form decides: a customer who has been on the order goes with their number
 * and comes back with it.
 */
export function useOrderCustomer(phoneEntry: PhoneEntry) {
  const { phone } = phoneEntry
  /** With its area; "" while none is entered. */
  const number = computed(() => {
    const { value, area } = phone.value
    return value && `${area.internationalAreaCode} ${value}`
  })
  const customers = shallowRef<(OrderCustomer & { number: string })[]>([])
  const withNumber = (wanted: string) => customers.value.findLast(one => one.number === wanted)
  /** Whose number is on the form. */
  const numberOwner = computed(() => withNumber(number.value))
  /** By customer id, once they have loaded. */
  const profiles = shallowReactive(new Map<string, StoredProfile>())
  const loading = new Map<string, Promise<void>>()
  /** A customer without a number, or with hidden digits in it, stays while theirs is entered. */
  const customer = computed(() => {
    const onOrder = numberOwner.value ?? customers.value.findLast(one => mayBecome(one.number, number.value))
    const { tags, problem } = profiles.get(String(onOrder?.id)) ?? {}
    return onOrder && { ...onOrder, tags, problem }
  })

  const keepProfile = (id: string, { tagClassList }: Pick<CustomerRecord, 'tagClassList'>) =>
    profiles.set(String(id), { tags: (tagClassList ?? []).flatMap(({ tags }) => tags ?? []) as FieldTag[] })

  async function fetchProfile(id: string, known?: VorId) {
    let problem = { text: '画像加载失败，不影响创建', isRefused: false }
    try {
      const vorId = known || (await getCustomerVorId(id)).data
      // Without a record there is nothing to replace.
      const record = vorId ? (await getCustomerDetail(vorId, { isShowToast: 'none' })).data : {}
      if (record) return void keepProfile(id, record)
    } catch (error) {
      reportError('profile of the order', error)
      problem = { text: failureText(error, problem.text), isRefused: isRefusal(error) }
    }
    profiles.set(id, { problem })
  }

  /** An order replaces whole fields, so it needs to know what is stored in them. */
  async function loadProfile() {
    const { id, vorId, tags, problem } = customer.value ?? {}
    if (!id || tags || problem?.isRefused) return
    const key = String(id)
    const request = loading.get(key) ?? fetchProfile(key, vorId)
    loading.set(key, request)
    await request
    loading.delete(key)
  }
  watch(() => customer.value?.id, loadProfile)

  function showPhone(value: string, storedAreaCode?: string) {
    const { areaCode, wayLabel } = areaAndWayOf(value, storedAreaCode)
    const keeping = { clear: false, fetch: false }
    phoneEntry.chooseArea(areaCode)
    if (value && !phoneEntry.applyWayConfigByLabel(wayLabel, keeping))
      phoneEntry.chooseWay(undefined, keeping)
    phoneEntry.set(value)
  }

  /** `phoneNumber` replaces the one on the form. */
  function putCustomer(next: OrderCustomer, phoneNumber?: string) {
    const before = sameId(customer.value?.id, next.id) ? customer.value : undefined
    if (phoneNumber !== undefined) showPhone(phoneNumber, next.areaCode)
    customers.value = [...customers.value, { ...before, ...next, number: number.value }]
  }

  /** Takes the customer off the order, and their number with them. */
  function removeCustomer() {
    const removed = customer.value
    if (numberOwner.value || removed?.number)
      phone.value = removed?.phoneBefore ?? { ...phone.value, value: '' }
    customers.value = customers.value.filter(({ id }) => !sameId(id, removed?.id))
  }

  /** From the list. Replaces one who was chosen before. */
  function chooseCustomer(chosen: OrderCustomer, phoneNumber: string) {
    if (customer.value?.phoneBefore) removeCustomer()
    // One without a number would come back with the next number.
    customers.value = customers.value.filter(one => !one.phoneBefore)
    putCustomer({ ...chosen, phoneBefore: phone.value }, phoneNumber)
  }

  return {
    number,
    numberOwner,
    customer,
    keepProfile,
    loadProfile,
    putCustomer,
    chooseCustomer,
    removeCustomer,
  }
}
