import { useSubmit } from '@/composables/useSubmit'
import { ask } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { marketingApi } from './api'
import type { AgentCustomerReport } from './records'

/** Only a report that lapsed or was refused can be made again. */
export const canReReport = ({ repShowStatus }: AgentCustomerReport) =>
  [8, 9, 10].includes(Number(repShowStatus))

/** Reports a customer again and shows the verdict; `onSuccess` runs once a success has been acknowledged. */
export const useReReport = (onSuccess: () => unknown) =>
  useSubmit(async ({ repId, repChannelId, agentId, repPhone: phone }: AgentCustomerReport) => {
    const { opId } = getCurrentIdsSync()
    const { data } = await marketingApi.reReport({
      repId,
      repChannelId,
      agentId,
      opId,
      phone,
      reportStatus: 0,
    })
    // The server would refuse another one, so no page may offer it.
    if (data?.flag) events.emit('customerRefresh', { repIds: [repId] })
    const title = data?.flag ? '推荐成功' : '推荐失败'
    await ask({ title, content: data?.reason ?? '', showCancel: false, confirmText: '知道了' })
    if (data?.flag) void onSuccess()
  })
