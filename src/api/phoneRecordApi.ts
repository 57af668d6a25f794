import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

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
