import { ref, shallowRef } from 'vue'
import { fetchCustomerPhoneDetailApi, getCustomerDetail, type VorId } from '@/api/customerApi'
import { useLatest } from '@/composables/useLatest'
import { useSave, type Outcome } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { checkVisitorPhone, type VisitorMatchCustomer } from './api'
import type { PickedCustomer } from './customerRow'
import { conflictPrompt, mergedPhone, sameDayPrompt, similarPrompt, type MatchPrompt } from './matching'
import type { OrderForm } from './useOrderForm'

const genderOf = (gender: VisitorMatchCustomer['gender']) =>
  gender === '' || gender == null ? undefined : Number(gender)

/** Finds out whose phone it is, asks where that is unclear, and then lets a waiting creation go on. */
export function usePhoneCheck(
  order: OrderForm,
  submitCreate: () => Promise<Outcome>,
  isComplete: () => boolean,
) {
  const { form } = order
  const prompt = shallowRef<MatchPrompt>()
  const isPromptOpen = ref(false)
  const { begin } = useLatest()
  const selfId = () => String(getUserInfoSync().id ?? '')
  /** Whose phone it is depends neither on the salespeople nor on the visit count. */
  const snapshot = () => JSON.stringify([{ ...order.checkBody(), visitCount: undefined }, form.customerId])
  let checkedSnapshot = ''
  let pendingCreateAfterCheck = false
  /** Whom the last check has found. */
  let tempCustomerInfo: VisitorMatchCustomer = {}
  /** The customers for whom the user was told that profile entries can't be saved. */
  const warned = new Set<string>()
  /** What is entered during a check is newer than its match. */
  let atCheck = { ...form }

  function raise(raised: MatchPrompt, buttons: Pick<MatchPrompt, 'cancel' | 'confirm'>) {
    prompt.value = { ...raised, ...buttons }
    isPromptOpen.value = true
  }

  /** Each tap runs as one save, up to the creation or the next question. */
  const { save, busy: submitLing } = useSave((step: () => Outcome | Promise<Outcome>) => step())

  const answer = (button: 'cancel' | 'confirm') => (ticked?: VisitorMatchCustomer) =>
    save(() => {
      isPromptOpen.value = false
      return prompt.value?.[button]?.(ticked)
    })

  async function create(): Promise<Outcome> {
    const created = await submitCreate()
    // Without an answer the order may exist all the same. Then the next check finds the visit of today.
    if (!created) checkedSnapshot = ''
    return created
  }

  async function createUnlessVisited(): Promise<Outcome> {
    const { portrait, customer, loadProfile } = order
    // A profile that nobody has touched stays as it is.
    if (portrait.isEntered()) {
      await masked('提交中...', loadProfile)
      const { id = '', problem } = customer.value ?? {}
      if (problem && !warned.has(id)) {
        warned.add(id)
        return showToast('填写的画像无法保存，仍可创建')
      }
    }
    const { id, sameDayLastVisitId: visitId } = tempCustomerInfo
    if (!visitId || !sameId(id, form.customerId)) return create()
    const isMainSaler = form.userId === selfId()
    raise(sameDayPrompt(isMainSaler), {
      cancel: create,
      async confirm() {
        if (isMainSaler) await openPage(pageUrl('/qvapp-aicard/visitorDetail/customer', { id: visitId }))
      },
    })
  }

  function prepareCreate() {
    checkedSnapshot = snapshot()
    if (pendingCreateAfterCheck) return createUnlessVisited()
  }

  function createFor(match: VisitorMatchCustomer) {
    const { phone, internationalAreaCode } = order.checkBody()
    const { id = '', name, gender } = match
    const entered = { ...form }
    order.putCustomer(
      {
        id,
        name,
        gender: genderOf(gender),
        areaCode: match.internationalAreaCode || internationalAreaCode,
        mergeItem: match,
      },
      match.phone || phone,
    )
    if (entered.name !== atCheck.name) form.name = entered.name
    if (entered.gender !== atCheck.gender) form.gender = entered.gender
    return prepareCreate()
  }

  /** The order is for this customer, under the name that was entered. */
  function createUnderEntry({ id, name, gender }: VisitorMatchCustomer) {
    const entered = order.phoneEntry.phone.value
    if (id && !sameId(id, form.customerId)) order.removeCustomer()
    order.phoneEntry.take(entered)
    if (id) order.putCustomer({ id, name: form.name || name, gender: form.gender ?? genderOf(gender) })
    return prepareCreate()
  }

  /** Raises the owner or main salesperson prompt if one applies. */
  function hasConflict(customer: VisitorMatchCustomer, options?: { isPrecise: boolean }) {
    tempCustomerInfo = customer
    const id = customer.id || form.customerId
    const conflict = conflictPrompt(customer, selfId(), options)
    if (conflict?.type === 'OWNER_CONSULTANT')
      raise(conflict, {
        confirm: () => (id ? createFor({ ...customer, id }) : showToast('客户信息异常，请重新选择客户')),
      })
    else if (conflict)
      raise(conflict, {
        cancel: () => createUnderEntry(customer),
        confirm: () => createUnderEntry({ id: customer.id }),
      })
    return Boolean(conflict)
  }

  const withWholePhone = (customer: VisitorMatchCustomer) => ({
    ...customer,
    phone: mergedPhone(customer.phone, order.checkBody().phone),
  })

  function mergeCustomerHandle(ticked?: VisitorMatchCustomer) {
    if (!ticked) return showToast('请选择客户')
    const customer = withWholePhone(ticked)
    if (hasConflict(customer)) return
    return createFor(customer)
  }

  /** Only the submit button passes `thenCreate`; any other check drops a creation that still waits. */
  async function nextStep({ thenCreate = false } = {}): Promise<Outcome> {
    const isLatest = begin()
    const number = order.number.value
    pendingCreateAfterCheck = thenCreate
    checkedSnapshot = ''
    tempCustomerInfo = {}
    atCheck = { ...form }
    if (!number) return form.customerId ? prepareCreate() : showToast('请输入手机号')
    const { error, data } = await checkVisitorPhone(order.checkBody())
    const isOutdated = number !== order.number.value || form.customerId !== atCheck.customerId
    const matchType = Number(data?.matchType ?? NaN)
    if (error || !isLatest() || isOutdated || ![0, 1, 2].includes(matchType)) return
    const precise = data?.preciseCustomer ?? {}
    const suspected = data?.suspectedCustomers ?? []
    const own = suspected.find(({ id }) => sameId(id, form.customerId))
    if (own && hasConflict(withWholePhone(own))) return
    // The order is for whoever stands on it with this number; others may share it.
    if (own || (order.numberOwner.value && !sameId(precise.id, form.customerId))) return prepareCreate()
    if (matchType === 1 && precise.id) {
      if (hasConflict(precise, { isPrecise: true })) return
      // The user sees first that the number is not the picked customer's.
      pendingCreateAfterCheck &&= !form.customerId || sameId(precise.id, form.customerId)
      return createFor(precise)
    }
    if (!suspected.length) return prepareCreate()
    raise(similarPrompt(suspected), {
      cancel: mergeCustomerHandle,
      confirm: ticked => createUnderEntry({ id: ticked?.id }),
    })
  }

  async function checkAndCreate(): Promise<Outcome> {
    if (!isComplete()) return
    return snapshot() === checkedSnapshot ? createUnlessVisited() : nextStep({ thenCreate: true })
  }

  async function lookUp(vorId: VorId) {
    const { data: stored } = await fetchCustomerPhoneDetailApi({ vorId })
    const detail = await getCustomerDetail(vorId, { isShowToast: 'none' }).catch(error =>
      reportError('picked customer', error),
    )
    return { stored, detail: detail?.data }
  }

  async function handleCustomerSelected(row: PickedCustomer) {
    const isLatest = begin()
    // A question that a slow check has raised meanwhile is about the number before.
    isPromptOpen.value = false
    // Masked: an order created meanwhile would be for the number that the customer is about to replace.
    const { stored, detail } = row.id ? await masked('', () => lookUp(row.id as VorId)) : {}
    if (!isLatest()) return
    const customerId = row.cusId || stored?.cusId
    if (!customerId) return showToast('客户信息异常，请选择其他客户')
    if (detail) order.keepProfile(customerId, detail)
    order.chooseCustomer(
      {
        id: customerId,
        vorId: row.id as VorId | undefined,
        name: row.cusName ?? detail?.cusName,
        gender: genderOf(row.gender ?? detail?.gender),
        areaCode: row.internationalAreaCode || stored?.internationalAreaCode,
      },
      stored?.cusPhone || row.cusPhone || '',
    )
    await nextStep()
  }

  return {
    prompt,
    isPromptOpen,
    submitLing,
    nextStep,
    checkAndCreate: () => save(checkAndCreate),
    cancelCenterConfirm: answer('cancel'),
    confirmCenterConfirm: answer('confirm'),
    handleCustomerSelected,
  }
}
