/** The user's voiceprint: by it the server tells their voice from the customer's in badge recordings. */
import { DELETE, GET, POST } from '../http'
import { servicePrefixes } from '../servicePrefixes'

export interface VoiceprintStatus {
  status: 'NONE' | 'PROCESSING' | 'ACTIVE' | 'FAILED'
  /** An earlier voiceprint still holds. */
  hasActive?: boolean
  /** Since when the voiceprint in force holds. */
  activeTime?: string
  /** Why the last generation failed. */
  failReason?: string
  [field: string]: any
}

export const VoiceprintStatusKind = {
  EMPTY: 'EMPTY',
  PROCESSING: 'PROCESSING',
  ACTIVE: 'ACTIVE',
  FAILED: 'FAILED',
  RERECORD_PROCESSING: 'RERECORD_PROCESSING',
  RERECORD_FAILED: 'RERECORD_FAILED',
} as const
export type VoiceprintStatusKind = keyof typeof VoiceprintStatusKind

export function voiceprintKind(record?: VoiceprintStatus | null): VoiceprintStatusKind | undefined {
  const status = record?.status || 'NONE'
  if (status === 'NONE') return 'EMPTY'
  if (status === 'ACTIVE') return 'ACTIVE'
  if (status === 'PROCESSING' || status === 'FAILED') return record?.hasActive ? `RERECORD_${status}` : status
  return undefined
}

export interface VoiceprintQuality {
  /** The whole verdict. */
  pass: boolean
  items: { key: 'duration' | 'noise' | 'clarity' | (string & {}); passed?: boolean }[]
  qcPayload?: {
    speechLevelDbfs?: number
    /** 0 to 1. */
    clippingRatio?: number
  }
}

const path = `${servicePrefixes.SAAS}/voiceprint`

export const getVoiceprintStatus = () => GET<VoiceprintStatus>({ url: `${path}/status` })

/** The recording page shows itself what went wrong. */
const silent = { isShowToast: 'none', isReject: false } as const

export const checkVoiceprintQuality = (params: { fileId: string }) =>
  POST<VoiceprintQuality>({ url: `${path}/quality`, params, ...silent })

export const submitVoiceprintTask = (params: { fileId: string; projectId: string }) =>
  POST({ url: `${path}/task`, params, isFormatParams: true, ...silent })

export const withdrawVoiceprint = () => DELETE({ url: path })
