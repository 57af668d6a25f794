/*
 * Shows the customer at the top of the page and in the profile tab, and opens a popup for one
 * field from either place. The tab hands over a finished customerParam, while the header knows
 * only a code, which is looked up in the loaded record first. A change in the header or the popup
 * loads the customer again through refreshCustomerDetail, and the new record reaches the views
 * through detail.vorData.
 */
import { computed, defineAsyncComponent, reactive, shallowRef } from 'vue'
import CusBasicCard from '@/qvapp-customer/components/CusBasicCard.vue'
import CustomerInfo from '@/qvapp-customer/components/CustomerInfo.vue'
import { headerOf } from '@/qvapp-customer/components/headerCard'
import { customerParamOf, findByCode, type CustomerParam } from '@/qvapp-customer/components/profile'
import { definePart } from '../context'

const CustomerPop = defineAsyncComponent(() => import('@/qvapp-customer/components/CustomerPop.vue'))

/** Who the customer is: the card at the top, the profile, and the popup of one field. */
export default definePart(detail => {
  const { commands } = detail
  const popup = reactive({ visible: false })
  const customerParam = shallowRef<CustomerParam>()

  // The param is set before the popup becomes visible, and it is what places the popup on the page
  // at all.
  function openCustomerPop(param: CustomerParam) {
    customerParam.value = param
    popup.visible = true
  }
  /** The name, for one, stands in no list. */
  async function openCustomerPopByCode(code: string) {
    // Until the record has arrived the list is empty. A code without a field ends here, before the
    // right to edit is asked for.
    const field = findByCode(detail.vorData?.tagClassList ?? [], code)
    if (field && (await commands.openApplyEditPopup())) openCustomerPop(customerParamOf(field))
  }
  const refresh = () => void commands.refreshCustomerDetail()

  const cusInfo = computed(() => {
    // The row from the list stands in until the record is loaded, so the header can show early;
    // its loading prop stays true for that time.
    const record = detail.vorData ?? detail.listRow
    return record && headerOf(record)
  })
  detail.add('header', {
    id: 'basic',
    order: 10,
    view: CusBasicCard,
    when: () => Boolean(cusInfo.value),
    // Without the record onCusInfoClick is undefined, so a tap on the header has no handler yet.
    props: () => ({
      cusInfo: cusInfo.value,
      vorData: detail.vorData,
      vorId: detail.vorId,
      loading: !detail.vorData,
      showCamera: Boolean(detail.vorData) && detail.authority !== 'VIEW',
      onOpenAvatar: () => (detail.navHiddenByAvatar = true),
      onCloseAvatar: () => (detail.navHiddenByAvatar = false),
      onCusInfoClick: detail.vorData && openCustomerPopByCode,
      onRefresh: refresh,
    }),
  })
  detail.add('tabs', {
    id: 'portrait',
    order: 20,
    text: '画像',
    view: CustomerInfo,
    props: () => ({
      classList: detail.vorData?.tagClassList ?? [],
      vorId: detail.vorId,
      version: detail.hintList,
      onOpenCustomerPop: openCustomerPop,
    }),
  })
  detail.add('popups', {
    id: 'field',
    view: CustomerPop,
    // Stays true after the first field, since closing changes only popup.visible.
    when: () => Boolean(customerParam.value),
    props: () => ({
      visible: popup.visible,
      customerParam: customerParam.value,
      vorId: detail.vorId,
      customerId: detail.customerId,
      aiVoiceId: detail.aiVoiceId,
      pankeVisible: Boolean(detail.pankeId),
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
      onChangeHandle: refresh,
      // Counted over the tabs.
      onComment: () => commands.refreshTodoList(),
    }),
  })

  return { openCustomerPop }
})
