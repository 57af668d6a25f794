/** A follow-up task from its creation to the first call, and an interception task. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * Both tests and confirm share these two sign-ins. The tests stay apart because each begins with
 * its own visit, not with the page that the other one left open.
 */
let manager: Phone
let consultant: Phone
beforeAll(async () => {
  ;[manager, consultant] = await Promise.all([openPhone({ as: 'manager' }), openPhone({ as: 'consultant' })])
})
afterAll(() => Promise.all([manager.close(), consultant.close()]))

/**
 * The match is exact because names contain one another: a loose 筛选 would also find 筛选字段：请选择筛选字段.
 */
const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })
/**
 * Works on the last dialog in the document and does not wait for it to close. A caller that opens
 * another sheet next has to await that itself, or the tap could land on the old one.
 */
async function confirm(name: string, choice?: string) {
  const sheet = manager.page.getByRole('dialog').last()
  if (choice) await sheet.getByText(choice, { exact: true }).tap()
  await sheet.getByRole('button', { name, exact: true }).tap()
}

it('gives the consultant an item whose call completes the task', async () => {
  const { top, page, visit } = manager
  // The locator is not narrowed down, so the next step starts only when no dialog can be seen any
  // more.
  const closed = () => page.getByRole('dialog').waitFor({ state: 'hidden' })
  await visit('/qvapp-follow/task/index')
  await button(manager, '创建跟进任务').tap()
  await top.getByLabel('任务名称').fill('特价房源告知')
  // A task that starts now would begin at the next whole minute.
  await page.route('**/follow-task/v2/create*', route =>
    route.continue({ postData: { ...route.request().postDataJSON(), startTime: '2020-01-01 00:00:00' } }),
  )
  // Each button carries its placeholder in its name, so it is found only while that time is unset.
  // The sheet is confirmed with the value it proposes.
  for (const end of ['开始时间', '结束时间']) {
    await button(manager, `${end}：请选择`).tap()
    await confirm('确认')
    await closed()
  }
  await top.getByText('电话', { exact: true }).tap()
  await top.getByText('添加条件').tap()
  await button(manager, '筛选字段：请选择筛选字段').tap()
  await confirm('确定', '客户姓名')
  await closed()
  await top.getByLabel('筛选值').fill('傅思远')
  // The number of matching customers arrives some time after the typing, hence the poll. One match
  // here is what makes 0/1 and later 100% the right figures.
  await expect.poll(() => top.locator('.figures .figure').first().innerText()).toBe('1')

  await button(manager, '创建任务').tap()
  await page.getByText('任务名称已存在').waitFor()
  // A second try must not find the task of the first one.
  const name = `确认到访时间 ${Date.now() % 100_000}`
  // Only the name is replaced. The refused form is still open with its times and its condition, so
  // the second try sends the same rule.
  await top.getByLabel('任务名称').fill(name)
  await button(manager, '创建任务').tap()
  const card = top.getByRole('button', { name })
  // One customer is in the task and nobody has been called yet.
  await expect.poll(() => card.innerText()).toContain('0/1')

  await consultant.visit('/qvapp-follow/task/index')
  await button(consultant, '筛选').tap()
  await consultant.top.getByLabel('关键词').fill(name)
  await consultant.top.getByLabel('关键词').press('Enter')
  // The name is unique to this run, so one article is left and the taps below cannot hit another
  // task's button.
  await expect.poll(() => consultant.top.locator('article').count()).toBe(1)
  await button(consultant, '去跟进').tap()
  await consultant.page.getByText('拨打电话').tap()
  // The consultant's item has to be complete before the manager looks, or the card would still
  // open with 0 of 1.
  await consultant.top.locator('article').getByText('已完成').waitFor()

  await card.tap()
  // One call out of one customer gives 100%.
  await expect.poll(() => top.locator('.stats').innerText()).toContain('100%')
})

it('filters the project tasks and opens an earlier batch', async () => {
  const { top, page, visit } = manager
  await visit('/qvapp-follow/task/index')
  await button(manager, '筛选').tap()
  await top.getByLabel('任务名称').fill('每周回访')
  await button(manager, '筛选').tap()
  await expect.poll(() => top.locator('.task-card').count()).toBe(1)
  await top.getByText('近期到访客户每周回访').tap()
  await top.getByText('完成统计').tap()
  await top.locator('li', { hasText: '%' }).first().waitFor()
  await top.getByText('执行历史').tap()
  // A pattern is enough here, because the button's name holds more than the number of the batch.
  await top.getByRole('button', { name: /第2期/ }).tap()
  await top.locator('section.task-card', { hasText: '第2期' }).getByText('任务规则').tap()
  await page.getByRole('dialog').getByText('最近到访时间').waitFor()
})

it('creates an interception task and cancels it', async () => {
  const { top, page, visit } = manager
  await visit('/qvapp-super-info/super-info/interception-task-management')
  await button(manager, '新建拦截任务').tap()
  await page.getByLabel('竞品楼盘').fill('临江府')
  await page.getByLabel('发送数量上限').fill('120')
  await page.getByRole('button', { name: '竞品所在区域' }).tap()
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await page.getByRole('button', { name: '创建任务' }).tap()
  // More than one task may name this building, so the first card is taken and used for both the
  // cancelling and the final check.
  const card = top.locator('article', { hasText: '临江府' }).first()
  await card.getByLabel('取消任务').tap()
  // The question may have either role. The search stays inside it because the card's own button is
  // labelled 取消任务 as well.
  await page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog'))
    .getByText('取消任务', { exact: true })
    .tap()
  await card.getByText('已取消').waitFor()
})
