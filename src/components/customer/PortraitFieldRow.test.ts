/*
 * Checks that editing a portrait field keeps characters which a plain input could lose: line
 * breaks in a text and the range mark in a number field. The row is wired to a ref as a host would
 * do it, and the typed value is read back through getFieldValue.
 */
import { expect, it } from 'vitest'
import { h, ref } from 'vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { applyCustomerTagsToPortrait, getFieldValue, normalizeField } from '@/utils/portraitFields'
import PortraitFieldRow from './PortraitFieldRow.vue'

it.each([
  ['the line breaks of a text', 3, '阿里\n云栖', '阿里\n云栖总部'],
  ['the mark of a range in a number field', 7, '100～150', '100～160'],
])('keeps %s that is edited', async (_, fieldFormat, tagValue, typed) => {
  const config = normalizeField({ fieldName: '工作单位', fieldFormat })
  const field = ref(applyCustomerTagsToPortrait([config], [{ tagName: '工作单位', tagValue }])[0])
  const onChange = (entry: object) => Object.assign(field.value, entry)
  // Each render passes a fresh copy of the field, so edits reach the ref through onChange.
  const { root } = mount({ setup: () => () => h(PortraitFieldRow, { field: { ...field.value }, onChange }) })
  await typeInto(root.querySelector<HTMLTextAreaElement>('input, textarea'), typed)
  expect(getFieldValue(field.value)).toBe(typed)
})
