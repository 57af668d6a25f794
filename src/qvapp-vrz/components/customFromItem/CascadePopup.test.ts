import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import CascadeField from './CascadeField.vue'

const group = (name: string, ...ids: number[]) => ({
  name,
  children: ids.map(fieldId => ({ fieldId, fieldName: '其他', fieldValue: '其他' })),
})

it.each([
  ['its own option among namesakes', 22, 22],
  ['none of them while the record has an id of its own', 7, 7],
])('marks %s, and keeps it at "确定"', async (_, fieldId, kept) => {
  const field = reactive({
    fieldName: '认知途径',
    enableEdit: true,
    fieldId: fieldId as unknown,
    fieldValue: '其他',
    fieldValues: [group('线上', 12), group('线下', 22)],
  })
  const { root, tap } = mount(CascadeField, { filedInfo: field as never })
  await tap('认知途径')
  const marks = [...root.querySelectorAll('[role=radio]')].map(
    one => one.ariaChecked ?? one.getAttribute('aria-checked'),
  )
  expect(marks).toEqual(['false', String(kept === 22)])
  await tap('确定')
  expect(field).toMatchObject({ fieldId: kept, fieldValue: '其他' })
})
