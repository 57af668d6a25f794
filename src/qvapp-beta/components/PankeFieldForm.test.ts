import { createApp, h } from 'vue'
import { expect, it, vi } from 'vitest'
import PankeFieldForm from './PankeFieldForm.vue'
import { withAnswer } from '../utils/pankeField'

it('hands on what was typed for the other choice', async () => {
  const valueStructs = [{ valueId: '', value: '朋友', isOther: 1 as const }]
  const field = {
    fieldId: '1',
    title: '来源',
    bizValueType: 1,
    manualModify: 1,
    supportOther: 1,
    valueStructs,
  }
  const fields = [{ id: 'needs', title: '需求', list: [withAnswer(field)] }]
  const changed = vi.fn()
  const root = document.createElement('div')
  const app = createApp({
    render: () => h(PankeFieldForm, { fields, showFieldIds: ['1'], onUpdateFields: changed }),
  })
  app.mount(root)
  const box = root.querySelector('textarea')!
  expect(box.value).toBe('朋友')
  box.value = '同事'
  box.dispatchEvent(new Event('input'))
  box.dispatchEvent(new Event('focusout', { bubbles: true }))
  expect(changed).toHaveBeenCalledWith(expect.objectContaining({ fieldId: '1', otherValue: '同事' }))
  app.unmount()
})
