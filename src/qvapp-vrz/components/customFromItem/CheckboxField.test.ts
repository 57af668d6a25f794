/*
 * Runs two rounds of open, tap and confirm on one record, the second starting from the list that
 * the first stored.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import CheckboxField from './CheckboxField.vue'

it('keeps a chosen value that the field no longer offers until it is taken back', async () => {
  // The stored text can't simply be split at commas, since "三房,带书房" is one option that contains a
  // comma. "跃层" matches no option, yet it must survive the first round.
  const field = reactive({
    fieldName: '意向户型',
    enableEdit: true,
    fieldValue: '两房,三房,带书房,跃层' as unknown,
    fieldValues: ['两房', '三房,带书房', '四房'].map(fieldValue => ({ fieldValue })),
  })
  const { tap } = mount(CheckboxField, { filedInfo: field })
  for (const [option, expected] of [
    ['四房', ['两房', '三房,带书房', '跃层', '四房']],
    ['跃层', ['两房', '三房,带书房', '四房']],
  ] as const) {
    await tap('意向户型')
    await tap(option)
    await tap('确定')
    await expect.poll(() => field.fieldValue).toEqual(expected)
  }
})
