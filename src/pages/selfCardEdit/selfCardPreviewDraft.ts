/** Lets the preview page show edits that are not saved yet. */
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import type { CardPreview } from '../selfCard/cardApi'
import type { CardForm } from './cardForm'

/**
 * Marks the keys of drafts: saving removes whatever begins with it, and loading refuses any other
 * key.
 */
const keyPrefix = 'QV_SELF_CARD_PREVIEW_DRAFT_'

/**
 * Hidden sections are emptied here, and the remaining switches move to the top level. The files of
 * the AI are left out; `cardFiles` repeats the materials, numbered from 1.
 */
function normalizeCardPreview({ displayConfig, aiQaKnowledgeBases: _, ...form }: CardForm): CardPreview {
  const { showPersonalIntro, showProjectIntro, showProjectMaterial, ...buttons } = displayConfig
  const materials = (showProjectMaterial ? form.projectMaterialFiles : []).map(file => ({
    ...file,
    bizType: file.bizType ?? 1,
    fileId: file.fileId ?? file.id ?? 0,
  }))
  return {
    ...form,
    ...buttons,
    showAboutBtn: false,
    personalIntroTitle: showPersonalIntro ? '个人简介' : '',
    personalIntroContext: showPersonalIntro ? form.personalIntroContext : '',
    projectIntroItems: (showProjectIntro ? form.projectIntroItems : []).map((item, index) => ({
      ...item,
      sortNo: Number(item.sortNo) > 0 ? item.sortNo : index + 1,
    })),
    projectMaterialFiles: materials,
    cardFiles: materials.map((file, index) => ({ ...file, sortNo: index + 1 })),
  }
}

/** Returns the draft's key, or '' when it could not be stored. Earlier drafts are removed. */
export function saveCardPreviewDraft(form: CardForm): string {
  const createdAt = Date.now()
  const random = Math.random().toString(36).slice(2, 10)
  // Time and random part give each save a key of its own, so an old key finds nothing instead of a
  // newer draft. A blank card id becomes `unknown`.
  const cacheKey = `${keyPrefix}${String(form.cardId).trim() || 'unknown'}_${createdAt}_${random}`
  try {
    // Earlier drafts go before the new one is written. If writing then fails, none is left, and
    // the caller learns it from the ''.
    for (const key of storage.keys()) if (key.startsWith(keyPrefix)) storage.remove(key)
    storage.set(cacheKey, { cacheKey, createdAt, previewData: normalizeCardPreview(form) })
    return cacheKey
  } catch (thrown) {
    reportError('save self card preview draft cache', thrown)
    return ''
  }
}

export function loadCardPreviewDraft(key: string): CardPreview | undefined {
  // A foreign key, a missing entry and preview data that is no object all give undefined.
  const previewData = key.trim().startsWith(keyPrefix) && storage.get(key.trim())?.previewData
  return previewData && typeof previewData === 'object' ? previewData : undefined
}
