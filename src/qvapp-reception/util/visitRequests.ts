import { listOf } from '@/qv-base/http/dataOf'
import { isMaskedPhone } from '@/qvapp-vrz/components/customFromItem/phoneRows'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { AgentReportInfo, VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { customerPhoneText } from '@/utils/customerText'
import { sameId } from '@/utils/ids'
import type { DeskQuery } from './routes'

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

/** Different visitors may share a masked number, so a visit with one is recognised by its report. */
export async function fetchOpenVisits({ phone = '', repId, visitId }: DeskQuery) {
  // The draft on the form appears once it is submitted.
  const status = visitId ? ['1', '2'] : ['0', '1', '2']
  const query = { status, mark: 0, registerAway: '', phone, pageNo: 1, pageSize: 10 }
  return listOf((await visitApi.getVisitListV3(query)).data?.data).filter(row =>
    isMaskedPhone(phone) ? sameId(row.repId, repId) : row.phone === phone || row.phones?.includes(phone),
  )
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
