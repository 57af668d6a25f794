/*
 * Gathers what the older detail page shows and does in one reactive object. The caller loads
 * `customer` or fills `clue`; the offers and `isForeign` are derived from the loaded customer.
 * Actions, grabbing and tag saving end in a shared refresh, which reloads the customer unless a
 * clue is shown and then bumps `version`.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { useRowSubmit, useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { dataOf } from '@/qv-base/http/dataOf'
import { isOk } from '@/qv-base/http/http'
import type { CardButton } from '@/qvapp-vrz/components/customerActions/actions'
import {
  groupDustbinQuestion,
  robGuest,
  underLoading,
} from '@/qvapp-vrz/components/customerActions/actionSteps'
import { olderDetailOffers } from '@/qvapp-vrz/components/customerActions/offers'
import { useCardTags } from '@/qvapp-vrz/components/customerActions/useCardTags'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import type { CustomerDetail, CustomerTag, CustomerTagGroup, Id } from '@/qvapp-vrz/util/api/records'
import { flattenTags } from '@/qvapp-vrz/util/customerTags'
import { getCurrentIdsSync, getManuallyFollow, getSaleUserId } from '@/vorenza/qv-base/utils/gutils'
import { fetchCustomer, removeFollower } from './detailSteps'

/** The state and actions of the older detail page, which shows a customer or a clue from its route. */
export function useOlderDetail() {
  const { roleCode, opId } = getCurrentIdsSync()
  // Filled from outside. It must be set before `chooseClueTags` or `saveTagTree` runs, since both
  // read its `clueId` without a check.
  const clue = shallowRef<CustomerDetail>()
  const clueTags = shallowRef<CustomerTag[]>()
  /** Changes with every refresh, so that the open tab loads again. */
  const version = ref(0)

  const customer = useLoad(fetchCustomer)
  const offers = computed(() => (customer.data ? olderDetailOffers(customer.data, roleCode) : []))
  // Compared as text, because the server may send the number 79 where the user's id is '79'. It is
  // false until the customer has loaded, and for other roles.
  const isForeign = computed(
    () => roleCode === 'ZYGW' && !!customer.data && String(customer.data.saleId) !== String(getSaleUserId()),
  )

  // The customer is awaited before `version` moves, so the tab reloads after the new record has
  // been requested and answered. For a clue only `version` changes.
  async function refreshPage() {
    if (!clue.value) await customer.refresh()
    version.value++
  }

  const isOnTop = useIsOnTop()
  const actions = useCustomerActions({
    offers: () => offers.value,
    // After `guest` a consultant leaves the page instead of reloading it, and only while it is on
    // top, so that a page opened meanwhile isn't closed. Results that begin with `detail:` cause
    // no refresh here.
    onChange({ action }) {
      if (action === 'guest' && roleCode === 'ZYGW') return isOnTop() && goBackOrHome()
      if (!action.startsWith('detail:')) return refreshPage()
    },
    stageText: '移入成功',
    reportsRefusedStage: true,
    dustbinQuestion: groupDustbinQuestion,
    tagLoadingText: '保存中',
    hasJointGroup: true,
    jointWithCusId: true,
  })
  const run = (id: CardButton) => actions.run(id, customer.data)

  // Needs a loaded customer. A falsy result from `robGuest` leaves the page as it is.
  const { submit: robUser } = useSubmit(async () => {
    if (await robGuest(customer.data!)) await refreshPage()
  })
  const { submit: removeJoint } = useRowSubmit((oppId?: Id) =>
    removeFollower(customer.data?.jointGroup, oppId),
  )

  const tagChooser = useCardTags()
  // The server's flat tag list is wrapped in one unnamed group, because the chooser works on
  // groups. A failure is reported and not passed on to the caller.
  function chooseClueTags() {
    const tags = crmApi.getSelectTag({ opId, clueId: clue.value!.clueId }).then(dataOf)
    return tagChooser
      .open(tags.then(childrenTags => [{ childrenTags }]))
      .catch(error => reportError('clue tags', error))
  }
  // Resolves to whether the server accepted the tags. The page is refreshed in both cases.
  async function saveTagTree(batchTagIds: string[], groups: CustomerTagGroup[]) {
    const { code } = await underLoading(
      crmApi.saveTagTree({ clueId: clue.value!.clueId, batchTagIds, opId }),
      '保存中',
    )
    // `refreshPage` doesn't reload a clue, so its tags are taken from the chosen groups. After a
    // refusal the old tags stay.
    if (isOk(code)) clueTags.value = flattenTags(groups)
    await refreshPage()
    return isOk(code)
  }

  // `reactive` unwraps the refs, so callers read `detail.isForeign` without `.value`.
  // Destructuring the result would cut the plain values off from later changes.
  return reactive({
    clue,
    clueTags,
    customer,
    version,
    offers,
    isForeign,
    isConsultant: roleCode === 'ZYGW',
    actions,
    tagChooser,
    run,
    robUser,
    removeJoint,
    saveTagTree,
    chooseClueTags,
    // With no way of following up configured, a toast replaces the action.
    handleEdit: () => (getManuallyFollow().length ? run('txgj') : showToast('暂无跟进方式，请联系管理员')),
  })
}
