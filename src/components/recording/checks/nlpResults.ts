/** How the check panel arranges what the models found. */
import { modelTypeLabels } from '@/utils/recordingLabels'
import type { NlpModelResult, SpeechItem } from './api'

export const riskCategory = 3
/** Labels are not told apart by model. */
export const labelCategory = 4

interface ResultModel {
  id: string
  name: string
  child: NlpModelResult['child']
}
export interface ResultCategory {
  id: number
  name: string
  /** The tint of its marks. */
  style: string
  child: ResultModel[]
}

/** By category in the order of their numbers; the models of one keep theirs. */
export function resultsByCategory(results: readonly NlpModelResult[]): ResultCategory[] {
  const categories = new Map<number, ResultCategory>()
  for (const { modelCategory, modelId, modelName, modelVersion, child } of results) {
    const category = Number(modelCategory)
    const { label = '', tint = '' } = modelTypeLabels[category] ?? {}
    const known = categories.get(category) ?? { id: category, name: label, style: tint, child: [] }
    known.child.push({ id: modelId, name: `${modelName ?? ''}${modelVersion ?? ''}`, child: child ?? [] })
    categories.set(category, known)
  }
  return [...categories.values()].sort((one, other) => one.id - other.id)
}

/** What the transcript takes over: hits are marked and judged under the id of their speech item. */
export const checkOf = (item: SpeechItem, { style }: Pick<ResultCategory, 'style'>) => ({
  ...item,
  key: item.name,
  val: item.name,
  modelId: item.id,
  style,
})
export type SpeechCheck = ReturnType<typeof checkOf>
