/** A consultant receives a visitor with the badge, and a manager runs the floor. */
import { afterEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * Each test sets this first, as the helpers below read it at the moment of their call.
 */
let phone: Phone
// An uncaught error in the page fails the test even if all its steps went through.
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

/**
 * `exact` matters only for a plain string, while a regular expression decides by itself how much
 * of the name it covers.
 */
const button = (name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
const dialog = (name: string) => phone.top.getByRole('dialog', { name, exact: true })
const answer = (name: string, choice: string) =>
  dialog(name).getByRole('button', { name: choice, exact: true }).click()

/**
 * A phone starts with the storage kept from the sign-in, so the guide shows again in each test
 * that uses this, even if another has closed it.
 */
async function openConsole() {
  await phone.visit('/qvapp-aicard/receive/index')
  await answer('操作指引', '关闭')
}

it('goes from the start of a reception to the new customer’s recording', async () => {
  phone = await openPhone({ as: '13800000016' })
  const { top } = phone
  await openConsole()
  await button('开始接待').click()
  await top.getByText('等待匹配...').waitFor()
  // A first visit while somebody is received opens no guide over the button.
  await phone.page.evaluate(() => localStorage.removeItem('app:_PERSIST_VALUE_NOT_CLEAR_GUIDE_HUTONG'))
  // The visit loads the app anew, so the running reception has to come back from what was kept,
  // along with the question about it.
  await phone.visit('/qvapp-aicard/receive/index')
  await answer('是否结束当前接待', '继续接待')
  await button('等待匹配... 结束接待').click()
  await answer('是否结束当前接待', '结束接待')
  await button('开始接待').waitFor()

  await button('去匹配').first().click()
  await button('新建来访单').click()
  await button(/^手机号：/).click()
  await top.getByRole('textbox', { name: '输入手机号' }).fill('13705710042')
  await answer('手机号', '确定')
  await top.getByLabel('客户姓名').fill('陶然')
  // The form must have its type before it is sent, so this waits for the value and not just for
  // the field.
  await top.getByRole('button', { name: '沟通类型' }).getByText('接待').waitFor()
  // Two quick clicks must still lead to one success and one new page.
  await button('创建').dblclick()
  await top.getByText('创建成功').waitFor()
  await phone.page.waitForURL(/qvapp-customer\/detail/)
  await top.getByText('陶然').first().waitFor()

  await button('返回').click()
  // Finds the new customer's own row, so that the recording opened next is the one matched above
  // and not a sample's.
  const row = top.locator('article', { hasText: '陶然' })
  await row.getByRole('button', { name: '查看录音' }).click()
  await phone.page.waitForURL(/voice-detail/)
  await top.getByText('陶然').first().waitFor()
})

it('settles a party, slices a recording and shortens a long reception', async () => {
  phone = await openPhone({ as: 'consultant' })
  // Answers with success but without data, so the steps below do not depend on what the back end
  // knows of the range.
  await phone.page.route('**/virtually-visit-detail:range-of?*', route =>
    route.fulfill({ json: { code: '0' } }),
  )
  await phone.visit('/qvapp-aicard/receive/index')
  await answer('是否结束当前接待', '继续接待')
  await button(/^\S+ 结束接待$/).waitFor()
  await button(/今日待办/).click()
  await answer('今日待办', '是我本人接待')
  const sheet = dialog('今日待办')
  await sheet.getByText('疑似同组客户').waitFor()
  await sheet.getByRole('checkbox').last().click()
  await answer('今日待办', '同组客户')

  await sheet.getByText('待处理：2').waitFor()
  const bound: string[] = []
  // Notes which recording each request binds and then lets it through, so the back end really
  // settles the tasks.
  await phone.page.route('**/group-bind-audios*', async route => {
    bound.push(route.request().postDataJSON().virtuallyVisitId)
    await route.continue()
  })
  // Both clicks happen in one call within the page, before it can redraw or disable the button.
  await button('确认绑定').evaluate((element: HTMLElement) => [element.click(), element.click()])
  await sheet.getByText('待处理：1').waitFor()
  await answer('今日待办', '确认绑定')
  await sheet.getByText('录音过长预警').waitFor()
  // Two tasks need two requests for two different recordings. A second request from the double
  // click would make the list longer or repeat an entry.
  expect([bound.length, new Set(bound).size]).toEqual([2, 2])

  await answer('今日待办', '校正')
  await dialog('修改接待时间').getByRole('button', { name: '结束时间：' }).click()
  // Takes the fourth column and, as a negative index counts from the end, its last entry but one.
  await dialog('结束时间')
    .locator('.van-picker-column')
    .nth(3)
    .locator('.van-picker-column__item')
    .nth(-2)
    .click()
  await answer('结束时间', '确定')
  await answer('修改接待时间', '确认修改')
  // With the last task settled the sheet has to close by itself.
  await sheet.waitFor({ state: 'detached' })
})

it('switches automatic recording on after the agreement, and off without it', async () => {
  phone = await openPhone({ as: '13800000016' })
  await openConsole()
  // The button's name carries the state, so the same button is found by 未开启 before the agreement
  // and by 已开启 after it.
  await button(/隐私保护.*未开启/).click()
  await button('开启自动开始录音').click()
  await phone.top.getByText('告知义务').waitFor()
  await button('同意并开启').click()
  await button(/隐私保护.*已开启/).click()
  await button('关闭自动开始录音').click()
  await button(/隐私保护.*未开启/).waitFor()
})

it('lets a manager start and end a reception, which the log then lists', async () => {
  phone = await openPhone({ as: 'manager' })
  await phone.visit('/qvapp-aicard/control/index')
  const cell = phone.top.locator('article', { hasText: '陆遥' })
  // The button in the cell and the dialog with its confirming button bear the same name, so one
  // word serves all three.
  for (const action of ['开始接待', '结束接待']) {
    await cell.getByRole('button', { name: action }).click()
    await answer(action, action)
  }
  await cell.getByText('空闲').waitFor()
  await button('操作记录').click()
  await phone.top.locator('section').first().getByText('陆遥').first().waitFor()
})

it('keeps the main salesperson when the staff list fails to load, and loads it again', async () => {
  phone = await openPhone({ as: 'consultant' })
  await phone.visit('/qvapp-aicard/visitorOrder/next')
  // The HTTP status stays 200 and only the body tells of the error, so the app has to read the
  // code to notice it.
  await phone.page.route('**/sales-list*', route => route.fulfill({ json: { code: '500', msg: '服务繁忙' } }))
  await button(/^主销/).click()
  await dialog('选择主销').getByText('服务繁忙').waitFor()
  // Confirming without a list must leave the earlier choice alone and not empty it.
  await answer('选择主销', '确定')
  await dialog('选择主销').waitFor({ state: 'hidden' })
  await expect.poll(() => button(/^主销/).innerText()).toContain('许诺')

  await button(/^主销/).click()
  await dialog('选择主销').getByText('服务繁忙').waitFor()
  // The route goes while the dialog already shows the error, so only its own button for loading
  // again can bring the list.
  await phone.page.unroute('**/sales-list*')
  await answer('选择主销', '重新加载')
  await dialog('选择主销').getByRole('radio', { name: /许诺/, checked: true }).waitFor()
})
