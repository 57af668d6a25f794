import dayjs from 'dayjs'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { sameId } from '@/utils/ids'
import { getAudioInfo } from './audioApi'
import { getRecordingCenterPage } from './recordingCenter'

/** The user waits meanwhile. */
const quiet = { isShowToast: 'none', timeout: 10_000 } as const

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
  POST({ url: `${servicePrefixes.DEFAULT}/app/phone-record/save`, params, isFormatParams: true })

/** Whether the server has a recording of this user with this very file. */
export async function hasPhoneRecord(
  consultantUserId: string,
  recordTime: string,
  seconds: number,
  fileId?: string,
) {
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
    quiet,
  )
  const records = (data?.records ?? []).map(({ audioId }) =>
    getAudioInfo({ id: audioId, audioType: 1 }, quiet),
  )
  return (await Promise.all(records)).some(({ data }) => sameId(data?.fileId?.id, fileId))
}
