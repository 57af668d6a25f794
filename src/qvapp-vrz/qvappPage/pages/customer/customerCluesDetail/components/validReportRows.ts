import { listOf } from '@/qv-base/http/dataOf'

const labels = {
  agentName: '经纪人',
  agentPhone: '经纪人手机号',
  systemName: '经纪人身份',
  repTime: '报备时间',
  superiorAgentName: '经纪人上线',
  // The server spells it this way.
  superiorAgentSysyemName: '经纪人身份',
}

/** The filled rows of a customer's valid agent report. */
export const validReportRows = (report: readonly { key: string; value: string }[] | null | undefined) =>
  Object.entries(labels)
    .map(([key, name]) => ({
      name,
      value: listOf(report).find(entry => entry.key === key)?.value ?? '',
      isPhone: key === 'agentPhone',
    }))
    .filter(row => row.value)
