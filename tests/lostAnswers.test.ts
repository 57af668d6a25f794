/** The server makes a change, but its answer gets lost: the page shows the new state. */
import { afterEach, expect, it } from 'vitest'
import { moduleAccounts, type Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

const module = '/qvapp-vrz/qvappPage'
let phone: Phone
afterEach(() => phone.close())

/**
 * A regular expression ignores `exact`, which counts for plain names alone.
 */
const tap = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last().tap()
/** The browser itself sends a request again whose connection breaks, so the answer is dropped on this side. */
const lose = (path: string) =>
  phone.page.route(
    path,
    async route => {
      // The request is really carried out on the server before the page is told that it failed.
      // Aborting alone would leave the change unmade. As this happens once, the page's next
      // request to the same path gets its answer.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
const dialog = () => phone.top.getByRole('dialog')

/**
 * `what` completes the title of the test. `use` runs after the phone is open, so it may refer to
 * `phone`, which is still unset when the table is built.
 */
type Case = [what: string, as: Account, route: string, use: () => Promise<unknown>]
const cases: Case[] = [
  [
    'a clue that was converted',
    'manager',
    '/qvapp-customer/clue/index',
    async () => {
      const card = phone.top.locator('article').filter({ hasText: '跟进中' }).first()
      // The card was found by its state, which the conversion changes, so the name is kept to find
      // it again.
      const name = await card.locator('strong').innerText()
      await lose('**/clue/convert-customer*')
      await card.getByLabel('更多').tap()
      await phone.page.getByText('转化为客户').tap()
      await tap('确认转化')
      await phone.top.locator('article').filter({ hasText: name }).getByText('已转化').first().waitFor()
    },
  ],
  [
    'a task that was paused or resumed',
    'director',
    '/qvapp-vor-claw/schedule/index',
    async () => {
      // The pattern covers both labels, so the locator still finds the same button after it has
      // switched. The test works whether the task was running or paused.
      const toggle = phone.top.getByRole('button', { name: /^(暂停|恢复)$/ }).first()
      const before = await toggle.innerText()
      await lose('**/schedule-tasks/*/{pause,resume}*')
      await toggle.tap()
      await toggle.getByText(before === '暂停' ? '恢复' : '暂停').waitFor()
    },
  ],
  [
    'that a file was deleted',
    'director',
    '/qvapp-vor-claw/file/index',
    async () => {
      // The label names the one file to be deleted. Looking for the first delete button again
      // would find the next file and never see it disappear.
      const label = await phone.top.getByRole('button', { name: /^删除/ }).first().getAttribute('aria-label')
      const file = phone.top.getByLabel(label!)
      await lose('**/app/v2/files/*')
      await file.tap()
      await tap('删除')
      await file.waitFor({ state: 'detached' })
    },
  ],
  [
    'a message channel that was unbound',
    'consultant',
    '/qvapp-vor-claw/channel-settings/index',
    async () => {
      await tap('解除绑定')
      // Set up after the question is open, so that only the confirming tap meets it.
      await lose('**/unbind*')
      await tap('解绑')
      await phone.top.getByText('使用微信扫码绑定').waitFor()
    },
  ],
  [
    'the buildings that were put on sale',
    moduleAccounts.manager,
    `${module}/managerpages/salesControl/index`,
    async () => {
      const build = phone.top.locator('.builds button').last()
      // The state is read first because it can be either one: the building must end up in the
      // opposite state.
      const before = await build.locator('small').innerText()
      await tap('管理推盘')
      await build.tap()
      await lose('**/build/push')
      await tap('推盘')
      await tap('确定')
      // The button to manage comes back when the choice of buildings has ended, and only then is
      // the state compared.
      await phone.top.getByRole('button', { name: '管理推盘' }).waitFor()
      await build.getByText(before === '已推盘' ? '未推盘' : '已推盘').waitFor()
    },
  ],
  [
    'the consultant whom a visitor was given',
    moduleAccounts.desk,
    `${module}/pages/signDesk/signDesk`,
    async () => {
      await tap('分配')
      await dialog().getByRole('radio').first().tap()
      await lose('**/sign-assign')
      await tap('确认')
      // The dialog has to close although its request seemed to fail, because the visitor has been
      // given to the consultant.
      await dialog().waitFor({ state: 'hidden' })
    },
  ],
  [
    'that a sales talk got an example',
    'consultant',
    '/qvapp-aicard/resouce/edit-book?audioId=701000012&rhetoricBeginTime=0&rhetoricEndTime=30000',
    async () => {
      await tap(/^说辞名：/)
      await phone.top.getByRole('dialog', { name: '选择说辞' }).getByText('确定').tap()
      await tap(/^标题：/)
      await tap('三房户型')
      await lose('**/add-context*')
      await tap('确定')
      // The page has to report success, since the example was added although the answer did not
      // arrive.
      await phone.toast('添加成功')
    },
  ],
  [
    'a customer who was moved to the public pool',
    moduleAccounts.manager,
    `${module}/managerpages/managerList/index?type=2`,
    async () => {
      await phone.top.locator('.customer-item').getByRole('button', { name: '移入公客池' }).first().tap()
      await dialog().getByRole('textbox').fill('近期不考虑购房')
      await lose('**/change-phase')
      await tap('确定')
      // Here the first attempt does report a network error and the dialog stays open. The second
      // tap reaches the server, whose answer tells that the customer is already in the pool.
      await phone.toast('网络')
      await tap('确定')
      await phone.toast('该客户已在公客池中')
    },
  ],
]

it.each(cases)('shows %s', async (_, as, route, use) => {
  phone = await openPhone({ as })
  await phone.visit(route)
  await use()
  // The lost answer must be handled by the page and not surface as an error on the phone.
  expect(phone.errors).toEqual([])
})
