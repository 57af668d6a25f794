/*
 * Mounts the field picker with a reactive state object and drives it by taps and the Escape key.
 * One case holds a save open to look at the locked state; the other counts how often closing asks
 * for confirmation.
 */
import { h, reactive } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import Barselect from './Barselect.vue'

it('accepts no further changes while the chosen fields are being saved', async () => {
  // Filled with the promise's resolver once `save` runs, so the test decides when saving ends.
  let end = (_isSaved: boolean) => {}
  const save = () => new Promise<boolean>(done => (end = done))
  const field = { fieldId: '1', fieldName: '年龄', canRemove: true }
  const state = reactive({ visible: true, selected: [field], notSelected: [], save })
  const { root, tap } = mount(() => h(Barselect, state))
  await tap('编辑')
  await tap('完成')
  await expect.poll(() => root.querySelector('.dimensions')!.closest('[inert]')).toBeTruthy()
  end(true)
  await expect.poll(() => root.textContent).toContain('编辑')
  await expect.poll(() => root.querySelector('[inert]')).toBeNull()
})

it('asks before changes of the offered fields are given up, and not after they are saved', async () => {
  // Answers no, so the dialog stays and the edit can go on to be saved.
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const field = { fieldId: '1', fieldName: '年龄', canRemove: true }
  // `state` is declared below, which works because this runs on a tap, after the declaration.
  const onDel = () => void state.selected.splice(0)
  const state = reactive({ visible: true, selected: [field], notSelected: [], save: async () => true, onDel })
  const { root, tap } = mount(() => h(Barselect, state))
  const close = async () => {
    root.querySelector('[role=dialog]')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    // Lets the handlers of the key press finish before the calls are counted.
    await new Promise(done => setTimeout(done))
    return ask.mock.calls.length
  }
  await tap('编辑')
  await tap('年龄')
  expect(await close()).toBe(1)
  await tap('完成')
  await expect.poll(() => root.textContent).toContain('编辑')
  // The count adds up over the test: still 1 means that the second Escape asked nothing.
  expect(await close()).toBe(1)
})
