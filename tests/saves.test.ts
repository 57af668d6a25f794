/** What every form guarantees while it saves and when its answer comes, shown on a form whose answers the test gives. */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * The host page offers these on its window. The tests call them through evaluate, so that a save
 * stays open until they decide how it ends.
 */
declare global {
  interface Window {
    answer(isSaved: boolean): void
    openAbove(): void
  }
}

let phone: Phone
beforeAll(async () => void (phone = await openPhone()))
afterAll(() => phone.close())
// The form is opened from the plain page, so plain lies directly below it in the history, and
// leaving the form shows as that route.
beforeEach(async () => {
  await phone.visit('/dev/host/plain')
  await phone.page.getByRole('button', { name: '表单' }).tap()
  await settled()
})

const tap = (name: string) => phone.top.getByRole('button', { name, exact: true }).last().tap()
const answer = (isSaved: boolean) => phone.page.evaluate(ok => window.answer(ok), isSaved)
/**
 * Returns at once, whereas goBack would wait for a navigation that a question may prevent.
 */
const back = () => phone.page.evaluate(() => history.back())
const route = () => phone.top.getAttribute('data-route')
const question = () => phone.page.locator('.phone-question')
const field = (label: string) => phone.top.getByLabel(label)
const dialog = () => phone.top.getByRole('dialog')
/**
 * Positions are measured and taps made by coordinates, which would miss while something is still
 * moving.
 */
async function settled() {
  await phone.page.waitForFunction(
    () => !document.querySelector('.moving, [class*="-enter-active"], [class*="-leave-active"]'),
  )
}
/** As somebody would who doesn't look: with the finger on the field, then on the keyboard. */
async function tryToType(label: string) {
  // Taps by position because the locator's own tap would wait until nothing covers the field, and
  // the cover is what is being tested.
  const { x, y } = (await field(label).boundingBox())!
  await phone.page.touchscreen.tap(x + 20, y + 10)
  await phone.page.keyboard.type('!')
}

it('takes no input while a page saves, gives it back after a refusal, and leaves after a success', async () => {
  await field('内容').fill('首付三成')
  await tap('保存')
  await phone.page.locator('.phone-mask').waitFor()
  await tryToType('内容')
  await answer(false)
  await phone.toast('没有保存')
  // Without the exclamation mark: neither the tap nor the key got through the mask.
  expect(await field('内容').inputValue()).toBe('首付三成')
  await field('内容').fill('首付四成')
  await tap('保存')
  await answer(true)
  await expect.poll(route).toBe('dev/host/plain')
  expect(phone.errors).toEqual([])
})

it('asks before a back press leaves a running save, and withdraws the question when the answer comes', async () => {
  await field('内容').fill('首付三成')
  await tap('保存')
  await back()
  await question().getByText('正在保存').waitFor()
  await answer(false)
  // Nobody has answered the question; the refusal alone takes it away. The next press back then
  // asks about unsaved content instead of a running save.
  await question().waitFor({ state: 'hidden' })
  expect(await route()).toBe('dev/host/form')
  await back()
  await question().getByText('内容尚未保存').waitFor()
  await question().getByText('离开', { exact: true }).tap()
  await expect.poll(route).toBe('dev/host/plain')
})

it('closes the popup that was saved, and no later one', async () => {
  await tap('甲')
  await settled()
  await field('备注').fill('周末看房')
  await tap('确定')
  // The panel is still: what falls through to the mask behind it means nothing.
  await tryToType('备注')
  expect(await question().count()).toBe(0)
  // Near the upper edge the tap hits the mask outside the panel, which does ask.
  await phone.page.touchscreen.tap(180, 8)
  await question().getByText('关闭', { exact: true }).tap()
  await dialog().waitFor({ state: 'hidden' })
  await tap('乙')
  await settled()
  // This answers the save of 甲, whose popup is already closed. Its value must arrive while 乙 stays
  // open.
  await answer(true)
  await expect.poll(() => phone.top.locator('output').innerText()).toBe('甲：周末看房')
  await settled()
  expect(await dialog().getAttribute('aria-label')).toBe('乙')
  await tap('确定')
  await answer(true)
  await dialog().waitFor({ state: 'hidden' })
  expect(await route()).toBe('dev/host/form')
})

it('leaves a form that was saved in the background or below another page once it is on top', async () => {
  const setShown = (isShown: boolean) =>
    phone.page.evaluate(now => {
      const value = now ? 'visible' : 'hidden'
      // An own property hides the getter that document inherits, and configurable lets the second
      // call define it again. The event is sent by hand because the browser doesn't know of the
      // change.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, isShown)
  await tap('保存')
  await setShown(false)
  await answer(true)
  await setShown(true)
  await expect.poll(route).toBe('dev/host/plain')

  await phone.page.getByRole('button', { name: '表单' }).tap()
  await settled()
  await tap('保存')
  await phone.page.evaluate(() => window.openAbove())
  await expect.poll(route).toBe('dev/host/long')
  await answer(true)
  // One step back uncovers the form, which was saved meanwhile and must leave by itself, so the
  // route ends at plain.
  await back()
  await expect.poll(route).toBe('dev/host/plain')
})
