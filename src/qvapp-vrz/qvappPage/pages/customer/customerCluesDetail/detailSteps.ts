/** What the newer and the older customer detail page both do. */
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { isOk } from '@/qv-base/http/http'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { CustomerDetail, Id, JointGroup } from '@/qvapp-vrz/util/api/records'
import { callReportApi } from '@/qvapp-vrz/util/callReportApi'
import { callPhone } from '@/services/callPhone'
import { createSafeRequest, isClientFailure } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** Resolves to null when the server refuses. It rejects when no usable response came. */
export async function fetchCustomer(ids: { cusId?: Id; oppId?: Id }): Promise<CustomerDetail | null> {
  const response = await crmApi.getCrmUserDetails(ids)
  const isSessionOver = String(response.code) === '-1001'
  if (isClientFailure(response) || isSessionOver) throw response
  if (!isOk(response.code)) return null
  if (!response.data?.oppId) throw ''
  return { ...response.data, name: response.data.name?.trimStart() }
}

/** A call is reported only for somebody whom the online service knows. */
export async function callCustomer(phone: string, unionId?: string) {
  if ((await callPhone(phone)) && unionId)
    void callReportApi.reported({ phone, unionId, opId: getCurrentIdsSync().opId })
}

/** The page and the lists behind it follow the event. */
export async function removeFollower(group: JointGroup | null | undefined, oppId?: Id) {
  if (!(await ask({ title: '确认删除该联名从客户？', confirmText: '删除', danger: true }))) return false
  const [ok] = await createSafeRequest(customerCenterApi.removeGroup)({
    groupId: group?.groupId,
    oppIds: [oppId],
  })
  if (ok) {
    showToast('删除成功')
    events.emit('unionCustomerRefresh', { oppId: group?.master?.oppId })
  }
  return ok
}
