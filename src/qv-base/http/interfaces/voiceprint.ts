/** The user's voiceprint, as far as other pages ask for it. */
import { GET } from '../http'
import { servicePrefixes } from '../servicePrefixes'

export interface VoiceprintStatus {
  status: 'NONE' | 'PROCESSING' | 'ACTIVE' | 'FAILED'
  /** An earlier voiceprint still holds. */
  hasActive?: boolean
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

export const getVoiceprintStatus = () =>
  GET<VoiceprintStatus>({ url: `${servicePrefixes.SAAS}/voiceprint/status`, isShowToast: 'none' })
