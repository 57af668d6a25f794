/*
 * Mounts the field form with a spy as its update handler and plays typing as DOM events: an input
 * event changes the text, and a focusout event is what makes the form report the field. The tests
 * check when a report is made and which value it carries.
 */
import { createApp, h } from 'vue'
import { expect, it, vi } from 'vitest'
import PankeFieldForm from './PankeFieldForm.vue'
import { withAnswer, type PankeField } from '../utils/pankeField'

/**
 * Both field ids used below are listed as shown. The caller has to unmount the returned app.
 */
function mount(fields: { id: string; title: string; list: PankeField[] }[]) {
  const changed = vi.fn()
  const root = document.createElement('div')
  const app = createApp({
    render: () => h(PankeFieldForm, { fields, showFieldIds: ['1', '2'], onUpdateFields: changed }),
  })
  app.mount(root)
  return { app, root, changed }
}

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
  const { app, root, changed } = mount(fields)
  const box = root.querySelector('textarea')!
  expect(box.value).toBe('朋友')
  box.value = '同事'
  box.dispatchEvent(new Event('input'))
  // Events made by hand do not bubble unless told to, and without it a listener on an ancestor
  // would not hear this one.
  box.dispatchEvent(new Event('focusout', { bubbles: true }))
  expect(changed).toHaveBeenCalledWith(expect.objectContaining({ fieldId: '1', otherValue: '同事' }))
  app.unmount()
})

it('reports a text field only after an edit, and renders a choice without options', () => {
  // The null options check the rendering: if the choice field could not cope with them, mounting
  // would fail.
  const list = [
    { fieldId: '1', title: '单位', bizValueType: 3, manualModify: 1, value: '电力局' },
    { fieldId: '2', title: '来源', bizValueType: 1, options: null as never },
  ]
  const { app, root, changed } = mount([{ id: 'needs', title: '需求', list }])
  const box = root.querySelector('textarea')!
  const leave = () => box.dispatchEvent(new Event('focusout', { bubbles: true }))
  // Leaving without an input event must report nothing, whereas emptying the text counts as an
  // edit.
  leave()
  expect(changed).not.toHaveBeenCalled()
  box.value = ''
  box.dispatchEvent(new Event('input'))
  leave()
  expect(changed).toHaveBeenCalledWith(expect.objectContaining({ fieldId: '1', value: '' }))
  app.unmount()
})

it.each([
  ['100～160', '100～160'],
  ['1,200万', '1200'],
])('keeps of the number "%s" what is no unit: %s', (typed, kept) => {
  // The stored 100～150 differs from both results, so an unchanged value cannot pass. 1,200万 loses
  // its comma and its unit and becomes 1200, while the ～ of a range stays.
  const list = [{ fieldId: '1', title: '首付预算', bizValueType: 7, manualModify: 1, value: '100～150' }]
  const { app, root, changed } = mount([{ id: 'needs', title: '需求', list }])
  const box = root.querySelector('input')!
  box.value = typed
  box.dispatchEvent(new Event('input'))
  box.dispatchEvent(new Event('focusout', { bubbles: true }))
  expect(changed).toHaveBeenCalledWith(expect.objectContaining({ value: kept }))
  app.unmount()
})
