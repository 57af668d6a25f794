/** Where a value of the profile comes from: opens the review, the recording or the follow-up behind it. */
import { queryPankeIm } from '@/api/pankeApi'
import { getFollowFieldHits } from '@/api/follow-api'
import { getCustomerSpeechHits, type CustomerSpeechHits } from '@/api/speechModelApi'
import type { FieldSnapshot } from '@/api/customerPortraitApi'
import { showToast } from '@/platform/dialogs'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { openProductPage } from '@/qv-base/utils/openProductPage'
import { openFieldTarget } from '@/services/openFieldTarget'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { valuesIn } from './portraitEdit'

export interface EvidenceIds {
  vorId: string
  fieldId: string
  /** In the badge service; absent for a customer who is not there. */
  customerId?: string
  aiVoiceId?: string
  /** The user may see reviews of this customer. */
  pankeVisible?: boolean
  /** Set on the page behind a shared link, which leads to fewer places. */
  shared?: { fieldCode?: string; lastVisitId?: string; isNlpModel?: boolean }
}

/** The recordings in which one of the names was said, and where the first begins. */
export function hitRecordings(records: readonly CustomerSpeechHits[], names: readonly string[]) {
  const hits = listOf(records).flatMap(({ audioId, hitItemList }) =>
    names.flatMap(name =>
      listOf(hitItemList)
        .filter(({ speechList }) =>
          listOf(speechList).some(({ speechId, speechName }) => speechId && speechName === name),
        )
        .map(({ beginTime }) => ({ audioId, beginTime })),
    ),
  )
  const ids = [...new Set(hits.map(({ audioId }) => audioId).filter(Boolean))]
  return { ids, startTime: hits[0]?.beginTime }
}

async function openLastVisit({ aiVoiceId, shared }: EvidenceIds) {
  if (!shared?.lastVisitId) return showToast('暂无来访记录')
  if (aiVoiceId) await openPage(pageUrl('/qvapp-aicard/visitorDetail/customer', { id: shared.lastVisitId }))
}

async function openReview(ids: EvidenceIds, isCloseEdit: boolean) {
  const { customerId, fieldId, pankeVisible, shared } = ids
  if (shared?.fieldCode === 'deal_status') return openLastVisit(ids)
  if (!customerId || !pankeVisible) return
  const found = await maskedLookup(() => queryPankeIm({ customerId, type: 0, ...(!shared && { fieldId }) }))
  if (!found) return
  await openFieldTarget({ ...found.data, customerId, fieldId, isCloseEdit })
  safeCustomReport({ eventType: 'button_click' }, { button_title: '客户详情-点击客户画像编辑' })
}

async function getAudio({ aiVoiceId }: EvidenceIds, record: FieldSnapshot) {
  if (!aiVoiceId) return
  const found = await maskedLookup(() => getCustomerSpeechHits({ customerId: aiVoiceId }))
  if (!found?.data) return
  const { ids, startTime } = hitRecordings(found.data, valuesIn(record.tagValue))
  if (!ids.length) return showToast('暂无音频')
  const redirectUrl = buildVoiceDetailRoute({ id: ids, sourceType: 1, startTime })
  await openProductPage({ production: 'card', redirectUrl })
}

async function getFollowAudio({ vorId }: EvidenceIds, record: FieldSnapshot) {
  const [hitItem] = valuesIn(record.tagValue)
  const found = hitItem
    ? await maskedLookup(() => getFollowFieldHits({ customerId: vorId, hitItem }))
    : { data: [] }
  if (!found) return
  const hit = found.data?.[0]
  if (!hit) return showToast('暂无数据')
  const redirectUrl = buildVoiceDetailRoute({
    id: hit.followId,
    sourceFollowType: hit.followMethod ?? 0,
    startTime: hit.beginTime,
  })
  await openProductPage({ production: 'card', redirectUrl })
}

/** Whether a tap on the field's source can open it. */
export const hasEvidence = ({ trace }: FieldSnapshot, ids: EvidenceIds): boolean =>
  trace === 'panke'
    ? Boolean(ids.customerId && ids.pankeVisible)
    : trace === 'aivoice'
      ? Boolean(ids.aiVoiceId)
      : trace === 'follow'

/** Behind a shared link the control stays, greyed out, when it leads nowhere. */
export const offersEvidence = (record: FieldSnapshot, ids: EvidenceIds): boolean =>
  ids.shared
    ? record.trace === 'panke' || (record.trace === 'aivoice' && !ids.shared.isNlpModel)
    : hasEvidence(record, ids)

export async function handleTransit(
  record: FieldSnapshot,
  ids: EvidenceIds,
  isCloseEdit = Boolean(ids.shared),
) {
  if (record.trace === 'panke') await openReview(ids, isCloseEdit)
  if (record.trace === 'aivoice') await getAudio(ids, record)
  if (record.trace === 'follow') await getFollowAudio(ids, record)
}
