/** What the editor hands to the effect check. It is stored, so it survives a reload of that page. */
import type { TemplateSavePayload } from '@/api/template-records'
import { storage } from '@/platform/storage'

export interface EffectCheckDraft {
  savePayload: TemplateSavePayload
  publishMeta: { isEdit: boolean; isCustom: boolean }
}

const key = 'template-effect-check-draft'

export const saveEffectCheckDraft = (draft: EffectCheckDraft) => storage.set(key, draft)
export const readEffectCheckDraft = () => storage.get<Partial<EffectCheckDraft>>(key)
export const removeEffectCheckDraft = () => storage.remove(key)
