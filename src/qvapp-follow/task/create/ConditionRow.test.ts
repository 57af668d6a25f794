/*
 * Drives a single condition row through its pickers and its input, and checks the condition that
 * it hands back. Each test holds the condition in a ref that the render function reads and the
 * update handler replaces, so a change goes up and returns as a new prop as it would in a form.
 * The popups are replaced by plain buttons, which exist only while their popup is visible.
 */
import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { toFilterField, type FilterCondition } from '../utils/conditions'
import ConditionRow from './ConditionRow.vue'

// Each option becomes a button whose id is the option's value, so a test chooses by selector, such
// as #phone or #ne.
vi.mock('@/components/picker/QvSingleSelectPopup.vue', () => ({
  default: (props: { visible: boolean; options: { value: string }[]; onConfirm(chosen: object): void }) =>
    props.visible &&
    props.options.map(option => h('button', { id: option.value, onClick: () => props.onConfirm(option) })),
}))
vi.mock('@/components/popup/BottomPopup.vue', () => ({ default: () => null }))
vi.mock('@/components/picker/TreeSelectPop.vue', () => ({
  default: (props: { visible: boolean; onSubmit(choice: object): void }) =>
    props.visible &&
    h('button', { id: 'tree', onClick: () => props.onSubmit({ values: [{ value: '9001' }] }) }),
}))

it('takes the leaves chosen in the tree picker and closes it', async () => {
  const condition = ref<FilterCondition>({ id: 1, field: 'owner', operator: 'eq', values: [] })
  // The child makes valueKindOf answer 'tree', which is what brings up the tree picker instead of
  // the flat one.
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
    // The picker's button is rendered only after the first click has taken effect, so the next
    // selector would find nothing without this wait.
    await nextTick()
  }
  expect(condition.value.values).toEqual(['9001'])
  expect(root.querySelector('#tree')).toBeNull()
})

// Choosing the current field or operator again must keep 林. Another field also resets the
// operator, to the first one that operatorsOf lists for a text field: contains.
it.each([
  ['字段', 'name', { field: 'name', operator: 'eq', values: ['林'] }],
  ['字段', 'phone', { field: 'phone', operator: 'contains', values: [] }],
  ['关系', 'eq', { field: 'name', operator: 'eq', values: ['林'] }],
  ['关系', 'ne', { field: 'name', operator: 'ne', values: [] }],
])('empties the value only for another choice of the %s: %s', async (part, id, expected) => {
  const condition = ref<FilterCondition>({ id: 1, field: 'name', operator: 'eq', values: ['林'] })
  const { root } = mount(() =>
    h(ConditionRow, {
      fields: ['name', 'phone'].map(fieldKey => toFilterField({ fieldKey })),
      canPickField: () => true,
      modelValue: condition.value,
      'onUpdate:modelValue': changed => (condition.value = changed),
    }),
  )
  for (const selector of [`[aria-label^="筛选${part}"]`, `#${id}`]) {
    root.querySelector<HTMLElement>(selector)!.click()
    await nextTick()
  }
  expect(condition.value).toEqual({ id: 1, ...expected })
})

it.each([
  [{ fieldFormat: 7 }, ['2']],
  [{ type: 'duration' }, ['2.5']],
])('types 2.5 into a field %j, which keeps %j', async (kind, values) => {
  const condition = ref<FilterCondition>({ id: 1, field: 'visits', operator: 'after', values: [] })
  const { root } = mount(() =>
    h(ConditionRow, {
      fields: [toFilterField({ fieldKey: 'visits', ...kind })],
      canPickField: () => true,
      modelValue: condition.value,
      'onUpdate:modelValue': changed => (condition.value = changed),
    }),
  )
  const field = root.querySelector('input')!
  // Typing key by key passes through the half-finished "2.", which has to survive in a duration
  // for the 5 to land behind the point.
  for (const key of '2.5') await typeInto(field, field.value + key)
  expect(condition.value.values).toEqual(values)
})
