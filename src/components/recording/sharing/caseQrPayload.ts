/** What a poster's code says: the app's scanner opens the passage in its tenant and project. */
export interface CaseShareQrPayload {
  url: '/pages/voice-detail/index'
  estateId?: string
  tenantId?: string
  params: { id: string; sourceType: 3; pageSource: 'qrcode'; sourceTypeId: string }
}

export const caseQrPayload = (
  caseShareRecordId = '',
  { estateId, tenantId }: { estateId?: string; tenantId?: string },
): CaseShareQrPayload => ({
  url: '/pages/voice-detail/index',
  estateId,
  tenantId,
  params: { id: caseShareRecordId, sourceType: 3, pageSource: 'qrcode', sourceTypeId: caseShareRecordId },
})
