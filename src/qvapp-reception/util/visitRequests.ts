import { isMaskedPhone } from '@/qvapp-vrz/components/customFromItem/phoneRows'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { AgentReportInfo, VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { customerPhoneText } from '@/utils/customerText'

/** A masked number is looked up by its report, a whole one by itself. */
export async function findPhoneRecord(
  phone?: string,
  repId?: string,
  visitId?: string,
): Promise<VisitPhoneRecord | undefined> {
  const record = isMaskedPhone(phone)
    ? (await visitApi.getHiddenNumber({ repId })).data?.crmCusVisitPhoneVo
    : (await visitApi.getCrmVisitPhone({ phone, visitId })).data
  return record && Object.keys(record).length ? record : undefined
}

export const agentChannelText = ({ agentChannel, agentSubChannel }: AgentReportInfo) =>
  [agentChannel, agentSubChannel].filter(Boolean).join('-')

export const agentFacts = (report: AgentReportInfo) => [
  { label: '经纪人类型：', value: agentChannelText(report) },
  {
    label: '经纪人信息：',
    value: [report.agentName, customerPhoneText(report.agentPhone)].filter(Boolean).join(' '),
  },
  { label: '报备时间：', value: report.repTime },
]
