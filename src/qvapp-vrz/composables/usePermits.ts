import { reactive } from 'vue'
import { createSafeRequest } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { type ClientBtnPermit, customerCenterApi } from '../util/api/customerCenter'

export interface Permits extends ClientBtnPermit {
  jointBtnPermissions?: boolean
  applyBtnState?: boolean
}

/** What the project allows on customer cards. A failed load keeps the earlier values and resolves to false. */
export function usePermits() {
  const permits = reactive<Permits>({})
  const estate = () => ({ estateId: getCurrentIdsSync().estateId })

  async function loadJoint() {
    const [ok, data] = await createSafeRequest(customerCenterApi.getJointBtnPermissions)()
    if (ok) permits.jointBtnPermissions = !!data
    return ok
  }
  async function loadButtons() {
    const [ok, data] = await createSafeRequest(customerCenterApi.getClientBtnPermit)(estate())
    if (ok) Object.assign(permits, data)
    return ok
  }
  async function loadApply() {
    const [ok, data] = await createSafeRequest(customerCenterApi.getApplyBtnState)(estate())
    if (ok) permits.applyBtnState = !!data
    return ok
  }
  return {
    permits,
    loadJoint,
    loadButtons,
    loadApply,
    /** The managers' pages ask for the buttons only after the joint permit has answered. */
    loadManagerPermits: async () => (await loadJoint()) && loadButtons(),
    mayAddCustomer: () =>
      !!(permits.expansionCusEntryPermit?.enableFlag || permits.callCusEntryPermit?.enableFlag),
  }
}
