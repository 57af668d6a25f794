import { computed, ref, shallowRef } from 'vue'
import { fetchVirtualPhone } from '@/api/customerApi'
import { getSysConfig } from '@/api/virtualVisit'
import { reportError } from '@/platform/log'
import {
  applyAreaConfig,
  applyPickerWayConfig,
  isVirtualWay,
  startPhone,
  typedPhone,
  virtualAutoWay,
  type PhoneRules,
  type PhoneState,
  type PhoneWay,
} from '@/utils/phoneWay'
import { useLatest } from './useLatest'

/** A customer's number in a form: the area, the ways that the project allows, and what is entered. */
export function usePhoneWay() {
  const rules = shallowRef<PhoneRules>({})
  const phone = shallowRef(startPhone())
  /** A virtual number is on its way. */
  const isFetching = ref(false)
  const { begin, invalidate } = useLatest()
  /** A tap on the wrong way must not cost the number: it is there again on the way back. */
  const entered = new Map<string, string>()
  const keyOf = ({ area, way }: PhoneState) => `${area.value} ${way?.label}`
  const isVirtualPhoneWay = computed(() => isVirtualWay(phone.value.way))

  /** The form works before the rules are there, and without them. */
  async function initPhoneConfig() {
    try {
      const { data } = await getSysConfig()
      rules.value = data ?? {}
    } catch (error) {
      reportError('receiveConfig', error)
    }
    chooseArea(phone.value.area.internationalAreaCode)
  }

  function chooseArea(areaCode: string) {
    const changed = applyAreaConfig(phone.value, areaCode, rules.value)
    phone.value = applyPickerWayConfig(changed, changed.way, { clear: false })
  }

  function chooseWay(way: PhoneWay | undefined, { clear = true, fetch = true } = {}) {
    invalidate()
    isFetching.value = false
    if (clear) entered.set(keyOf(phone.value), phone.value.value)
    phone.value = applyPickerWayConfig(phone.value, way, { clear })
    if (clear) set(entered.get(keyOf(phone.value)) ?? '')
    if (fetch && way?.value === virtualAutoWay.value && !phone.value.value) void fetchVirtual()
  }

  /** false: the project does not offer it. */
  function applyWayConfigByLabel(label: string, options?: { clear?: boolean; fetch?: boolean }): boolean {
    const way = phone.value.ways.find(way => way.label === label)
    if (way) chooseWay(way, options)
    return Boolean(way)
  }

  async function fetchVirtual() {
    const isLatest = begin()
    isFetching.value = true
    const { error, data } = await fetchVirtualPhone()
    if (!isLatest()) return
    isFetching.value = false
    if (!error) set(data?.virtualPhone ?? '')
  }

  const set = (value: string) => void (phone.value = { ...phone.value, value })

  return {
    applyWayConfigByLabel,
    chooseArea,
    chooseWay,
    fetchVirtual,
    initPhoneConfig,
    isFetching,
    isVirtualPhoneWay,
    phone,
    set,
    type: (typed: string) => set(typedPhone(phone.value, typed)),
  }
}
export type PhoneEntry = ReturnType<typeof usePhoneWay>
