/*
 * Mounts a field under an owner that stores what it is sent, types into it the way a browser does,
 * and compares the stored value with the text on show. `type` does the mounting and typing for
 * both tables: the first checks value and text, the second the caret. It leaves the unmounting in
 * `close`, which runs after a test.
 */
import { createApp, h, nextTick, ref, type Component } from 'vue'
import { afterEach, expect, it } from 'vitest'
import ApplyLine from './ApplyLine.vue'
import FormLine from './FormLine.vue'
import SearchBox from './SearchBox.vue'
import TextLine from './TextLine.vue'

let close = () => {}
// The arrow looks `close` up when the hook runs. Passing `close` itself would register the empty
// function for good.
afterEach(() => close())

/** Types into a field that starts empty. Returns the owner's value, and the field. */
async function type(field: Component, props: object, typed: string, caret = typed.length) {
  const value = ref('')
  const root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(field, {
        ...props,
        modelValue: value.value,
        'onUpdate:modelValue': (text: string) => (value.value = text),
      }),
  })
  app.mount(root)
  close = () => app.unmount()
  const input = root.querySelector('input')!
  // A browser cuts a pasted text at this length before anybody can tidy it.
  input.value = input.maxLength > 0 ? typed.slice(0, input.maxLength) : typed
  // Has to come after the text is set, which moves the caret, and before the event, whose handler
  // may read the caret.
  input.setSelectionRange(caret, caret)
  input.dispatchEvent(new Event('input'))
  await nextTick()
  // A field may correct its input after a tick of its own, as `useTidyText` does. The second wait
  // leaves room for that.
  await nextTick()
  return [value.value, input] as const
}

// `shown` is given where the input may keep more than the owner gets, such as the spaces in a
// search. The second row also fails if the field puts the limit on the input itself: the paste
// would be cut to "+86 139-123" before the prefix and dashes are dropped.
it.each<[string, Component, object, typed: string, value: string, shown?: string]>([
  ['a form', FormLine, { inputmode: 'tel', maxlength: 11 }, '139 1234 0987', '13912340987'],
  ['a form', FormLine, { inputmode: 'tel', maxlength: 11 }, '+86 139-1234-09871', '13912340987'],
  ['a form', FormLine, { inputmode: 'tel', maxlength: 11 }, '139 **** 0987', '139****0987'],
  ['a login', TextLine, { kind: 'phone' }, '+86 139-1234-0987', '139 1234 0987'],
  ['a login', TextLine, { kind: 'digits', maxlength: 11 }, '+86 139 1234 0987', '13912340987'],
  ['a search', SearchBox, { maxlength: 11 }, '139 1234 0987', '13912340987', '139 1234 0987'],
  ['a search', SearchBox, { maxlength: 11 }, '139123409871', '13912340987'],
  ['a search', SearchBox, { maxlength: 6 }, '林 女士 138', '林 女士 1'],
  ['a search', SearchBox, {}, '林 ', '林', '林 '],
  ['an application', ApplyLine, { kind: 'number' }, '+86 139-1234-0987', '13912340987'],
  ['an application', ApplyLine, { kind: 'text' }, '林🙂晓', '林晓'],
])('takes a number into %s: %3$j', async (_, field, props, typed, value, shown = value) => {
  const [kept, input] = await type(field, props, typed)
  expect([kept, input.value]).toEqual([value, shown])
})

// `before` is the text left of the caret afterwards. In the first row the caret stands after
// "139-12", which tidies to "13912", so it moves from 6 to 5. The emoji fills two positions, so 3
// is right behind it and becomes 1.
it.each<[Component, object, typed: string, caret: number, before: string]>([
  [FormLine, { inputmode: 'tel' }, '139-1234 0987', 6, '13912'],
  [TextLine, { kind: 'phone' }, '13912 340987', 5, '139 12'],
  [TextLine, { kind: 'phone' }, '1391234 0987', 3, '139'],
  [ApplyLine, { kind: 'text' }, '林🙂晓', 3, '林'],
])('keeps the caret where the user types: %3$j', async (field, props, typed, caret, before) => {
  const [, input] = await type(field, props, typed, caret)
  expect(input.value.slice(0, input.selectionStart!)).toBe(before)
})
