import { computed, ref, shallowRef } from 'vue'
import { fetchVirtualPhone } from '@/api/customerApi'
import { getSysConfig } from '@/api/virtualVisit'
import { reportError } from '@/platform/log'
import {
  applyAreaConfig,
  applyPickerWayConfig,
  checkPhoneByAreaCode,
  isVirtualWay,
  readPhone,
  startPhone,
  typePhone,
  virtualAutoWay,
  type PhoneState,
  type PhoneWay,
} from '@/utils/phoneWay'
import { useLatest } from './useLatest'

/** A customer's number in a form: the area, the ways that the project allows, and what is entered. */
export function usePhoneWay() {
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
      phone.value = { ...phone.value, rules: data ?? {} }
    } catch (error) {
      reportError('receiveConfig', error)
    }
    chooseArea(phone.value.chosenArea.internationalAreaCode)
  }

  function chooseArea(areaCode: string) {
    const changed = applyAreaConfig(phone.value, areaCode)
    phone.value = applyPickerWayConfig(changed, changed.way, { clear: false })
    // Typed before its area was chosen, a number may still begin with a 0.
    const { phone: number } = readPhone(phone.value.value, areaCode)
    if (checkPhoneByAreaCode(number, areaCode)) set(number)
  }

  function chooseWay(way: PhoneWay | undefined, { clear = true, fetch = true, isPreset = false } = {}) {
    invalidate()
    isFetching.value = false
    if (clear) entered.set(keyOf(phone.value), phone.value.value)
    phone.value = { ...applyPickerWayConfig(phone.value, way, { clear }), isWayPreset: isPreset }
    if (clear) set(entered.get(keyOf(phone.value)) ?? '')
    if (fetch && way?.value === virtualAutoWay.value && !phone.value.value) void fetchVirtual()
  }

  /** Takes the way of a number that is on file. false: the project does not offer it. */
  function applyWayConfigByLabel(label: string, options?: { clear?: boolean; fetch?: boolean }): boolean {
    const way = phone.value.ways.find(way => way.label === label)
    if (way) chooseWay(way, { ...options, isPreset: true })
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
    /** Takes over what was entered in a popup. */
    take: (entered: PhoneState) => void (phone.value = entered),
    type: (typed: string) => void (phone.value = typePhone(phone.value, typed)),
  }
}
export type PhoneEntry = ReturnType<typeof usePhoneWay>
