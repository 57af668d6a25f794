import dayjs from 'dayjs'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { toTimestampMs } from '@/utils/date'
import { getRecordingCenterPage } from './recordingCenter'

export interface PhoneRecordBody {
  recordTime: string
  fileUrl?: string
  fileId?: string
  estateId?: string
  tenantId?: string
  /** Seconds; a web recorder sends `duration` instead. */
  recordDuration?: number
  duration?: number
}

export const savePhoneRecord = (params: PhoneRecordBody) =>
  POST({ url: `${servicePrefixes.DEFAULT}/app/phone-record/save`, params })

/** Whether the server has a recording that this user began at that time. */
export async function hasPhoneRecord(consultantUserId: string, recordTime: string, seconds: number) {
  const start = dayjs(recordTime)
  const format = 'YYYY-MM-DD HH:mm:ss'
  const { data } = await getRecordingCenterPage(
    {
      consultantUserId,
      startTime: start.format(format),
      // The server measures the length itself.
      endTime: start.add(seconds + 60, 'second').format(format),
      page: 1,
      size: 20,
    },
    { isShowToast: 'none' },
  )
  return (data?.records ?? []).some(({ startTime }) => toTimestampMs(startTime) === start.valueOf())
}
