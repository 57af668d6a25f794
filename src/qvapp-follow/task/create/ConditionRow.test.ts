import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { toFilterField, type FilterCondition } from '../utils/conditions'
import ConditionRow from './ConditionRow.vue'

vi.mock('@/components/picker/QvSingleSelectPopup.vue', () => ({ default: () => null }))
vi.mock('@/components/popup/BottomPopup.vue', () => ({ default: () => null }))
vi.mock('@/components/picker/TreeSelectPop.vue', () => ({
  default: (props: { visible: boolean; onSubmit(choice: object): void }) =>
    props.visible &&
    h('button', { id: 'tree', onClick: () => props.onSubmit({ values: [{ value: '9001' }] }) }),
}))

it('takes the leaves chosen in the tree picker and closes it', async () => {
  const condition = ref<FilterCondition>({ id: 1, field: 'owner', operator: 'eq', values: [] })
  const options = [{ value: 'team', children: [{ value: '9001' }] }]
  const { root } = mount(() =>
    h(ConditionRow, {
      fields: [toFilterField({ fieldKey: 'owner', options })],
      canPickField: () => true,
      modelValue: condition.value,
      'onUpdate:modelValue': changed => (condition.value = changed),
    }),
  )

  for (const selector of ['[aria-label^="筛选值"]', '#tree']) {
    root.querySelector<HTMLElement>(selector)!.click()
    await nextTick()
  }
  expect(condition.value.values).toEqual(['9001'])
  expect(root.querySelector('#tree')).toBeNull()
})
