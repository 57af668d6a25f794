/** The AI clone's settings for one sending, as they travel between the sending page and the settings page. */
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import type { appEvents } from '@/qv-base/utils/globalData'
import { deepClone } from '@/utils/deepClone'
import { isLink } from '../selfCard/materials/cardFiles'
import { sendEntries, tickedOf, type MaterialSection } from './sendMaterials'

declare module '@/platform/events' {
  interface Events {
    [appEvents.selfCardSendAiConfigSaved]: AiCloneSendConfig
  }
}

export const aiCloneDraftOf = (
  cacheKey: string,
  cardId: string,
  showAiAssistant: boolean,
  sections: MaterialSection[],
) => ({
  cacheKey,
  cardId,
  showAiAssistant,
  aiFileGroups: sendEntries(tickedOf(sections).filter(item => !isLink(item))),
  aiMaterialsSections: deepClone(sections),
})
export type AiCloneDraft = ReturnType<typeof aiCloneDraftOf>
type AiCloneSendConfig = AiCloneDraft & { allowProjectMaterial: boolean }

export function saveAiCloneDraft(draft: AiCloneDraft) {
  try {
    if (draft.cacheKey) storage.set(draft.cacheKey, draft)
  } catch (thrown) {
    reportError('save ai draft cache', thrown)
  }
}

const keyPrefix = 'QV_SELF_CARD_AI_CONFIG_'
export const aiDraftKey = (cardId: string) => keyPrefix + cardId
/** The key comes from a route, so it may only name a draft and not just any stored record. */
export const checkedDraftKey = (key: string) => (key.trim().startsWith(keyPrefix) ? key.trim() : '')

/** A draft of another card is ignored. */
export function loadAiCloneDraft(cacheKey: string, cardId: string): Partial<AiCloneDraft> | undefined {
  const draft = cacheKey && storage.get(cacheKey)
  if (!draft || typeof draft !== 'object') return
  const draftCardId = String(draft.cardId ?? '').trim()
  return cardId && draftCardId && draftCardId !== cardId ? undefined : draft
}

export function flagOf(value: unknown, otherwise = true): boolean {
  const text = String(value ?? '')
    .trim()
    .toLowerCase()
  return ['1', 'true'].includes(text) || (!['0', 'false'].includes(text) && otherwise)
}
