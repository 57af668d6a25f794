import { reactive, ref } from 'vue'
import { checkCustomerPhone, type PhoneMatch } from '@/api/customerApi'
import type { PhoneEntry } from '@/composables/usePhoneWay'
import { showToast } from '@/platform/dialogs'
import { sameId } from '@/utils/ids'
import { isFullWay, validatePhoneValue, virtualAutoWay, type PhoneState } from '@/utils/phoneWay'

/** The number that is stored. */
export const getSubmitCustomerPhone = ({ value }: PhoneState) => value.trim()
export const getPhoneDuplicateCheckKey = (phone: PhoneState) =>
  `${phone.area.internationalAreaCode}_${getSubmitCustomerPhone(phone)}`

/** A match without the field can be opened and merged into. */
export const isMergeable = ({ mergeable }: PhoneMatch) => Boolean(mergeable ?? true)

/** Hidden digits prove no match, and a number issued just now has none. */
const shouldCheckDuplicateCustomerPhone = (phone: PhoneState) =>
  Boolean(getSubmitCustomerPhone(phone)) && isFullWay(phone.way) && phone.way?.value !== virtualAutoWay.value

function normalizeDuplicateCustomerList(data: unknown, ownId = ''): PhoneMatch[] {
  const { content, list, records } = (data ?? {}) as Record<string, unknown>
  const found = [data, content, list, records].find(Array.isArray) ?? []
  return found.filter(match => match?.vorId && !sameId(match.vorId, ownId))
}

/** Asks who has the number already, and remembers the answer for it. */
export function usePhoneDuplicates(
  { phone }: PhoneEntry,
  {
    ownId = () => '',
    checksEveryWay = false,
  }: {
    ownId?: () => string
    /** The edit form also checks masked and virtual numbers; the form for new customers skips them. */
    checksEveryWay?: boolean
  } = {},
) {
  const duplicateCustomerDialog = reactive({ visible: false, list: [] as PhoneMatch[] })
  const phoneDuplicateCheckedKey = ref('')
  const phoneDuplicateChecking = ref(false)
  let running: { key: string; answer: Promise<PhoneMatch[] | string> } | undefined

  /** Rejects without an answer. */
  async function findMatches(): Promise<PhoneMatch[]> {
    const { area } = phone.value
    const params = {
      internationalAreaCode: area.internationalAreaCode,
      phone: getSubmitCustomerPhone(phone.value),
    }
    const { error, data } = await checkCustomerPhone(params)
    if (error) throw error
    return normalizeDuplicateCustomerList(data, ownId())
  }

  /** The matches, or why there is no answer. A check of the same number that runs already is joined. */
  function ask(key: string) {
    if (running?.key === key) return running.answer
    const answer = findMatches()
      .catch(error => String(error.msg || '手机号查重失败'))
      .finally(() => {
        if (running?.answer === answer) running = undefined
      })
    running = { key, answer }
    return answer
  }

  /** true: matches are shown; false: none; nothing: the check has failed, or the number has changed since. */
  async function checkDuplicateCustomerByPhone(force = false): Promise<boolean | undefined> {
    if (!checksEveryWay && !shouldCheckDuplicateCustomerPhone(phone.value)) return false
    if (validatePhoneValue(phone.value)) return false
    const key = getPhoneDuplicateCheckKey(phone.value)
    if (!force && key === phoneDuplicateCheckedKey.value) return show()
    phoneDuplicateChecking.value = true
    const answer = await ask(key)
    phoneDuplicateChecking.value = false
    if (typeof answer === 'string') {
      if (force) showToast(answer)
      return undefined
    }
    if (key !== getPhoneDuplicateCheckKey(phone.value)) return undefined
    return take(answer)
  }

  function take(list: PhoneMatch[]) {
    phoneDuplicateCheckedKey.value = getPhoneDuplicateCheckKey(phone.value)
    duplicateCustomerDialog.list = list
    return show()
  }
  const show = () => (duplicateCustomerDialog.visible = duplicateCustomerDialog.list.length > 0)

  return {
    checkDuplicateCustomerByPhone,
    duplicateCustomerDialog,
    findMatches,
    phoneDuplicateCheckedKey,
    phoneDuplicateChecking,
    take,
  }
}
