/** What the speech models found in recordings. */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface SpeechHit {
  /** ms from the recording's start. */
  beginTime: number
  endTime: number
  speechId?: string
  speechName?: string
  text?: string
  textContext?: string
  matches?: string[]
  [field: string]: any
}
export interface SpeechHitRecord {
  audioId?: string
  fileId?: { id?: string; name?: string; url?: string; audioId?: string } | null
  hitItemList?: SpeechHit[]
  [field: string]: any
}

/** By recordings, or by a field of the review. */
export const getSpeechHitList = (params: {
  audioIds?: string[]
  estateId?: string
  speechIdList?: string[]
  [field: string]: unknown
}) => POST<SpeechHitRecord[]>({ url: `${servicePrefixes.DEFAULT}/audio/nlp/speech:hitList`, params })

export interface CustomerSpeechHits {
  audioId?: string
  hitItemList?: { beginTime?: number | string; speechList?: { speechId?: string; speechName?: string }[] }[]
}

/** Where in a customer's recordings the words of the profile were said. */
export const getCustomerSpeechHits = (params: { customerId: string }) =>
  POST<CustomerSpeechHits[]>({ url: `${servicePrefixes.DEFAULT}/audio/nlp/customer:hitList`, params })
