/*
 * Parses the sample page as a browser would, and expects its buttons to carry no attribute but
 * onclick, even when the address holds quotes.
 */
import { expect, it } from 'vitest'
import { samplePage } from './webPages'

it('keeps an address with quotes inside the attributes of the sample page', () => {
  const page = samplePage(new URL(`http://localhost/web/a'onfocus='alert(1)'b?c="d"`))
  const buttons = [...new DOMParser().parseFromString(page, 'text/html').querySelectorAll('button')]
  expect(buttons.length).toBeGreaterThan(5)
  expect(buttons.flatMap(button => button.getAttributeNames())).toEqual(buttons.map(() => 'onclick'))
})
