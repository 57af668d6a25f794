/*
 * Decides whether the user may edit a customer and lets a viewer apply for that right. The check
 * asks the server each time, and only a viewer who agrees to the question goes on to `apply`. The
 * consultant's name in that question comes from `loadConsultant`, which the page has to call
 * itself.
 */
import {
  collaborateApprovalInitiate,
  collaborateUserAuthority,
  customerConsultantInfo,
  getCollaborateConfig,
} from '@/api/customerCollaborateApi'
import { provideApplyEdit } from '@/composables/useApplyEdit'
import { ask, showToast } from '@/platform/dialogs'

export interface LinkContext {
  vorId: string
  linkToken: string
  sourceType: string
  collaborateId: string
}

/** Provides the edit check to the page's popups; a viewer is offered to apply for the right. */
export function useEditRight(link: LinkContext, recordId?: () => string | undefined) {
  // Stands in the question until `loadConsultant` has brought a name, and stays if it brings none.
  let consultantName = '归属顾问'

  async function loadConsultant() {
    const { data } = await customerConsultantInfo({ vorId: link.vorId })
    consultantName = data?.name || consultantName
  }

  async function apply() {
    const { vorId } = link
    const customer = { sourceId: recordId?.() || vorId, vorId }
    // The id in the link comes first; the lookup runs only without one. If neither gives an id,
    // the user is told and nothing is sent.
    const collaborateId = link.collaborateId || (await getCollaborateConfig(customer)).data?.id
    if (!collaborateId) return showToast('暂时无法申请，请联系归属顾问')
    const { error } = await collaborateApprovalInitiate({ collaborateId, authority: 'EDIT', comment: '' })
    if (!error) showToast('已发送申请，请等待审核结果')
  }

  // Resolves to true only for a user who already holds EDIT. A failed check gives false without a
  // question, and so does a sent application, since it still awaits approval.
  async function openApplyEditPopup() {
    const { vorId, sourceType, linkToken } = link
    const { error, data } = await collaborateUserAuthority({
      vorId,
      sourceType,
      token: linkToken || undefined,
    })
    if (error) return false
    if (data?.authority === 'EDIT') return true
    if (await ask({ title: '申请编辑权限', content: `确认向${consultantName}申请编辑权限？` })) await apply()
    return false
  }
  provideApplyEdit(openApplyEditPopup)
  return { loadConsultant, openApplyEditPopup }
}
