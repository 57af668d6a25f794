import { defineAsyncComponent, reactive } from 'vue'
import { collaborateUserAuthority } from '@/api/customerCollaborateApi'
import { showToast } from '@/platform/dialogs'
import { definePart } from '../detailParts'

const ApplyEditPopup = defineAsyncComponent(() => import('../components/ApplyEditPopup.vue'))

/** May the user change the customer? Who only looks on can ask for the right. */
export default definePart(detail => {
  const popup = reactive({ visible: false, isWanted: false })

  async function getUserAuthority() {
    const { sourceType = 'LIST', linkToken: token } = detail.options
    const { data } = await collaborateUserAuthority({ vorId: detail.vorId, sourceType, token })
    if (data) detail.authority = data.authority ?? 'NONE'
    return detail.authority
  }

  async function openApplyEditPopup() {
    // The first answer may still be on its way, or have failed.
    const authority = detail.authority || (await getUserAuthority())
    if (authority === 'EDIT') return true
    if (authority) popup.visible = popup.isWanted = true
    else showToast('网络开小差～')
    return false
  }

  detail.offer({ getUserAuthority, openApplyEditPopup })
  detail.add('popups', {
    id: 'apply-edit',
    view: ApplyEditPopup,
    when: () => popup.isWanted,
    props: () => ({ visible: popup.visible, 'onUpdate:visible': (now: boolean) => (popup.visible = now) }),
  })
})
