/** What a foreign web page can get from the app, by every way in. */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { pageUrl } from '../src/platform/pages/query'
import { appUrl, openPhone, type Phone } from './phone'

const general = '/qv-base/pages/webview/webview'
const intro = '/qv-base/pages/webview/enIntroWebview'
const first = 'https://foreign.test/first'
const target = 'https://foreign.test/target'

let phone: Phone
/**
 * Written into the first foreign page when that page is served, so a test has to set it before it
 * opens the page.
 */
let message: unknown
beforeEach(async () => {
  phone = await openPhone({ as: 'consultant' })
  // No request to this host leaves the browser: the first page posts `message` to the app around
  // it, and other addresses give a plain page.
  await phone.page.route('https://foreign.test/**', route =>
    route.fulfill({
      contentType: 'text/html',
      body: route.request().url().startsWith(first)
        ? `<script>parent.postMessage(${JSON.stringify(message)}, '*')</script>`
        : '<p>target</p>',
    }),
  )
})
afterEach(() => phone.close())

async function targetFrame() {
  // The address must begin with the target, so the checks on it cannot pass just because no
  // foreign page was opened.
  const frame = phone.top.locator(`iframe[src^="${target}"]`)
  return { src: await frame.getAttribute('src'), allow: await frame.getAttribute('allow') }
}

/**
 * Returns a function because the table of cases is built before `beforeEach` has opened a phone.
 */
const askFor = (path: string) => () => {
  message = { action: 'navigate', item: { path } }
  return phone.visit(pageUrl(general, { url: first }))
}
const launchWith = (jump: object) => () =>
  phone.page.goto(appUrl(`/?launch=${encodeURIComponent(JSON.stringify(jump))}`))

it.each<[string, () => Promise<unknown>]>([
  ['a link to the intro page', () => phone.visit(pageUrl(intro, { url: target }))],
  ['a page that asks for the intro page', askFor(pageUrl(intro, { url: target }))],
  ['a page that asks for placeholders', askFor(`${target}?phone={cfg_phone}`)],
  ['a page that hides placeholders in a route', askFor(`${general}?url=${target}/{cfg_phone}`)],
  ['a launch text', launchWith({ path: intro, p: { url: target } })],
  [
    'a launch text with a default entrance',
    () => {
      message = { action: 'goPage' }
      // The message itself names no path here; the target comes from the `item` of the launch
      // text. `launchWith` returns a function, hence the second pair of brackets.
      return launchWith({ path: general, p: { url: first, item: { path: `${target}?p={cfg_phone}` } } })()
    },
  ],
])('%s gets no token, phone number or microphone', async (_, attack) => {
  await attack()
  const { src, allow } = await targetFrame()
  // Neither a token nor the filled-in number may be in the address, whichever way the page was
  // reached.
  expect(src).not.toMatch(/token=|13800000001/)
  expect(allow).not.toMatch(/microphone|camera/)
})

const inModule = '/qvapp-vrz/qvappPage/pages'
it.each([
  general,
  intro,
  '/qv-base/pages/webview/direct-back',
  `${inModule}/webview/webview`,
  `${inModule}/aiCard/chooseArticle/articleDetail`,
])('a link cannot pass a foreign page off as the app with %s', async view => {
  const title = '登录已失效，请重新登录'
  // The address is given under two names, so one call suits all the views, together with a title
  // that imitates the app and a wish for full screen.
  await phone.visit(pageUrl(view, { url: target, webUrl: target, title, isFullscreen: 1 }))
  // The host has to be named in the header in spite of both.
  await phone.top.locator('header').getByText('foreign.test').waitFor()
})

it.each([
  ['a web address', `${target}?phone={cfg_phone}`],
  ['the intro page', `${intro}?url=${target}?phone={cfg_phone}`],
])('an entrance that the server configures with %s gets them', async (_, path) => {
  // The placeholder is the same as in the cases above, but here the path comes from the server's
  // configuration, and that is what entitles the page to the values.
  await phone.page.route(/page-config\/top-up\/list/, route =>
    route.fulfill({ json: { code: '0', data: { pinTopUps: [{ id: '1', name: '合作方', path }] } } }),
  )
  await phone.visit('/pages/workbench/index')
  await phone.top.getByText('合作方').click()
  const { src, allow } = await targetFrame()
  // The dot after `token=` asks for at least one character, so an empty token fails.
  expect(src).toMatch(/phone=13800000001&token=./)
  expect(allow).toContain('microphone')
})

it('the web editor of a summary changes it in the app', async () => {
  const id = '701000012'
  await phone.visit(
    pageUrl('/pages/voice-detail/index', { id, sourceTypeId: id, sourceType: 1, summaryId: '420100001201' }),
  )
  await phone.top.getByText('一句话结论').waitFor()
  // The tab is selected already; tapping it once more brings up the entry 编辑.
  await phone.top.locator('.tab-slider-container').getByRole('tab', { selected: true }).click()
  await phone.top.getByText('编辑', { exact: true }).click()
  const editor = phone.web
  const text = editor.getByRole('textbox')
  // Adds to the present text, so the rest of the summary is saved along with the new line.
  await text.fill(`${await text.inputValue()}\n\n预算上调到六百万`)
  await editor.getByText('保存').click()
  // Looked for in the app's own page, not in the editor, where the line was typed.
  await phone.top.getByText('预算上调到六百万').last().waitFor()
})
