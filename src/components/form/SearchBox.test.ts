/*
 * Drives the search box through its real input field and checks what it tells its parent: the
 * cleaned keyword on a search, the trimmed word while typing, and one clear for each emptying.
 */
import { expect, it } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import SearchBox from './SearchBox.vue'

it('searches by its icon once there is a text, and otherwise lets the user type', async () => {
  const searches: string[] = []
  const { root } = mount(SearchBox, { onSearch: (keyword: string) => searches.push(keyword) })
  const [field, icon] = [root.querySelector('input')!, root.querySelector('svg')!]
  // `dispatchEvent` returns false when a handler has prevented the default, so true means that the
  // label may still focus the field.
  const tapIcon = () => icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  // A label focuses its field unless the click is prevented.
  expect([tapIcon(), searches]).toEqual([true, []])
  await typeInto(field, '139 1234 0987')
  // The blanks inside the phone number are gone from the keyword.
  expect([tapIcon(), searches]).toEqual([false, ['13912340987']])
})

it('searches without a blank at the end, which stays for the next word', async () => {
  const words: string[] = []
  const { root } = mount(SearchBox, { 'onUpdate:modelValue': (word: string) => words.push(word) })
  const field = root.querySelector('input')!
  for (const typed of ['Lily', 'Lily ', 'Lily Z']) {
    await typeInto(field, typed)
    expect(field.value).toBe(typed)
  }
  // 'Lily ' trims to the word already told, so three inputs give two updates, while the field
  // keeps the blank.
  expect(words).toEqual(['Lily', 'Lily Z'])
})

it('tells once that the line was emptied, also when that was done by the keyboard', async () => {
  const events: string[] = []
  const { root } = mount(SearchBox, {
    onSearch: (keyword: string) => events.push(keyword),
    onClear: () => events.push('clear'),
  })
  const field = root.querySelector('input')!
  await typeInto(field, '林晓')
  await typeInto(field, '')
  await typeInto(field, '林')
  root.querySelector<HTMLButtonElement>('[aria-label="清除"]')!.click()
  // One clear comes from the keyboard and one from the button, and neither starts a search with an
  // empty keyword.
  expect(events).toEqual(['clear', 'clear'])
  // Going from a word over a lone blank to nothing is one emptying, so only one more clear is due.
  for (const typed of [' 林', ' ', '']) await typeInto(field, typed)
  expect(events).toEqual(['clear', 'clear', 'clear'])
})
