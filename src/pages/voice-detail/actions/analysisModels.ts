/*
 * Turns models as the server lists them into a selection with text ids, limited to the offered
 * kinds and sorted by kind. The offered kinds drive both the choice on the page and this filter.
 */
import type { AnalysisModel } from '@/api/visitor-order'
import { modelTypeLabels } from '@/utils/recordingLabels'

/** Models as somebody has chosen them. */
export interface AnalysisModelSelection {
  id: string
  modelName: string
  modelCategory: number
  versionNoText: string
}

/** The kinds that a person can choose, in the order in which they are shown. */
export const modelCategories = [
  ...[1, 2, 3, 4].map(value => ({ value, label: modelTypeLabels[value].label })),
  { value: 6, label: '沟通表现' },
]
const isOffered = (category: number) => modelCategories.some(({ value }) => value === category)

/**
 * Nothing given yields empty results. A missing kind becomes NaN, which matches no offered kind,
 * so that model is dropped. `text` skips models without a name and can therefore name fewer than
 * `ids` holds.
 */
export function normalizeVisitModelsToSelection(given: readonly Partial<AnalysisModel>[] | undefined) {
  const models = (given ?? [])
    .filter(({ id }) => id !== undefined && id !== null && id !== '')
    .map(({ id, modelName, modelCategory, versionNoText }): AnalysisModelSelection => ({
      id: String(id),
      modelName: modelName ?? '',
      modelCategory: Number(modelCategory),
      versionNoText: versionNoText ?? '',
    }))
    .filter(({ modelCategory }) => isOffered(modelCategory))
    .sort((a, b) => a.modelCategory - b.modelCategory)
  return {
    ids: models.map(({ id }) => id),
    text: models
      .map(({ modelName }) => modelName)
      .filter(Boolean)
      .join('、'),
    models,
  }
}
