import { h, ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import type { EditedGroup } from '../template'
import ClassSort from './ClassSort.vue'

it('adds cards to the group that was tapped last, however late the catalogue arrives', async () => {
  const answers: (() => void)[] = []
  const catalogue = [{ cardInfoId: 'c', name: '到访' }]
  const backend = useBackend({
    'GET /quantum/card/catalogue': () =>
      new Promise(resolve => answers.push(() => resolve({ data: catalogue }))),
  })
  const groups = ref<EditedGroup[]>(['常用', '团队'].map(name => ({ groupId: name, name, cardInfoList: [] })))
  onTestFinished(backend.end)
  const { tap } = mount(() => h(ClassSort, { modelValue: groups.value }))
  await tap('添加', 0)
  await tap('添加', 1)
  await expect.poll(() => answers.length).toBeGreaterThan(0)
  answers.forEach(answer => answer())
  await tap('到访')
  await tap('关闭')
  expect(groups.value.map(group => group.cardInfoList.length)).toEqual([0, 1])
})
