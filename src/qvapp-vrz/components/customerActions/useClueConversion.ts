/*
 * Looks up a clue's phone number first and converts the clue when no customer comes back. A match
 * lands in `personData` instead, from where `edit` opens that customer and `grab` takes it over
 * before opening it. `personData` is shared by all three, so they work on whichever match the last
 * `start` stored.
 */
import { reactive, shallowRef } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { isOk } from '@/qv-base/http/http'
import { firstNumber } from '@/utils/phone'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../../util/api/crm'
import type { CustomerCard, CustomerDetail } from '../../util/api/records'
import { robGuest } from './actionSteps'
import { openCustomerEdit } from './customerLinks'

/** Turns a clue into a customer; where its number is on file already, `personData` is that customer. */
export function useClueConversion(
  onConverted: (clue: CustomerCard) => void,
  onGrabbed: (customer: CustomerCard) => void,
) {
  const personData = shallowRef<CustomerDetail>()

  /** Popup and form open only while `isWanted`: the user may have turned to another card. */
  async function start(clue: CustomerCard, isWanted: () => boolean) {
    const { phone, cluePhone, estateClueId } = clue
    const found = await crmApi.checkPhone(firstNumber(phone || cluePhone))
    if (!isOk(found.code)) return
    // A match ends the run even when the card is no longer wanted; the clue then stays unconverted
    // and `personData` untouched.
    if (found.data?.oppId) return void (isWanted() && (personData.value = found.data))
    const { estateId } = getCurrentIdsSync()
    const { code, data } = await crmApi.estateClueTransformCus({ estateId, estateClueId })
    if (!isOk(code)) return
    showToast('转为客户成功')
    // Not tied to `isWanted`: the conversion has succeeded by now, whichever card the user looks
    // at.
    onConverted(clue)
    if (data?.oppId && isWanted()) await openCustomerEdit(data)
  }

  function edit() {
    void openCustomerEdit(personData.value!)
    personData.value = undefined
  }

  const { submit: grab, busy } = useSubmit(async () => {
    if (!(await robGuest(personData.value!, '转为客户成功'))) return
    // Has to come before `edit`, which clears `personData`.
    onGrabbed(personData.value!)
    edit()
  })

  return reactive({ personData, busy, start, edit, grab })
}
