/*
 * Checks how raw model results are grouped into sorted categories, and how a speech item becomes a
 * check for the transcript.
 */
import { expect, it } from 'vitest'
import type { NlpModelResult } from './api'
import { checkOf, resultsByCategory } from './nlpResults'

const result = (modelCategory: number | string, modelId: string, modelVersion = ''): NlpModelResult => ({
  modelCategory,
  modelId,
  modelName: `模型${modelId}`,
  modelVersion,
  child: [{ name: `组${modelId}`, child: [] }],
})

it('shows categories by number and the models of one in their order', () => {
  // Categories come as strings and numbers, so '1' and 1 have to meet in one group. Within it z
  // stays before a, as the order of arrival counts and not the name.
  const list = resultsByCategory([result('2', 'b'), result(4, 'c'), result('1', 'z', 'V2'), result(1, 'a')])
  expect(list.map(({ id, name }) => `${id} ${name}`)).toEqual(['1 销讲模型', '2 需求挖掘', '4 标签模型'])
  expect(list[0].child.map(({ name, child }) => `${name} ${child[0].name}`)).toEqual([
    '模型zV2 组z',
    '模型a 组a',
  ])
  expect(resultsByCategory([])).toEqual([])
})

it('hands a speech item on with its tint and under its own id', () => {
  // `more` stands for a field that the type does not know; it has to pass through.
  const item = { id: '45', name: '地铁距离', hitItemList: [], more: 1 }
  const style = '#0c5eff1a'
  expect(checkOf(item, { style })).toEqual({
    ...item,
    key: '地铁距离',
    val: '地铁距离',
    modelId: '45',
    style,
  })
})
