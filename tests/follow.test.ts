/** Follow-ups: from the list through its filter to one record's analysis. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const button = (name: string) => phone.top.getByRole('button', { name, exact: true })
/**
 * Returns the body of the list request that the action causes. The wait starts before the action,
 * or a quick request could be missed.
 */
async function queryAfter(action: () => Promise<unknown>) {
  const [request] = await Promise.all([phone.page.waitForRequest('**/app/follow/list*'), action()])
  return request.postDataJSON()
}

it('lets a filter replace the tab, and a reset clear both', async () => {
  const { page, top, visit } = phone
  await visit('/qvapp-follow/follow/follow')
  await top.locator('.follow-cell').first().waitFor()
  expect(await queryAfter(() => top.getByRole('tab', { name: '短信' }).tap())).toMatchObject({
    followMethod: [1],
  })

  await button('筛选').tap()
  await top.getByLabel('跟进类型').tap()
  await page.getByRole('dialog').getByText('被动跟进').tap()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  // The date popup is a dialog too, so the first one must be gone before the next is looked for.
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await top.getByLabel('跟进日期').tap()
  await page.getByText('近一年').tap()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  const filtered = await queryAfter(() => button('完成').tap())
  // The filter starts again at the first page, and its last day counts up to the final second.
  // `followMethod`, set by the tab before, must be gone.
  expect(filtered).toMatchObject({ page: 1, followType: ['1'], endTime: expect.stringMatching(/ 23:59:59$/) })
  expect(filtered.followMethod).toBeUndefined()

  await button('筛选').tap()
  // The reopened filter still shows the chosen type, so the reset has something to clear. The
  // query is sent only once the reset is confirmed.
  await top.getByText('被动跟进').waitFor()
  await button('重置').tap()
  const cleared = await queryAfter(() => page.getByText('确定删除', { exact: true }).tap())
  expect(Object.keys(cleared)).not.toContain('followType')
  expect(phone.errors).toEqual([])
})

it('checks the permission again after a failed request', async () => {
  const { page, top, visit } = phone
  // Refuses a single request: the retry below gets through to the back end, and must ask for the
  // permission again to show the list.
  await page.route(
    '**/app/follow/permission*',
    route => route.fulfill({ json: { code: '500', msg: '服务繁忙' } }),
    { times: 1 },
  )
  await visit('/qvapp-follow/follow/follow')
  await top.getByText('服务繁忙').waitFor()
  await button('重新加载').tap()
  await top.locator('.follow-cell').first().waitFor()
})

it('opens a call, switches its model, analyses it and reaches the conversation', async () => {
  const { page, top, visit } = phone
  const sheet = page.getByRole('dialog')
  await visit('/qvapp-follow/follow/follow?followMethod=0')
  // Picks a row that shows a duration in seconds.
  await top.locator('.follow-cell', { hasText: /\d秒/ }).first().tap()
  await top.getByText('跟进结果').waitFor()

  await top.getByText('云栖雅苑销讲').tap()
  await sheet.getByText('三房户型讲解').tap()
  // The picker needs a moment to settle on the tapped entry, and confirming earlier could take the
  // former one.
  await sheet.locator('.van-picker-column__item--selected', { hasText: '三房户型讲解' }).waitFor()
  await sheet.getByRole('button', { name: '确定' }).tap()
  await top.getByText('家庭成员').tap()
  await top.getByText('儿童房').waitFor()
  // The family detail opened as a page of its own, so the analysis continues one step back.
  await page.goBack()

  await button('重新分析').tap()
  await sheet.getByRole('button', { name: '立即分析' }).tap()
  await top.getByText('区位交通').waitFor()
  await button('分析记录').tap()
  await sheet.getByText('选择模型分析').tap()
  await page.getByRole('button', { name: '开始分析' }).tap()
  await page.getByText('已发起分析').waitFor()

  await top.getByText('查看原文').tap()
  // The conversation is told by its address where it was opened from, so the address is what shows
  // that the link worked.
  await page.waitForURL(/sourceType=5/)
  expect(phone.errors).toEqual([])
})
