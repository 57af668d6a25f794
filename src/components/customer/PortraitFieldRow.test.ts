import { expect, it } from 'vitest'
import { h, ref } from 'vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { applyCustomerTagsToPortrait, getFieldValue, normalizeField } from '@/utils/portraitFields'
import PortraitFieldRow from './PortraitFieldRow.vue'

it('keeps the line breaks of a text that is edited', async () => {
  const config = normalizeField({ fieldName: '工作单位', fieldFormat: 3 })
  const field = ref(
    applyCustomerTagsToPortrait([config], [{ tagName: '工作单位', tagValue: '阿里\n云栖' }])[0],
  )
  const onChange = (entry: object) => Object.assign(field.value, entry)
  const { root } = mount({ setup: () => () => h(PortraitFieldRow, { field: { ...field.value }, onChange }) })
  const input = () => root.querySelector<HTMLTextAreaElement>('input, textarea')!
  await typeInto(input(), `${input().value}总部`)
  expect(getFieldValue(field.value)).toBe('阿里\n云栖总部')
})
