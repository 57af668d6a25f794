/*
 * Walks through a two-level tree by taps and checks the ids submitted at the end.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import TreeSelectPop from './TreeSelectPop.vue'

const leaf = (id: string) => ({ id, value: id, name: id })
const list = [
  { id: '1', name: '主城区', children: [leaf('西湖区'), leaf('滨江区')] },
  { id: '2', name: '近郊', children: [leaf('余杭区')] },
]

// Looking into "近郊" alone keeps "西湖区"; choosing "余杭区" replaces it, and going back to another
// branch does not undo that. Tapping the chosen leaf again clears it.
it.each([
  [['近郊', '确认'], ['西湖区']],
  [['主城区', '居住区域', '近郊', '余杭区', '居住区域', '主城区', '确认'], ['余杭区']],
  [['主城区', '西湖区', '确认'], []],
])('keeps the one answer while its branches are looked through: %j', async (taps, ids) => {
  const submitted: string[][] = []
  const { tap } = mount(TreeSelectPop, {
    visible: true,
    fieldName: '居住区域',
    fieldFormat: 8,
    list,
    activeIds: ['西湖区'],
    onSubmit: ({ values }: { values: { id: string }[] }) => submitted.push(values.map(({ id }) => id)),
  })
  for (const text of taps) await tap(text)
  expect(submitted).toEqual([ids])
})
