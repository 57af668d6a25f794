import { failureText } from '@/qv-base/http/failure'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { RecordingGroup, VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { visitVoiceApi } from '@/qvapp-vrz/util/api/visitVoice'
import { toTimestampMs } from '@/utils/date'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'

/** Without a file name the server binds what the badge recorded by itself. */
export const bindRecord = (visit: VisitListItem, fileName?: string, registrationDate = visit.receiveStart) =>
  visitVoiceApi.bindRecord({
    receptionId: visit.visitId,
    recordReceiveMarkList: fileName ? [fileName] : undefined,
    registrationDate,
    customerList: [{ customerPhone: visit.phone, customerName: visit.remarkName }],
  })

/** Resolves to the text of a failure, or to '' once the file is bound. */
export async function bindFile(visit: VisitListItem, recordName: string): Promise<string> {
  if (!recordName) return '没有文件名'
  try {
    await bindRecord(visit, recordName)
    await customerCenterApi.syncRecordStatus({ recordStatus: 1, visitId: visit.visitId, recordName })
    return ''
  } catch (error) {
    return failureText(error, '更新接访单录音状态失败')
  }
}

export async function findUnboundRecordings(): Promise<RecordingGroup[]> {
  const visitList = (await customerCenterApi.visitTime()).data?.visitList
  return (visitList?.length && (await visitVoiceApi.getCrmNotRecordList({ visitList })).data) || []
}

/** Where receptions are not confirmed nothing was bound at the start, so it is done on completion. */
export async function checkBadgeAfterCompletion(visit: VisitListItem) {
  const { visitId } = visit
  if ((await customerCenterApi.getHasSureRecep()).data || !getAuthConfig().aiVoiceCard?.permit) return
  // The server expects these placeholders and answers for the signed-in consultant.
  const { data: card } = await visitVoiceApi.getConsultantWordCard({ phone: 'xxx', currentEstateId: 'xxx' })
  if (!card?.workCard) return
  if (!card.isCardWifi) {
    await customerCenterApi.sendOpenVoiceCardFailedMsg({ visitId, opId: getCurrentIdsSync().opId })
  } else if (card.voiceName) {
    await bindRecord(visit, card.voiceName, visit.visitTime)
    await customerCenterApi.syncRecordStatus({ recordStatus: 1, visitId })
  }
}

/** The groups with a choice, reduced to their chosen recordings. `chosen` is keyed by a group's position. */
export const visitBandVoiceList = (
  voiceList: readonly RecordingGroup[],
  chosen: Record<number, Id[] | undefined>,
) =>
  voiceList
    .map((group, at) => ({
      ...group,
      customerList: [{ customerPhone: group.phone, customerName: group.cusName }],
      recordList: (group.recordList ?? [])
        .filter(record => chosen[at]?.includes(record.recordId))
        .map(record => ({
          ...record,
          recordName: record.filePath,
          recordTimer: (toTimestampMs(record.recordEndDate) - toTimestampMs(record.recordDate)) / 60_000 || 0,
        })),
    }))
    .filter(group => group.recordList.length)
