/*
 * Mounts single fields under the rules of each form variant and checks where the variants differ.
 * The rules reach a field by injection, so the local mount provides them on the app. The choice
 * sheet is replaced by a bare stub, which leaves the popup contents in the host where buttons can
 * be found by their text.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { type App, type Component, createApp, h, nextTick, reactive, type SetupContext } from 'vue'
import CascadeField from './CascadeField.vue'
import type { CustomField } from './fields'
import FollowTypeField from './FollowTypeField.vue'
import { formRulesKey, type FormVariant, formVariants } from './formVariants'
import KnowWay from './KnowWay.vue'

// Vitest hoists this call above the imports, so the fields already load the stub.
vi.mock('./ChoiceSheet.vue', () => ({
  default: {
    props: ['visible'],
    emits: ['update:visible', 'reset', 'confirm'],
    // Setup returns a render function, so the slot is drawn again whenever visible changes. The
    // "close" button leaves the sheet without confirming.
    setup:
      (props: { visible: boolean }, { slots, emit }: SetupContext) =>
      () =>
        props.visible &&
        h('div', [h('button', { onClick: () => emit('update:visible', false) }, 'close'), slots.default?.()]),
  },
}))

let app: App
// Just the app mounted last is remembered, so a test should mount once.
afterEach(() => app.unmount())

function mount(component: Component, variant: FormVariant, field: CustomField, props = {}) {
  const host = document.createElement('div')
  app = createApp(component, { filedInfo: reactive(field), ...props })
  app.provide(formRulesKey, () => formVariants[variant]).mount(host)
  async function tap(text: string) {
    const buttons = [...host.querySelectorAll('button')]
    // Matches part of a button's text and throws if there is none, which makes a missing button
    // fail the test.
    buttons.find(button => button.textContent?.includes(text))!.click()
    await nextTick()
  }
  return { host, tap }
}

describe.each([
  { variant: 'consultant', callbacks: 1, lockedText: '', reopensAt: '短视频' },
  { variant: 'desk', callbacks: 0, lockedText: '-', reopensAt: '短视频' },
  { variant: 'agent', callbacks: 0, lockedText: '-', reopensAt: '广告' },
] as const)('the $variant form', ({ variant, callbacks, lockedText, reopensAt }) => {
  it(`stores a follow type and calls back ${callbacks} time(s)`, async () => {
    const field: CustomField = { enableEdit: true, fieldValues: [{ fieldValue: '电话' }] }
    const callBack = vi.fn()
    await mount(FollowTypeField, variant, field, { callBack }).tap('电话')
    expect(field.fieldValue).toBe('电话')
    expect(callBack).toHaveBeenCalledTimes(callbacks)
  })

  it(`shows "${lockedText}" in an empty locked cascade field`, () => {
    const { host } = mount(CascadeField, variant, {})
    expect(host.querySelector('.field-text')?.textContent).toBe(lockedText)
  })

  it(`reopens the know-way popup at ${reopensAt}`, async () => {
    const branch = { id: 2, name: '广告', children: [{ id: 3, name: '短视频' }] }
    const fieldValues = [{ id: 1, name: '线上', children: [branch] }]
    const { host, tap } = mount(KnowWay, variant, { enableEdit: true, fieldValues })
    // Enters the branch, closes without a choice and opens again. The consultant and desk forms
    // keep the level and show its child "短视频"; the agent form starts over and shows "广告".
    for (const text of ['请选择', '广告', 'close', '请选择']) await tap(text)
    expect(host.querySelector('.chips')?.textContent).toContain(reopensAt)
  })
})
