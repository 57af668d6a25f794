/** The app for people with poor sight, large fingers or a keyboard. */
import { expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone } from './phone'

// The browser is the same in both cases and only the user agent differs. Safari on iOS lets people
// pinch in spite of a `maximum-scale`, while Android obeys it, so only iOS may get one.
it.each([
  ['Android', 'Mozilla/5.0 (Linux; Android 14) Chrome/126 Mobile Safari/537.36', false],
  ['iOS', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) Mobile/15E148', true],
])('limits the scale where that does not forbid pinching: %s', async (_, userAgent, isLimited) => {
  const { page, visit, close } = await openPhone({ userAgent })
  await visit('/dev/gallery/index')
  const scale = await page.locator('meta[name=viewport]').getAttribute('content')
  expect(scale!.includes('maximum-scale')).toBe(isLimited)
  await close()
})

it('shows names, grades and message previews whole at twice the text size', async () => {
  const phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  /** Texts that do not fit into their boxes. */
  const cut = (selector: string) =>
    top.locator(selector).evaluateAll(all =>
      all
        .filter(part => {
          const { scrollWidth, clientWidth, scrollHeight, clientHeight } = part
          // These sizes are rounded to whole pixels, so a difference of one is no cut. A selector
          // without matches gives an empty list and would pass, hence the waits before each use.
          return scrollWidth > clientWidth + 1 || scrollHeight > clientHeight + 1
        })
        .map(part => part.textContent),
    )
  // The style lives only in the current document. Each `visit` loads a new one, so this has to be
  // called again after it.
  const enlarge = () => page.addStyleTag({ content: 'html { -webkit-text-size-adjust: 200% !important }' })

  await phone.visit('/qvapp-customer/customer/index')
  await enlarge()
  await top.locator('.customer-cell').first().waitFor()
  // Without a single tag the check below would prove nothing about the grades.
  expect(await top.locator('.customer-cell .qv-tag').count()).toBeGreaterThan(0)
  expect(await cut('.customer-cell .name, .customer-cell .corner .qv-tag')).toEqual([])

  await phone.visit('/qvapp-customer/detail/index?id=10100001')
  await enlarge()
  const toolbar = top.getByRole('navigation', { name: '客户操作' })
  await toolbar.getByText('更多').waitFor()
  // The bar must not even scroll sideways: its content has to be exactly as wide as it shows.
  expect(await toolbar.evaluate(bar => bar.scrollWidth - bar.clientWidth)).toBe(0)

  await phone.visit('/pages/message/index')
  await enlarge()
  await top.locator('.message-cell').first().waitFor()
  expect(
    await top
      .locator('.message-cell .texts')
      .evaluateAll(all => all.filter(({ scrollHeight, clientHeight }) => scrollHeight > clientHeight).length),
  ).toBe(0)

  // The narrowest case comes last: 320 px instead of 375, still with the doubled text.
  await page.setViewportSize({ width: 320, height: 700 })
  await phone.visit('/pages/workbench/index')
  await enlarge()
  await top.locator('.pinned .name').first().waitFor()
  expect(await cut('.pinned .name')).toEqual([])
  expect(
    await top
      .getByRole('navigation', { name: '应用' })
      .locator('.text')
      .evaluateAll(all => all.filter(tab => tab.scrollWidth > tab.clientWidth).map(tab => tab.textContent)),
  ).toEqual([])
  await phone.close()
})

it('gives small controls the height of a thumb, and shows which one has the focus', async () => {
  const phone = await openPhone()
  await phone.visit('/dev/gallery/index?section=Widgets')
  const { page, top } = phone
  for (const control of ['button.search-line', '.tab-strip.segmented button', '.switch-tab button']) {
    const reach = await top
      .locator(control)
      .last()
      .evaluate(target => {
        // `elementFromPoint` finds nothing outside the visible area, so the control is brought to
        // the middle first.
        target.scrollIntoView({ block: 'center' })
        const { x, y, width, height } = target.getBoundingClientRect()
        // A hit on a child counts as well, and so does one on a pseudo-element, which belongs to
        // its element.
        const hits = (dy: number) =>
          target.contains(document.elementFromPoint(x + width / 2, y + height / 2 + dy))
        // Tries the centre and 21 px above and below it. All three must hit, so the control
        // answers over at least 42 px, however small it is drawn.
        return [-21, 0, 21].map(hits)
      })
    expect(reach, control).toEqual([true, true, true])
  }
  // The focus is set by script, and Tab then moves it on, because browsers may show an outline
  // only for a focus that came from the keyboard.
  await top.locator('.tab-strip button').first().focus()
  await page.keyboard.press('Tab')
  expect(await page.evaluate(() => getComputedStyle(document.activeElement!).outlineStyle)).toBe('solid')
  await phone.close()
})

it('shows the field of a chart whole where there is room', async () => {
  const { top, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  await visit('/qvapp-vrz/qvappPage/pages/dataBoard/dataBoard')
  const field = top.getByRole('button', { name: '意向级别' }).locator('.ellipsis')
  // Any overflow would mean that the text ends in an ellipsis, so the difference has to be 0.
  expect(await field.evaluate(text => text.scrollWidth - text.clientWidth)).toBe(0)
  await close()
})
