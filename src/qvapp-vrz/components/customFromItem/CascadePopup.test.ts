/*
 * Mounts the cascade field on a reactive record, opens its sheet by tapping the field's name, and
 * reads which radio is ticked. Both groups offer an option called "其他", so the name alone can't
 * tell which one was chosen; the id has to decide.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import CascadeField from './CascadeField.vue'

const group = (name: string, ...ids: number[]) => ({
  name,
  children: ids.map(fieldId => ({ fieldId, fieldName: '其他', fieldValue: '其他' })),
})

// The stored '22' must match the option's number 22. With 7 no option has that id, so no namesake
// may be guessed. An empty value leaves both unmarked, even though 22 is an option's id.
it.each([
  ['its own option among namesakes', '22', '其他', true],
  ['none of them while the record has an id of its own', 7, '其他', false],
  ["none for an empty record, whose own id may be an option's too", 22, '', false],
])('marks %s, and keeps the answer at "确定"', async (_, fieldId, fieldValue, isMarked) => {
  const field = reactive({
    fieldName: '认知途径',
    enableEdit: true,
    fieldId: fieldId as unknown,
    fieldValue,
    fieldValues: [group('线上', 12), group('线下', 22)],
  })
  const { root, tap } = mount(CascadeField, { filedInfo: field as never })
  await tap('认知途径')
  const marks = [...root.querySelectorAll('[role=radio]')].map(
    one => one.ariaChecked ?? one.getAttribute('aria-checked'),
  )
  expect(marks).toEqual(['false', String(isMarked)])
  await tap('确定')
  expect(field).toMatchObject({ fieldId, fieldValue })
})

it('takes back the marked option, whichever type its id has', async () => {
  const field = reactive({
    fieldName: '认知途径',
    enableEdit: true,
    fieldId: '22' as unknown,
    fieldValue: '其他',
    fieldValues: [group('线下', 22)],
  })
  const { tap } = mount(CascadeField, { filedInfo: field as never })
  for (const name of ['认知途径', '其他', '确定']) await tap(name)
  expect(field).toMatchObject({ fieldId: '', fieldValue: '' })
})
