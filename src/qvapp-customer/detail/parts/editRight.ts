import { collaborateUserAuthority } from '@/api/customerCollaborateApi'
import { addPopup } from '@/components/page/addPopup'
import { maskedLookup } from '@/platform/masked'
import { definePart } from '../context'

/** Whether the user may change the customer; viewers can apply for the right. */
export default definePart(detail => {
  const application = addPopup(detail, {
    id: 'apply-edit',
    load: () => import('../components/ApplyEditPopup.vue'),
  })

  async function getUserAuthority() {
    const { sourceType = 'LIST', linkToken: token } = detail.options
    const { data } = await collaborateUserAuthority({ vorId: detail.vorId, sourceType, token })
    if (data) detail.authority = data.authority ?? 'NONE'
    return detail.authority
  }

  async function openApplyEditPopup() {
    if (detail.authority === 'EDIT') return true
    // The right may have been granted a moment ago.
    const authority = await maskedLookup(getUserAuthority)
    if (authority === 'EDIT') return true
    if (authority) application.open()
    return false
  }

  detail.opened.on(() => void getUserAuthority())
  // Who asked for the right to edit may have it by now.
  detail.shown.on(isBack => isBack && detail.authority !== 'EDIT' && void getUserAuthority())

  return { openApplyEditPopup }
})
