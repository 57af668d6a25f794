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
import type { FieldTag } from '@/utils/portraitFields'
import { checkVisitorPhone, type VisitorMatchCustomer } from './api'
import type { PickedCustomer } from './customerRow'
import { conflictPrompt, mergedPhone, sameDayPrompt, similarPrompt, type MatchPrompt } from './matching'
import type { OrderForm } from './useOrderForm'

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
  const snapshot = () => JSON.stringify([order.checkBody(), form.userId, form.customerId])
  let checkedSnapshot = ''
  let pendingCreateAfterCheck = false
  let tempCustomerInfo: VisitorMatchCustomer = {}
  /** The form when the check began. */
  let atCheck = { ...form }

  function raise(raised: MatchPrompt) {
    prompt.value = raised
    isPromptOpen.value = true
  }

  /** Each tap runs as one save, up to the creation or the next question. */
  const { save, busy: submitLing } = useSave((step: () => Promise<Outcome>) => step())

  async function create({ despiteSameDayVisit = false } = {}): Promise<Outcome> {
    const hasVisited = tempCustomerInfo.sameDayLastVisitId && sameId(tempCustomerInfo.id, form.customerId)
    pendingCreateAfterCheck = false
    if (hasVisited && !despiteSameDayVisit) return raise(sameDayPrompt(form.userId === selfId()))
    const created = await submitCreate()
    // Without an answer the order may exist all the same. Then the next check finds the visit of today.
    if (!created) checkedSnapshot = ''
    return created
  }

  async function prepareCreate(
    changes: { customerId?: string; mergeItem?: VisitorMatchCustomer } = {},
  ): Promise<Outcome> {
    const { mergeItem } = changes
    const isSame = sameId(mergeItem?.id, form.customerId)
    if ('customerId' in changes) {
      if (!sameId(changes.customerId, form.customerId)) order.portrait.forgetPrefill()
      form.customerId = changes.customerId ?? ''
    }
    if (mergeItem && Object.keys(mergeItem).length) {
      order.fillCustomer(mergeItem, isSame ? undefined : atCheck)
      form.mergeItem = mergeItem
      const { phone, internationalAreaCode } = order.checkBody()
      if (mergeItem.phone && mergeItem.phone !== phone)
        order.showPhone(mergeItem.phone, mergeItem.internationalAreaCode ?? internationalAreaCode)
    }
    checkedSnapshot = snapshot()
    if (pendingCreateAfterCheck) return create()
  }

  /** Raises the owner or main salesperson prompt if one applies. */
  function hasConflict(customer: VisitorMatchCustomer, options?: { isPrecise: boolean }) {
    tempCustomerInfo = customer
    const conflict = conflictPrompt(customer, selfId(), options)
    if (conflict) raise(conflict)
    return Boolean(conflict)
  }

  /** Only the submit button passes `thenCreate`; any other check drops a creation that still waits. */
  async function nextStep({ thenCreate = false } = {}): Promise<Outcome> {
    const isLatest = begin()
    pendingCreateAfterCheck = thenCreate
    atCheck = { ...form }
    const body = order.checkBody()
    tempCustomerInfo = {}
    if (!body.phone) return form.customerId ? prepareCreate() : showToast('请输入手机号')
    const { error, data } = await checkVisitorPhone(body)
    const { phone, internationalAreaCode } = order.checkBody()
    const isSameNumber = phone === body.phone && internationalAreaCode === body.internationalAreaCode
    if (error || !isLatest() || !isSameNumber) return
    const precise = data?.preciseCustomer ?? {}
    const suspected = data?.suspectedCustomers ?? []
    const matchType = Number(data?.matchType ?? NaN)
    if (form.customerId && [0, 1, 2].includes(matchType) && !sameId(precise.id, form.customerId)) {
      // The order is for whoever stands on it; others may share the number.
      const own = suspected.find(({ id }) => sameId(id, form.customerId))
      return own && hasConflict(own) ? undefined : prepareCreate()
    }
    if (matchType === 0) {
      order.forgetCustomer()
      return prepareCreate()
    }
    if (matchType === 1) {
      order.hideVisitStatus()
      if (!hasConflict(precise, { isPrecise: true }))
        return prepareCreate({ customerId: precise.id, mergeItem: precise })
    } else if (matchType === 2) return suspected.length ? raise(similarPrompt(suspected)) : prepareCreate()
  }

  async function checkAndCreate(): Promise<Outcome> {
    if (!isComplete()) return
    return snapshot() === checkedSnapshot ? create() : nextStep({ thenCreate: true })
  }

  async function mergeCustomerHandle(customer?: VisitorMatchCustomer): Promise<Outcome> {
    if (!customer) return showToast('请选择客户')
    if (hasConflict(customer)) return
    order.hideVisitStatus()
    const phone = mergedPhone(customer.phone, order.checkBody().phone)
    order.showPhone(phone, customer.internationalAreaCode)
    return prepareCreate({ customerId: customer.id, mergeItem: { ...customer, phone } })
  }

  async function cancelCenterConfirm(ticked?: VisitorMatchCustomer): Promise<Outcome> {
    isPromptOpen.value = false
    const type = prompt.value?.type
    if (type === 'OWNER_CONSULTANT') pendingCreateAfterCheck = false
    else if (type === 'PHONE_SIMILAR') return mergeCustomerHandle(ticked)
    else if (type === 'PHONE_EXIST') {
      // Only what is empty.
      order.fillCustomer(tempCustomerInfo, { name: '' })
      order.hideVisitStatus()
      return prepareCreate({ customerId: tempCustomerInfo.id })
    } else return create({ despiteSameDayVisit: true })
  }

  async function confirmCenterConfirm(ticked?: VisitorMatchCustomer): Promise<Outcome> {
    isPromptOpen.value = false
    const type = prompt.value?.type
    if (type === 'OWNER_CONSULTANT') {
      const customerId = tempCustomerInfo.id || form.customerId
      if (!customerId) return showToast('客户信息异常，请重新选择客户')
      order.hideVisitStatus()
      return prepareCreate({ customerId, mergeItem: tempCustomerInfo })
    }
    if (type === 'PHONE_EXIST') return prepareCreate({ customerId: tempCustomerInfo.id })
    if (type === 'PHONE_SIMILAR') return prepareCreate({ customerId: ticked?.id })
    if (type === 'PHONE_VISIT')
      await openPage(
        pageUrl('/qvapp-aicard/visitorDetail/customer', { id: tempCustomerInfo.sameDayLastVisitId }),
      )
  }

  async function lookUp(vorId: VorId) {
    const { data: stored } = await fetchCustomerPhoneDetailApi({ vorId })
    const detail = await getCustomerDetail(vorId).catch(error => reportError('picked customer', error))
    const tags = (detail?.data?.tagClassList ?? []).flatMap(group => group.tags ?? []) as FieldTag[]
    return { stored, tags }
  }

  async function handleCustomerSelected(row: PickedCustomer) {
    const isLatest = begin()
    pendingCreateAfterCheck = false
    // Masked: an order created meanwhile would be for the number that the customer is about to replace.
    const { stored, tags = [] } = row.id ? await masked('', () => lookUp(row.id as VorId)) : {}
    if (!isLatest()) return
    const customerId = row.cusId || stored?.cusId
    if (!customerId) return showToast('客户信息异常，请选择其他客户')
    order.showPhone(
      stored?.cusPhone || row.cusPhone || '',
      row.internationalAreaCode || stored?.internationalAreaCode,
    )
    order.fillCustomer({ name: row.cusName, gender: row.gender ?? 0 }, form)
    order.hideVisitStatus()
    // A visit stage (31 to 35) stands for the same count (1 to 5).
    Object.assign(form, {
      customerId,
      mergeItem: undefined,
      visitCount: Number(row.visitStatus) % 30 || undefined,
    })
    order.portrait.prefill(tags)
    checkedSnapshot = ''
    await nextStep()
  }

  return {
    prompt,
    isPromptOpen,
    submitLing,
    nextStep,
    checkAndCreate: () => save(checkAndCreate),
    cancelCenterConfirm: (ticked?: VisitorMatchCustomer) => save(() => cancelCenterConfirm(ticked)),
    confirmCenterConfirm: (ticked?: VisitorMatchCustomer) => save(() => confirmCenterConfirm(ticked)),
    handleCustomerSelected,
  }
}
