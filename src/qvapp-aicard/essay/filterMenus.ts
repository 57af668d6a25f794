/*
 * Computes the options of the four filter menus and the filter that a request sends. The choices
 * are a plain record that is replaced and never changed in place: `withChoice` makes the next one,
 * `optionsOf` reads it to find the branch of the tree for a menu, and `filterOf` translates it for
 * the server.
 */
import { listOf } from '@/qv-base/http/dataOf'
import type { EssayFilter, EssayModelTree, FilterOption } from './api/essay'

export type MenuKey = keyof EssayFilter
export type Choices = Record<MenuKey, FilterOption>

/**
 * The status entry has id 3 because 0 is a real status there. The keys stand in menu order, which
 * `menuKeys` takes over.
 */
export const allOptions: Choices = {
  modelId: { id: 0, label: '全部模型' },
  dimensionId: { id: 0, label: '全部维度' },
  speechId: { id: 0, label: '全部话术' },
  studyStatus: { id: 3, label: '全部状态' },
}
export const menuKeys = Object.keys(allOptions) as MenuKey[]
export const isChosen = (choices: Choices, key: MenuKey) => choices[key].id !== allOptions[key].id

/** A model or dimension without children leaves the next menu without options. */
export function optionsOf(
  key: MenuKey,
  choices: Choices,
  tree: EssayModelTree,
  status: FilterOption[],
): FilterOption[] {
  // Sorts a copy, since `sort` would reorder the shared list. Descending ids put "all" first: 3,
  // 2, 1, 0.
  if (key === 'studyStatus') return [...status].sort((a, b) => Number(b.id) - Number(a.id))
  const models = listOf(tree)
  // With no model chosen the id is 0. No model is found then, and the dimensions come out empty
  // unless a model has that very id.
  const dimensions = listOf(models.find(({ modelId }) => modelId === choices.modelId.id)?.dimensionInfos)
  const speeches = listOf(
    dimensions.find(({ dimensionId }) => dimensionId === choices.dimensionId.id)?.speechInfos,
  )
  const options = {
    modelId: models.map(({ modelId, modelName }) => ({ id: modelId, label: modelName })),
    dimensionId: dimensions.map(({ dimensionId, dimensionName }) => ({
      id: dimensionId,
      label: dimensionName,
    })),
    speechId: speeches.map(({ speechId, speechName }) => ({ id: speechId, label: speechName })),
  }[key]
  // The parent of a speech is its dimension, and that of a dimension its model. A model has none,
  // so its menu offers "all" even for an empty tree.
  const isParentChosen =
    key !== 'modelId' && isChosen(choices, key === 'speechId' ? 'dimensionId' : 'modelId')
  return isParentChosen && !options.length ? [] : [allOptions[key], ...options]
}

/** Choosing a model or a dimension resets the menus below it. */
export const withChoice = (choices: Choices, key: MenuKey, option: FilterOption): Choices => ({
  ...choices,
  ...(key === 'modelId' && { dimensionId: allOptions.dimensionId }),
  ...((key === 'modelId' || key === 'dimensionId') && { speechId: allOptions.speechId }),
  [key]: option,
})

export function filterOf(choices: Choices): EssayFilter {
  // Compares with the "all" entry and not with zero, so status 0 goes out as 0 and status 3 as
  // null.
  const idOf = (key: MenuKey) => (isChosen(choices, key) ? choices[key].id : null)
  return {
    modelId: idOf('modelId'),
    dimensionId: idOf('dimensionId'),
    speechId: idOf('speechId'),
    studyStatus: idOf('studyStatus'),
  }
}
