/** The customer page behind a shared link: without a session, signed in, and when the link or the session has ended. */
import { afterEach, expect, it } from 'vitest'
import type { Account } from '../backend/tour'
import { appUrl, openPhone, type Phone } from './phone'

/**
 * Opened without a query, this page has no customer. Tests start there when they must set up
 * answers before the link is loaded.
 */
const route = '/qvapp-customer/share-detail/index'
const sampleLink = `${route}?token=370100007-1&id=10100007`
const phones: Phone[] = []

/**
 * Opens a phone, notes it for afterEach and adds helpers to it. The user agent is passed on only
 * when given, so the browser otherwise keeps its own.
 */
async function start(url: string, as?: Account, userAgent?: string) {
  const phone = await openPhone({
    as,
    ...(userAgent && { userAgent }),
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  phones.push(phone)
  const { page } = phone
  const paths: string[] = []
  // Listens before the visit, so the first requests of the page are included. Only fetch and xhr
  // count; scripts and images don't.
  page.on('request', request => {
    if (['fetch', 'xhr'].includes(request.resourceType())) paths.push(new URL(request.url()).pathname)
  })
  await phone.visit(url)
  const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().tap()
  return {
    ...phone,
    paths,
    tap,
    // Hidden copies of a text are passed over, so a page lying below doesn't satisfy the wait.
    sees: (text: string | RegExp) => page.getByText(text).locator('visible=true').last().waitFor(),
    // Popups can lie on top of each other, so this waits for fewer close buttons, not for none:
    // with two open, the count has to fall to one. Otherwise a second call could tap the popup
    // that is just closing.
    async closePopup() {
      const open = page.getByRole('button', { name: '关闭', exact: true })
      const count = await open.count()
      await tap('关闭')
      await expect.poll(() => open.count()).toBeLessThan(count)
    },
  }
}
afterEach(async () => {
  // Empties the list while taking its phones, so the next test starts with none. They are closed
  // before the errors are compared, so a failure there leaves no phone open.
  const used = phones.splice(0)
  await Promise.all(used.map(phone => phone.close()))
  expect(used.flatMap(({ errors }) => errors)).toEqual([])
})

/**
 * Talks to the server without a page. A body makes it a POST; without one, stringify gives
 * undefined and nothing is sent. The HTTP status isn't looked at, because refusals are read from
 * the code and message in the JSON.
 */
async function send(path: string, token = '', body?: object) {
  const headers = { 'X-Auth-Token': token, 'Content-Type': 'application/json' }
  const response = await fetch(appUrl(path), {
    method: body ? 'POST' : 'GET',
    headers,
    body: JSON.stringify(body),
  })
  return response.json()
}

it('opens a new link without a session, read-only and through outside requests, until it is closed', async () => {
  const vorId = '10100006'
  const owner = await start(`/qvapp-customer/browseCustomerList/index?vorId=${vorId}`, 'consultant')
  const token = await owner.page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_TOKEN')!))
  const config = '/customer/customer-collaborate/config'
  const { id } = (await send(`${config}?vorId=${vorId}&sourceId=40100006`, token)).data
  // 1 opens the link and 0 closes it; visibility and expiry are sent along unchanged.
  const setLink = (linkSwitch: number) =>
    send(config, token, { id, linkSwitch, linkVisibility: 2, linkExpire: 7 })
  await setLink(1)
  const made = await send(`/customer/customer-collaborate/${id}/link`, token, { domain: appUrl(route) })
  // Only the query of the address that was made is kept and put behind the route, because visit
  // takes a route.
  const link = route + new URL(made.data).search

  const guest = await start(link)
  await guest.sees('客户旅程')
  await guest.tap(/“.+”/)
  await guest.page.getByRole('button', { name: '播放' }).waitFor()
  // count doesn't wait, so the play button is awaited first. Before the popup is filled, there
  // would be no text box in any case.
  expect(await guest.page.getByRole('textbox').count()).toBe(0)
  await guest.closePopup()
  await guest.tap(/于标准/)
  await guest.tap(/^销讲 /)
  await guest.sees('销讲执行率')
  await guest.page.locator('canvas, .views svg[width]').last().waitFor()
  await guest.closePopup()
  await guest.tap(/^[A-E]级/)
  await guest.page.getByRole('dialog').waitFor()
  expect(await guest.page.getByText('评论').count()).toBe(0)
  expect(await guest.page.getByRole('button', { name: /删除|编辑|备忘|重新生成/ }).count()).toBe(0)
  // Allows paths with /out/ that don't go on with comment, and a few services by their first part.
  // /customer/out/customer/detail/5 passes; /customer/out/comment/list and
  // /customer/customer-collaborate/config don't. Comparing the rest with an empty list names the
  // offending paths on failure.
  const outside = /\/out\/(?!comment)|^\/(?:dc|log|track|oss|local-backend)\//
  expect(guest.paths.filter(path => !outside.test(path))).toEqual([])
  const comments = `/customer/out/comment/list?collaborateId=${id}`
  // Comments need a session even though their path contains /out/.
  expect(await send(comments)).toMatchObject({ code: '401', data: null })

  // The reload fetches the visits again, now with that of the guest. The filter must then leave
  // only those from within the project.
  await owner.page.reload()
  await owner.sees('浏览器访客')
  await owner.page.getByRole('checkbox', { name: '仅查看员工' }).tap()
  await owner.sees('项目内查看')
  expect(await owner.page.getByText('项目外查看').count()).toBe(0)

  // Read while the link is open, since this same request is refused once it is closed.
  const { mappingList } = (await send(`/customer/out/customer/detail/${id}`)).data
  const customerId = mappingList.find(({ trace }: { trace: string }) => trace === 'aivoice').bid
  await setLink(0)
  await guest.page.reload()
  await guest.sees('链接分享已关闭')
  // A valid session doesn't help either: the closed link decides.
  expect(await send(comments, token)).toMatchObject({ msg: '链接已失效' })
  // Asks the server directly, because a page that merely hides the data would look the same to the
  // guest.
  for (const path of [
    `/customer/out/customer/detail/${id}`,
    `/customer/out/collaborate-cus-info?collaborateId=${id}`,
    `/panke/out/focus/vor/list?customerId=${customerId}`,
    `/panke/out/risk/vor/list?customerId=${customerId}`,
    `/ai-voice/out/trajectory?vorId=${vorId}`,
  ])
    expect(await send(path), path).toMatchObject({ msg: '链接已失效' })
})

it('lets a manager comment, regenerate after a failure, calibrate, keep a memo and copy', async () => {
  const { page, tap, sees, closePopup } = await start(sampleLink, 'manager')
  await tap('评论')
  await page.getByPlaceholder('输入客户跟进策略').fill(' 周末约复看 ')
  await tap('发送')
  await sees(/^\d{4}\.\d\d\.\d\d /)
  await closePopup()

  await tap('查看全文')
  await page.route(
    '**/sketch/regenerate*',
    held => held.fulfill({ json: { code: '500', msg: '模型繁忙' } }),
    { times: 1 },
  )
  await tap('重新生成')
  await sees('模型繁忙')
  // The failed attempt must leave the text in place, so that it can still be copied.
  await tap('复制全文')
  await sees('复制成功')
  await closePopup()

  await tap(/于标准/)
  await page.getByLabel('人工校准').fill('77.5')
  await tap('确认')
  await page.locator('.views .figure', { hasText: '77.5' }).waitFor()
  // Resetting takes the calibrated figure away again, so other tests of this customer don't meet
  // it.
  await tap('重置')
  await page.locator('.views .figure', { hasText: '77.5' }).waitFor({ state: 'hidden' })
  await closePopup()

  await tap('备忘')
  await page.getByPlaceholder('输入要备忘的内容').waitFor()
  // Closing the memo triggers this request, so the wait starts before it.
  const reminders = page.waitForResponse(/out\/memo\/to-do/)
  await closePopup()
  await reminders

  await tap('分享')
  await tap('一键复制')
  await sees('已复制到粘贴板')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^客户名：许薇\n/)
})

it('regenerates a failed overview, comments on a passage and deletes a point', async () => {
  // Starts without a link, so that the answers below are in place before the sample customer is
  // loaded.
  const { page, visit, tap, sees, closePopup } = await start(route, 'manager')
  // The sample customer is shared with other tests, so nothing is stored.
  const answer = (url: string, data: unknown) =>
    page.route(url, held => held.fulfill({ json: { code: '0', data } }))
  // This text stands for a failed analysis. The page must show its empty state instead of the text
  // and still offer to regenerate.
  await answer('**/customer/sketch?*', { sketch: '白描分析失败' })
  await answer('**/sketch/regenerate*', '预算：三百万')
  await answer('**/customer/comment', {})
  await answer('**/delete-focus*', {})
  await visit(sampleLink)
  await sees('暂无客户概览')
  await tap('重新生成')
  await sees('预算：三百万')

  await tap(/于标准/)
  await tap(/^销讲 /)
  await sees('销讲执行率')
  // The axis names are drawn on a canvas; the first stands above the centre.
  const radar = page.locator('.views canvas').last()
  let attempt = 0
  await expect
    .poll(
      async () => {
        const { width, height } = (await radar.boundingBox())!
        // Tries five heights in turn on the middle line, from 0.04 to 0.16 of the canvas height in
        // steps of 0.03, then starts again: attempt 5 is back at 0.04. The poll ends when passages
        // of speech appear.
        await radar.tap({ position: { x: width / 2, y: height * (0.04 + 0.03 * (attempt++ % 5)) } })
        return page.locator('.speech').count()
      },
      { timeout: 20_000, interval: 300 },
    )
    .toBeGreaterThan(0)
  await page.locator('.speech:has(b)').first().tap()
  await tap('播放')
  await page.getByRole('button', { name: '暂停' }).waitFor()
  await page.getByPlaceholder('输入客户跟进策略').fill('讲得清楚')
  await tap('发送')
  await sees('评论成功')
  // After the comment is sent, the button must offer to play again rather than to pause.
  await page.getByRole('button', { name: '播放' }).waitFor()
  // Two popups are open, the passage above the report, and each is closed in its turn.
  await closePopup()
  await closePopup()

  await page.getByRole('tab', { name: '关注点' }).tap()
  // The dot asks for at least one more character, so a button named only 删除 isn't taken.
  await tap(/^删除./)
  const deletion = page.waitForRequest(/delete-focus/)
  await tap('删除并提交反馈')
  await deletion
  await sees('删除成功')
})

it('stays on the page, read-only, when the server no longer knows the session', async () => {
  const { page, visit, sees } = await start(sampleLink, 'consultant')
  // The token is stored as JSON, hence the inner quotes. The value is one the server doesn't know.
  await page.evaluate(() => localStorage.setItem('app:_HLV_TOKEN', '"ended"'))
  await visit(sampleLink)
  await sees('App内查看')
  await sees('客户旅程')
  await sees(/次风险预警/)
  expect(page.url()).toContain(route)
  // The page must neither lead away nor remove the stored token.
  expect(await page.evaluate(() => localStorage.getItem('app:_HLV_TOKEN'))).toBe('"ended"')
})

it('keeps a comment whose session ends while it is sent, until its popup is closed', async () => {
  const { page, tap, toast } = await start(sampleLink, 'manager')
  await tap('评论')
  const comment = page.getByPlaceholder('输入客户跟进策略')
  await comment.fill('周末约复看')
  // The page has loaded with a valid session, and only sending the comment meets the 401.
  await page.route('**/customer/comment?*', held => held.fulfill({ status: 401, json: {} }))
  await tap('发送')
  await toast('登录已失效')
  expect(await comment.inputValue()).toBe('周末约复看')
  await tap('关闭')
  await page.getByText('不保存', { exact: true }).tap()
  // Once the popup is closed, the page becomes read-only, and the button for comments goes.
  await page.getByRole('button', { name: '评论', exact: true }).waitFor({ state: 'hidden' })
})

it('offers a colleague who works in another project to change to the one of the customer', async () => {
  const { page, visit, tap, sees } = await start('/pages/estateSwitch/index', 'director')
  await page.getByPlaceholder('搜索项目名称').fill('江湾')
  await page.locator('.estate-cell').getByText('江湾壹号').tap()
  // The switch has to be complete before the link is opened, as the page compares the current
  // project with the customer's.
  await page.locator('.apply-header').getByText('江湾壹号').waitFor()
  await visit(sampleLink)
  await sees('该客户属于其他项目')
  await tap('切换项目查看')
  // Changing the project ends on the app's own customer page, not on the shared one.
  await page.waitForURL(/qvapp-customer\/detail\/index\?.*id=10100007/)
  await sees('许薇')
})

it('hands the customer over to the app from the chat browser', async () => {
  // The user agent is what makes this phone count as the chat browser.
  const { page, sees } = await start(sampleLink, 'manager', 'Android MicroMessenger/8.0')
  await page.locator('#launch-btn').tap()
  await page.waitForURL(/qvapp-customer\/detail\/index\?.*id=10100007/)
  await sees('许薇')
})

it('offers a retry when the link cannot be checked', async () => {
  const { page, tap, sees } = await start(route)
  // Only the first check of the link is cut off, so the retry gets through.
  await page.route('**/validate-link/**', held => held.abort(), { times: 1 })
  // Two addresses that differ only after the # share one document. The blank page in between
  // forces the app to start afresh and check the link again.
  await page.goto('about:blank')
  await page.goto(appUrl(`/#${sampleLink}`))
  await sees('网络开小差～')
  await tap('重新加载')
  await sees('许薇')
})
