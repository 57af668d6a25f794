/*
 * Drives the popups of the gallery by touch, keyboard and system back, and checks how they open,
 * close, stack and hand on the focus. One phone without a session serves all tests, and each
 * starts from a fresh load of the Popups section, so the record of events that `said` reads is
 * empty again. Plain taps go through Playwright, while `drag` sends raw touch points through a CDP
 * session. `settled` and `remain` belong between the steps: a popup that still slides can be
 * missed by a tap, or counted although it is about to go.
 */
import type { CDPSession } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
let cdp: CDPSession
beforeAll(async () => {
  phone = await openPhone()
  cdp = await phone.page.context().newCDPSession(phone.page)
})
beforeEach(() => phone.visit('/dev/gallery/index?section=Popups'))
afterAll(() => phone.close())

const tap = (name: string) => phone.page.getByRole('button', { name, exact: true }).last().tap()
/**
 * The gallery joins its events with ` | `, so "bottom true | bottom false" comes back as two
 * entries.
 */
const said = async () => (await phone.page.locator('output').innerText()).split(' | ')
/**
 * Hidden elements have no role here, so a popup that is merely kept in the document does not
 * count.
 */
const dialogs = () => phone.page.getByRole('dialog')
/** Until what a tap has begun has been drawn, and nothing slides or fades any more. */
async function settled() {
  // A frame's callback runs before that frame is drawn, so only the second one proves that the
  // first was. Without it the wait below could pass before a transition has set its classes.
  await phone.page.evaluate(async () => {
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  })
  await phone.page.waitForFunction(
    () => !document.querySelector('[class*="-enter-active"], [class*="-leave-active"]'),
  )
}
/** Waits until exactly this many popups stay open. */
async function remain(count: number) {
  // The count is read again after the rest: a popup that opens or closes by mistake may do so only
  // after the first poll has seen the right number.
  await expect.poll(() => dialogs().count()).toBe(count)
  await settled()
  expect(await dialogs().count()).toBe(count)
}

/** `wait`: ms that the finger rests before it lets go, `until`: what it waits for. */
async function drag(
  [x, y]: [number, number],
  [toX, toY]: [number, number],
  { hold = 0, wait = 0, until = async () => {} } = {},
) {
  // The cast only satisfies the types, as `touchMove` and `touchEnd` are sent through here as
  // well.
  const touch = (type: string, points: { x: number; y: number }[]) =>
    cdp.send('Input.dispatchTouchEvent', { type: type as 'touchStart', touchPoints: points })
  // The finger goes down, rests for `hold`, moves, rests for `wait`, waits for `until` and only
  // then lets go. A `hold` of 600 makes a long press of it.
  await touch('touchStart', [{ x, y }])
  // By the page's own clock: on a busy machine its timer for a long press runs late.
  await phone.page.evaluate(ms => new Promise(done => setTimeout(done, ms)), hold)
  // Eight even steps, the last one exactly on the target: from 300 to 560 they are 32.5 px each,
  // so 332.5, 365 and so on.
  for (let step = 1; step <= 8; step++) {
    await touch('touchMove', [{ x: x + ((toX - x) * step) / 8, y: y + ((toY - y) * step) / 8 }])
    await phone.page.waitForTimeout(12)
  }
  // The finger is still down during both waits, so a test can see what happens only while
  // something is held.
  await phone.page.waitForTimeout(wait)
  await until()
  await touch('touchEnd', [])
}

// The first word is the reason that the gallery must report. Escape counts as `back`, like the
// system's own. The right sheet is pulled towards its own side, up to 2 px from the edge of the
// 375 px screen.
it.each<[string, string, () => Promise<unknown>]>([
  ['mask', 'bottom', () => phone.page.touchscreen.tap(180, 4)],
  ['swipe', 'bottom', () => drag([180, 300], [180, 560])],
  ['swipe', 'right', () => drag([330, 300], [373, 304])],
  ['back', 'bottom', () => phone.page.evaluate(() => history.back())],
  ['back', 'top', () => phone.page.keyboard.press('Escape')],
])('reports a closing by %s (%s) once', async (how, sheet, close) => {
  await tap(sheet)
  await settled()
  await close()
  await remain(0)
  // The whole list is compared, so a closing that is reported twice fails by its extra entry.
  expect(await said()).toEqual([`${sheet} true`, `${sheet} false`, `${sheet} ${how}`])
  expect(phone.errors).toEqual([])
})

it('stays open after a double tap on the button that opens it', async () => {
  const button = phone.page.getByRole('button', { name: 'bottom', exact: true })
  // Both taps in the page, so that the second one always comes while the sheet opens.
  await button.evaluate(async target => {
    // The place is measured once, but what lies there is looked up at each tap. If the opening
    // sheet already covers the button, the second click goes to the cover, as a finger's would.
    const { x, y } = target.getBoundingClientRect()
    const tap = () =>
      document.elementFromPoint(x + 9, y + 9)!.dispatchEvent(new Event('click', { bubbles: true }))
    tap()
    await new Promise(requestAnimationFrame)
    tap()
  })
  await remain(1)
  expect(await said()).toEqual(['bottom true'])
})

it('follows the finger back when it was not pulled far, and lets a list scroll first', async () => {
  await tap('bottom')
  await settled()
  // A pull of 80 px with a rest at its end must not close the sheet, while the 260 px of the swipe
  // above do.
  await drag([180, 300], [180, 380], { wait: 120 })
  await remain(1)
  const lines = phone.page.locator('[role=dialog] .long')
  // Adds up both positions, so it does not matter whether the list or its parent is the one that
  // scrolls.
  const scrolls = () => lines.evaluate(({ parentElement, scrollTop }) => scrollTop + parentElement!.scrollTop)
  await lines.evaluate(list => (list.scrollTop = list.parentElement!.scrollTop = 100))
  // The list is not at its start, so this pull must move the list and leave the sheet where it is.
  await drag([180, 300], [180, 400])
  await expect.poll(scrolls).toBeLessThan(100)
  await remain(1)
})

/**
 * Grips the popup 20 px below its upper edge, wherever that is, and pulls it almost to the bottom
 * of the screen.
 */
async function swipeAway() {
  const { y } = (await dialogs().boundingBox())!
  await drag([180, y + 20], [180, 800])
}
// Each way to close is used three times: with a text that is then kept, with the same text given
// up, and with nothing typed.
it.each<[string, () => Promise<unknown>]>([
  ['a tap beside it', () => phone.page.touchscreen.tap(180, 4)],
  ['a swipe', swipeAway],
  ['the system back', () => phone.page.evaluate(() => history.back())],
  ['its close icon', () => tap('取消')],
  ['a click by a screen reader', () => phone.page.locator('.mask').dispatchEvent('click')],
])('asks before %s drops a text', async (_, close) => {
  await tap('备注')
  await settled()
  const field = phone.page.getByPlaceholder('输入备注')
  await field.fill('周末带父母复访')
  await close()
  await phone.page.getByText('内容尚未保存').waitFor()
  await tap('继续编辑')
  await settled()
  expect(await field.inputValue()).toBe('周末带父母复访')
  await close()
  await tap('不保存')
  await expect.poll(() => dialogs().count()).toBe(0)

  // Opened again and left untouched, the sheet must go at once, without the question.
  await tap('备注')
  await settled()
  await close()
  await expect.poll(() => dialogs().count()).toBe(0)
})

it('closes the newest of two popups first, and gives the focus back', async () => {
  await tap('填写名称')
  await settled()
  await tap('再问一句')
  await remain(2)
  // Each step back may use up one popup only. The address at the end shows that neither of them
  // left the gallery itself.
  await phone.page.evaluate(() => history.back())
  await remain(1)
  expect(await dialogs().getAttribute('aria-label')).toBe('填写名称')
  expect(await phone.page.evaluate(() => document.activeElement?.textContent?.trim())).toBe('再问一句')
  await phone.page.evaluate(() => history.back())
  await remain(0)
  expect(phone.page.url()).toContain('section=Popups')
})

it('keeps a question open until its answer has been carried out', async () => {
  await tap('等待保存')
  await settled()
  const confirm = dialogs().getByRole('button', { name: '确定' })
  // Read in the page, whose answer takes 900 ms.
  const isBusy = await confirm.evaluate(async (button: HTMLButtonElement) => {
    button.click()
    await new Promise(done => setTimeout(done, 400))
    // After 400 of the 900 ms the button must still be there and refuse a second press.
    return button.isConnected && button.disabled
  })
  expect(isBusy).toBe(true)
  await dialogs().waitFor({ state: 'detached' })
})

it('lifts a sheet above the keyboard', async () => {
  await tap('填写名称')
  await settled()
  const bottom = async () => {
    const box = (await phone.page.getByPlaceholder('请输入').boundingBox())!
    return box.y + box.height
  }
  // Makes sure that the field starts low. It must end above 812 - 320 = 492, so the later check
  // cannot pass without a move.
  expect(await bottom()).toBeGreaterThan(500)
  // No keyboard opens in this browser, so the page is told of one 320 px high. The property on the
  // object itself hides the inherited one, and the event makes the app read it.
  await phone.page.evaluate(() => {
    Object.defineProperty(visualViewport!, 'height', { configurable: true, get: () => innerHeight - 320 })
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  await expect.poll(bottom).toBeLessThan(812 - 320)
})

it('chooses the rows over which a held one is dragged', async () => {
  await phone.visit('/dev/gallery/index?section=Pickers')
  await tap('认知途径')
  await settled()
  const row = (name: string) => phone.page.getByRole('checkbox', { name, exact: true })
  const checked = () =>
    phone.page
      .getByRole('checkbox', { checked: true })
      .allInnerTexts()
      .then(texts => texts.map(text => text.trim()))
  expect(await checked()).toEqual(['渠道推荐', '其他'])
  // Starts 10 px inside the row and ends 2.5 × 52 = 130 px lower.
  const box = (await row('自然到访').boundingBox())!
  await drag([200, box.y + 10], [200, box.y + 10 + 2.5 * 52], { hold: 600 })
  await expect.poll(checked).toEqual(['渠道推荐', '自然到访', '线上预约', '其他'])
  // This drag begins 42 px above that row and ends 20 px inside it. It takes back only the first
  // choice, and what the drag before chose stays.
  await drag([200, box.y - 42], [200, box.y + 20], { hold: 600 })
  await expect.poll(checked).toEqual(['自然到访', '线上预约', '其他'])
  // Leaving without a confirmation drops both drags, so the sheet opens with its first choices
  // again.
  await tap('返回')
  await settled()
  await tap('认知途径')
  await settled()
  expect(await checked()).toEqual(['渠道推荐', '其他'])
})

it('scrolls the page while a row is dragged to its edge', async () => {
  await phone.visit('/dev/gallery/index?section=Widgets')
  const grip = phone.page.getByRole('button', { name: '移动需求标签' })
  await grip.evaluate(one => one.scrollIntoView({ block: 'center' }))
  const heading = phone.page.getByRole('heading').first()
  const top = async () => (await heading.boundingBox())!.y
  const before = await top()
  const { x, y } = (await grip.boundingBox())!
  // Runs while the finger still rests near the upper edge. The heading moves down by more than 100
  // px only if the page scrolls by itself.
  const until = () => expect.poll(top).toBeGreaterThan(before + 100)
  await drag([x + 20, y + 20], [x + 20, 20], { until })
})

// One drag starts at the lower edge but leads 40 px away from it. The other ends at 24, just short
// of the 20 at which the test above sees the page scroll.
it.each<[string, ScrollLogicalPosition, (y: number) => number]>([
  ['away from its edge', 'end', y => y - 40],
  ['onto the outermost row', 'center', () => 24],
])('leaves the page in place while a row is dragged %s', async (_, block, target) => {
  await phone.visit('/dev/gallery/index?section=Widgets')
  const grip = phone.page.getByRole('button', { name: '移动需求标签' })
  await grip.evaluate((one, block) => one.scrollIntoView({ block }), block)
  const heading = phone.page.getByRole('heading').first()
  const before = await heading.boundingBox()
  const { x, y } = (await grip.boundingBox())!
  // The rest of 300 ms gives an unwanted scroll the time to show.
  await drag([x + 20, y + 20], [x + 20, target(y)], { wait: 300 })
  expect(await heading.boundingBox()).toEqual(before)
})

it('hears the keyboard in the popup below once a guide over it has closed', async () => {
  await phone.visit('/dev/gallery/index?section=Pickers')
  await tap('购房需求')
  await phone.page.getByRole('dialog', { name: '使用指引' }).waitFor()
  await settled()
  // The first Escape may close only the guide and the second one the popup, so one is left and
  // then none.
  for (const left of [1, 0]) {
    await phone.page.keyboard.press('Escape')
    await remain(left)
  }
})

it('says in words what the pictures of a guide show, and leads on by a button', async () => {
  await phone.visit('/dev/gallery/index?section=Workbench')
  await tap('tempGroupGuide')
  const guide = phone.page.getByRole('dialog', { name: '使用指引' })
  await guide.getByRole('img', { name: '勾选几位客户，放进一个临时分组' }).waitFor()
  await guide.getByRole('button', { name: '下一步' }).tap()
  await guide.getByRole('img', { name: '临时分组在这里，随时可以打开和管理' }).waitFor()
  await guide.getByRole('button', { name: '知道了' }).tap()
  await guide.waitFor({ state: 'detached' })
})

it('turns a wheel by its arrow keys, each wheel being one stop of the keyboard', async () => {
  await phone.visit('/dev/gallery/index?section=Pickers')
  await tap('开始时间')
  await settled()
  const focused = () => phone.page.evaluate(() => document.activeElement?.textContent?.trim())
  await phone.page.getByRole('button', { name: '确定' }).focus()
  // The wheel starts at the current year, which is why the expected texts come from the clock.
  const year = String(new Date().getFullYear())
  await phone.page.keyboard.press('Tab')
  expect(await focused()).toBe(`${year}年`)
  await phone.page.keyboard.press('ArrowUp')
  expect(await focused()).toBe(`${Number(year) - 1}年`)
  // Five Tabs from the year reach 取消, so the other wheels make four stops in all and not one for
  // each of their entries.
  for (let wheel = 0; wheel < 5; wheel++) await phone.page.keyboard.press('Tab')
  expect(await focused()).toBe('取消')
  await phone.page.keyboard.press('Shift+Tab')
  await phone.page.keyboard.press('Shift+Tab')
  await phone.page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => phone.page.locator('.said').innerText()).toContain(`${Number(year) - 1}/`)
})

it('keeps a choice while the page under it draws itself anew', async () => {
  await phone.visit('/dev/gallery/index?section=Pickers')
  await tap('意向等级')
  await settled()
  await phone.page.getByRole('radio', { name: 'B级' }).tap()
  // This text comes from the choice itself, so the page has been redrawn by the time the answer is
  // confirmed.
  await phone.page.getByText('将改为B级').waitFor()
  await tap('确定')
  await expect.poll(() => phone.page.locator('.said').innerText()).toContain('"value":"B"')
})
