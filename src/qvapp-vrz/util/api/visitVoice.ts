/** The recording service's requests that tie badge recordings to visits. */
import { vrzEndpoint } from '@/vorenza/qv-base/http/request'
import type { BadgeRecording, RecordingGroup } from './visitRecords'

export interface BindRecordRequest {
  receptionId: string
  registrationDate?: string
  /** File names; left out for a badge that records by itself. */
  recordReceiveMarkList?: string[]
  salePhone?: string
  /**
   * The list itself is required, but both fields of an entry are optional, so an entry may carry a
   * phone without a name or the reverse.
   */
  customerList: { customerPhone?: string; customerName?: string }[]
}

/**
 * Picked from the request, so a change to either field there carries over. It has no
 * `receptionId`: a failure can be told only by its customers and date, and either may be missing.
 */
export type FailedBinding = Partial<Pick<BindRecordRequest, 'customerList' | 'registrationDate'>>

/**
 * `bindingRecordList` can resolve and still report failures, so its `errorList` has to be read;
 * `bindRecord` returns no data to inspect.
 */
export const visitVoiceApi = {
  bindRecord: vrzEndpoint<void, BindRecordRequest>('POST', '/voice/bindRecord'),
  bindingRecordList: vrzEndpoint<{ errorList?: FailedBinding[] | null } | null>(
    'POST',
    '/voice/bindingRecordList',
  ),
  getCrmNotRecordList: vrzEndpoint<RecordingGroup[] | null>('POST', '/voice/getCrmNotRecordList'),
  getVisitRecordList: vrzEndpoint<BadgeRecording[] | null>('POST', '/voice/getVisitRecordList'),
  getConsultantWordCard: vrzEndpoint<{ workCard?: boolean; isCardWifi?: boolean; voiceName?: string } | null>(
    'POST',
    '/voice/getConsultantWordCard',
  ),
}
