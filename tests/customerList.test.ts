/** The customer list as a consultant uses it: it never loses its place, a customer or the group that was asked for. */
import type { Request } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

const list = '**/customer/customer/list?*'
/**
 * Other pages can be in the document along with the list, so selectors are confined to the list's
 * own route.
 */
const inList = (selector: string) =>
  phone.page.locator(`[data-route="qvapp-customer/customer/index"] ${selector}`)
const cards = () => inList('.customer-cell')
/** A new visit of either changes their order. */
const foundBoth = () =>
  expect.poll(async () => (await cards().locator('.name').allInnerTexts()).sort()).toEqual(['周先生', '林晓'])
const scroll = (top: number) =>
  inList('.page-scroller').evaluate((area, top) => {
    // The browser caps this at the end of the content, which is why callers can pass 99,999 to
    // reach the bottom.
    area.scrollTop = top
    // Gives the page 100 ms to react to the scrolling before the caller looks at it.
    return new Promise(done => setTimeout(done, 100))
  }, top)
/** Who stands in the middle of the screen, and how far down. */
const middle = () =>
  inList('.page-scroller').evaluate(area => {
    // Takes the topmost card that begins below 300 pixels: of cards at 120, 280 and 440 it is the
    // one at 440. They are sorted by place, so their order in the document does not matter. At
    // least one card must begin that low, or reading its name throws.
    const card = [...area.querySelectorAll('.customer-cell')]
      .map(card => ({
        name: card.querySelector('.name')!.textContent,
        top: card.getBoundingClientRect().top,
      }))
      .filter(({ top }) => top > 300)
      .sort((a, b) => a.top - b.top)[0]
    return `${card.name} at ${Math.round(card.top)}`
  })

/** What another phone would do meanwhile. */
async function ask(path: string, data: object) {
  const { page } = phone
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_TOKEN')!))
  const url = new URL(path, page.url()).href
  return (await page.request.post(url, { headers: { 'X-Auth-Token': token }, data })).json()
}

/** The same once the cards above have been measured. */
async function still() {
  // Returns after three equal readings in a row, 200 ms apart. The readings A, B, B, B end with
  // the fourth, about 600 ms after the first; any change starts the count again.
  for (let last = '', times = 0; ; await phone.page.waitForTimeout(200)) {
    const now = await middle()
    times = now === last ? times + 1 : 1
    if (times === 3) return now
    last = now
  }
}

beforeEach(async () => {
  // Each test starts from the same group, whichever group or search the one before it left.
  await phone.visit('/qvapp-customer/customer/index?groupId=1')
  await cards().first().waitFor()
})

async function goDeep() {
  const height = () => inList('.page-scroller').evaluate(area => area.scrollHeight)
  for (let more = 0; more < 3; more++) {
    const before = await height()
    // The wait is set up before scrolling, since an answer that came in between would be missed.
    const answer = phone.page.waitForResponse(list)
    await scroll(99_999)
    await answer
    // The answer alone is not enough: the next round must start from a list that has already
    // grown, or it would scroll to the old end.
    await expect.poll(height).toBeGreaterThan(before)
  }
  // Moves to a fixed place with cards above and below it, so that a jump in either direction shows
  // in the reading.
  await scroll(5000)
  return still()
}

describe('keeps its place', () => {
  it('while another page lies over it, and takes up what that page changed', async () => {
    const { page } = phone
    const before = await goDeep()
    // A card has one mark, and a reminder's or an invalid customer's would hide the heart.
    const name = await cards().evaluateAll(
      all =>
        all
          .filter(card => !card.querySelector('[aria-label="有待办提醒"], [aria-label="无效客户"]'))
          .find(card => card.getBoundingClientRect().top > 120)!
          .querySelector('.name')!.textContent!,
    )
    const card = cards().filter({ hasText: name }).first()
    // The state is read first and then reversed, so the test works whether or not the customer is
    // followed at the start.
    const isFollowed = (await card.getByLabel('已关注').count()) > 0
    // A real tap could scroll the card into view first and so change the very place that is being
    // checked.
    await card.locator('.name').dispatchEvent('click')
    // Two entries mean that the customer's page now lies over the list.
    await page.waitForFunction(() => history.state?.pages?.length === 2)
    // The query stands behind the `#`, where `URL.searchParams` does not look, so it is cut out of
    // the address by hand.
    const vorId = new URLSearchParams(page.url().split('?')[1]).get('id')
    await ask('/customer/customer/follow', { vorId, follow: !isFollowed })
    await page.goBack()
    await expect.poll(() => card.getByLabel('已关注').count()).toBe(isFollowed ? 0 : 1)
    // Checked after the heart has changed, so the place is known to survive the renewal and not
    // just the return.
    expect(await still()).toBe(before)
  })

  it('and also renews the last card on the screen, which came with a later page', async () => {
    const { page } = phone
    const isPageTwo = (request: Request) =>
      request.url().includes('/customer/customer/list?') && request.postDataJSON().page === 2
    const answer = page.waitForResponse(answer => isPageTwo(answer.request()))
    await scroll(99_999)
    const [{ cusPhone }] = (await (await answer).json()).data.content
    // Puts the number into the form the card shows: `130****0001` becomes `130 **** 0001`.
    const card = cards().filter({ hasText: cusPhone.replace(/^(.{3})(.{4})/, '$1 $2 ') })
    // A card far from the screen may not be in the document, so the list is moved in steps of 200
    // until this one appears.
    for (let top = 2000; !(await card.count()); top += 200) await scroll(top)
    await still()
    await card.evaluate(card => {
      // Puts the top of the card 140 pixels above the bottom of the screen. With a height of 812
      // and the card at 400, the list moves by -272 and the card ends at 672.
      card.closest('.page-scroller')!.scrollTop += card.getBoundingClientRect().top - innerHeight + 140
    })
    await still()
    await card.locator('.name').tap()
    await page.waitForFunction(() => history.state?.pages?.length === 2)
    // Returning has to ask for page two as well, because the last visible card belongs to it. The
    // wait starts together with going back so that the request is not missed.
    await Promise.all([page.waitForRequest(isPageTwo), page.goBack()])
  })

  it('while somebody searches', async () => {
    // The search replaces the list by a short result, so clearing it has to restore both the cards
    // and the place.
    const before = await goDeep()
    await phone.page.getByPlaceholder('姓名或手机号').fill('1381234')
    await foundBoth()
    await phone.page.getByLabel('清除').click()
    await expect.poll(middle).toBe(before)
  })
})

it('shows the group that was asked for last, whichever answer comes last', async () => {
  const { page } = phone
  let release = () => {}
  const held = new Promise<void>(resolve => (release = resolve))
  await page.route(list, async route => {
    // Only the answer for the group tapped first is held; the one tapped second gets its answer at
    // once and so overtakes it.
    if (route.request().postDataJSON().groupId === '3') await held
    // `continue()` rejects when the request has ended meanwhile, and that must not fail the test
    // from within the handler.
    await route.continue().catch(() => {})
  })
  const late = page.waitForResponse(answer => answer.request().postData()?.includes('"groupId":"3"') ?? false)
  await page.getByRole('tab', { name: '我的关注' }).click()
  await page.getByRole('tab', { name: '待办提醒' }).click()
  const withoutTodo = cards().filter({ hasNot: page.locator('.todo') })
  const showsTodos = () =>
    expect.poll(async () => (await cards().count()) > 0 && (await withoutTodo.count())).toBe(0)
  await showsTodos()
  release()
  await (await late).finished()
  // A late answer that was wrongly accepted would need a moment to be drawn; checking at once
  // could miss it.
  await page.waitForTimeout(300)
  await showsTodos()
  await page.unroute(list)
})

it('asks for a failed page again and skips nobody', async () => {
  const { page } = phone
  let isDown = true
  let numbers: string[] = []
  await page.route(list, async route => {
    // Every page but the second goes through untouched, so the failure falls in the middle of the
    // list, where a skipped page would leave a gap.
    if (route.request().postDataJSON().page !== 2) return route.continue()
    if (isDown) return route.abort()
    const response = await route.fetch()
    // Notes whom the second page contains and passes the same response on, so the check below uses
    // exactly what the app received.
    numbers = (await response.json()).data.content.map((row: any) => row.cusPhone)
    await route.fulfill({ response })
  })
  await scroll(99_999)
  const failure = page.getByText('点击重试')
  await failure.waitFor()
  isDown = false
  // Already at the end, the list has to leave it before it can arrive there again. The retry thus
  // comes from scrolling, not from tapping the message.
  await scroll(0)
  await scroll(99_999)
  await expect.poll(() => numbers.length).toBeGreaterThan(0)
  await failure.waitFor({ state: 'detached' })
  const shown = new Set<string>()
  const notShown = async () => {
    // Cards off the screen may be missing from the document, so the list is walked in 20 steps of
    // 350 and the numbers are collected on the way.
    for (let top = 0; top < 7000; top += 350) {
      await scroll(top)
      for (const number of await cards().locator('.phone').allInnerTexts())
        shown.add(number.replaceAll(' ', ''))
    }
    return numbers.filter(number => !shown.has(number))
  }
  // One walk takes at least two seconds because of the pause in `scroll`, hence the long timeout.
  // `shown` is kept between walks, so each one only has to add what was missed.
  await expect.poll(notShown, { timeout: 30_000 }).toEqual([])
  await page.unroute(list)
})

it('goes on with its group and its search after another tab', async () => {
  const { page, top } = phone
  const openTab = (name: string) => top.getByLabel('应用').getByRole('button', { name }).tap()
  const active = inList('[role=tab][aria-selected=true]')
  await inList('.filter-bar').getByText('我的关注').tap()
  await active.getByText('我的关注').waitFor()
  // The first round has no keyword and must come back with the group, the second must come back
  // with the search.
  for (const keyword of ['', '1381234']) {
    await page.getByPlaceholder('姓名或手机号').fill(keyword)
    await openTab('消息')
    await top.getByLabel('创建群聊').waitFor()
    const asksAgain = page.waitForRequest(request => {
      if (!request.url().includes('/customer/customer/list?')) return false
      const { groupId, key } = request.postDataJSON()
      // With a keyword the request is known by its `key`; without one, by the group chosen above.
      return keyword ? key === keyword : groupId === '3'
    })
    await Promise.all([asksAgain, openTab('客户')])
  }
  await foundBoth()
  await page.getByLabel('清除').tap()
  // The group has to outlive the search that covered it.
  await active.getByText('我的关注').waitFor()
})

it('lets the user go to another tab while it looks something up', async () => {
  const { page, top } = phone
  const portrait = '**/customer/out/save-cache?*'
  // Never answered, so the mask stays and the tab has to work in spite of it.
  await page.route(portrait, () => {})
  await top.getByText('画像', { exact: true }).tap()
  await page.locator('.phone-mask').waitFor()
  await top.getByLabel('应用').getByRole('button', { name: '消息' }).tap()
  await top.getByLabel('创建群聊').waitFor()
  await page.unroute(portrait)
})

it('says that it lists invalid customers, whose group has no chip', async () => {
  await phone.visit('/qvapp-customer/customer/index?groupId=4')
  await phone.top.getByText(/无效客户共 \d+ 位/).waitFor()
})

it('leaves a group that was deleted', async () => {
  const { page } = phone
  const conditions = [{ filedCode: 'intent_level', fieldFormat: 2, values: ['B'], filed: '意向等级' }]
  // The group is created by a request of its own; the answer carries its id, which the address
  // below needs.
  const { data: groupId } = await ask('/customer/customer-group/save', {
    id: '',
    groupName: '只看B级',
    rule: { conditions },
  })
  await phone.visit(`/qvapp-customer/customer/index?groupId=${groupId}`)
  await inList('[role=tab][aria-selected=true]').getByText('只看B级').waitFor()
  await page.getByLabel('分组管理').tap()
  await phone.top.locator('.group', { hasText: '只看B级' }).getByLabel('更多').tap()
  await page.getByText('删除分组', { exact: true }).tap()
  await page.getByText('删除分组后不可恢复，确认删除？').waitFor()
  await page.getByRole('button', { name: '确定' }).tap()
  await phone.toast('删除成功')
  await page.goBack()
  // The address returned to still names the deleted group, so the list must fall back to another
  // one and load its customers.
  await inList('[role=tab][aria-selected=true]').getByText('近30天到访').waitFor()
  await cards().first().waitFor()
})

it('shows the chosen group whole on a narrow phone, and fades where more groups follow', async () => {
  const { top, page } = phone
  await page.setViewportSize({ width: 320, height: 700 })
  await phone.visit('/qvapp-customer/customer/index')
  const strip = top.locator('.filter-bar [role=tablist]')
  const more = () => strip.getAttribute('data-more')
  // `data-more` names the sides on which groups are hidden: `after` at the start, `before` at the
  // end and both in between.
  await expect.poll(more).toBe('after')
  await strip.getByRole('tab').last().tap()
  await expect.poll(more).toBe('before')
  await strip.getByRole('tab').nth(1).tap()
  await expect.poll(more).toBe('before after')
  const boxOf = async (part = strip) => (await part.boundingBox())!
  await expect
    .poll(async () => {
      const [frame, chip] = [await boxOf(), await boxOf(strip.getByRole('tab', { selected: true }))]
      // The smaller of the gaps to the left and right edge. A frame at 10 of width 300 and a chip
      // at 50 of width 80 give 40 and 180, so 40; a chip that is cut off gives a negative number.
      return Math.min(chip.x - frame.x, frame.x + frame.width - chip.x - chip.width)
    })
    .toBeGreaterThan(8)
  // Back to the usual size, as the phone is shared.
  await page.setViewportSize({ width: 375, height: 812 })
})
