/** What a visit changes of its customer and its salespeople: nothing that nobody touched. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { world } from '../../backend/world'
import { openPhone, type Phone } from '../phone'
import { differences, readRecord } from './forms'

/**
 * One phone serves the whole file, so a route or a popup left behind by one test would reach the
 * next.
 */
let phone: Phone
beforeAll(async () => void (phone = await openPhone({ as: 'consultant' })))
afterAll(() => phone.close())

const customerOf = (name: string) => world.customers.ofEstate('1101').find(one => one.name === name)!
/**
 * A string matches any part of a button's name, and of several matches the last in the page is
 * taken.
 */
const button = (name: string | RegExp) => phone.top.getByRole('button', { name }).last()

it('a visit order is for the picked customer, who shares a number with another one', async () => {
  const records = ['周先生', '林晓']
    .map(customerOf)
    .map(({ vorId }) => `/customer/customer/detail/${vorId}?vorId=${vorId}`)
  // Keeps the order of the names: the picked customer comes first, the one who must stay untouched
  // second.
  const read = () => Promise.all(records.map(record => readRecord(phone, record)))
  await phone.visit('/qvapp-aicard/visitorOrder/next?goBack=-1')
  const before = await read()
  await button('选择已有客户').tap()
  await phone.top.getByPlaceholder('搜索客户姓名、手机号、画像信息').fill('周先生')
  await button('查询').tap()
  await phone.top.getByRole('radio', { name: /^周先生/ }).tap()
  await button('确认').tap()
  await phone.top.getByText('已关联').waitFor()
  await button(/^沟通类型/).tap()
  await phone.top.getByText('接待', { exact: true }).tap()
  await button('确定').tap()
  // The popup has to be gone before the next button is tapped, or it could still cover the form.
  await phone.top.getByRole('dialog', { name: '沟通类型' }).waitFor({ state: 'hidden' })
  // Set up before the tap, so that a quick answer isn't missed. The pattern ends at the query or
  // the end of the address, which keeps `/app/visit/add-next` out.
  const created = phone.page.waitForResponse(/\/app\/visit(\?|$)/)
  await button('创建').tap()
  expect(await (await created).json()).toMatchObject({ code: '0' })
  const after = await read()
  const [own, others] = before.map((record, at) => differences(record, after[at]))
  // `hasVisit` and `visitTime` may change or not, but `visitStatus` must. Differences of
  // `visitStatus` and `visitTime`, for instance, leave `['visitStatus']`. The other customer's
  // list has to be empty.
  expect([own.filter(key => !['hasVisit', 'visitTime'].includes(key)), others]).toEqual([['visitStatus'], []])
})

it(
  'a visit order is the same whatever was chosen and taken back on the way',
  { timeout: 150_000 },
  async () => {
    const { page, top } = phone
    const tapOption = (row: string, name: string) =>
      top.getByLabel(row, { exact: true }).getByText(name, { exact: true }).tap()
    async function choose(row: RegExp, title: string, name: string) {
      await button(row).tap()
      const popup = page.getByRole('dialog', { name: title })
      await popup.getByText(name).first().tap()
      await popup.getByRole('button', { name: '确定' }).tap()
      await popup.waitFor({ state: 'hidden' })
    }
    const chooseMain = (name: string) => choose(/^主销/, '选择主销', name)
    const chooseArea = (name: string) => choose(/^地区/, '选择地区', name)
    // Confirming a number sends it to `add-next`. That answer is awaited as well as the popup's
    // end, so that the next step doesn't overtake it.
    async function enterNumber(number: string) {
      await button(/^手机号/).tap()
      const popup = page.getByRole('dialog', { name: '手机号' })
      await popup.getByLabel('输入手机号').fill(number)
      const checked = page.waitForResponse(/\/app\/visit\/add-next/)
      await popup.getByRole('button', { name: '确定' }).tap()
      await checked
      await popup.waitFor({ state: 'hidden' })
    }
    async function chooseCustomer(name: string) {
      // The button has another name once a customer is linked, and this helper is used in both
      // states.
      await button(/选择已有客户|重新选择/).tap()
      await top.getByPlaceholder('搜索客户姓名、手机号、画像信息').fill(name)
      await button('查询').tap()
      await top.getByRole('radio', { name: new RegExp(`^${name}`) }).tap()
      await button('确认').tap()
      await top.getByText('已关联').waitFor()
    }
    const removeCustomer = () => button('取消关联').tap()

    /** What the button sends. The refusal keeps the form open. */
    async function sent() {
      // The request is what counts here, not its answer: its body is the order as the form would
      // create it.
      const created = page.waitForRequest(/\/app\/visit(\?|$)/)
      await button('创建').tap()
      return (await created).postDataJSON()
    }
    const refused = /\/app\/visit(\?|$)/
    // Only the creation is refused. Other requests, such as the check of a number, still reach the
    // back end.
    await page.route(refused, route => route.fulfill({ json: { code: '500', msg: '服务繁忙' } }))
    // Sends the order once as it stands, then again after each detour. The detours run in the
    // order of their keys on the same form, each starting from what the one before left, so each
    // must lead back to the direct order.
    async function compare(detours: Record<string, () => Promise<unknown>>) {
      const direct = await sent()
      for (const [name, detour] of Object.entries(detours)) {
        await detour()
        expect(await sent(), name).toEqual(direct)
      }
      return direct
    }

    await phone.visit('/qvapp-aicard/visitorOrder/next?goBack=-1')
    const number = '13955550199'
    await top.getByLabel('客户姓名').fill('闻人澈')
    await tapOption('性别', '女')
    await tapOption('到访类型', '复访')
    await tapOption('置业目的', '改善置换')
    await top.getByLabel('备注', { exact: true }).fill('周末带家人再来')
    await choose(/^辅销/, '选择辅销', '唐澈')
    await choose(/^沟通类型/, '沟通类型', '接待')
    await enterNumber(number)

    // Each of these passes through another option and ends on the one that the direct order has:
    // 全号, +86 and 许诺.
    const way = () => tapOption('录入方式', '前三后四').then(() => tapOption('录入方式', '全号'))
    const area = () => chooseArea('中国台湾 +886').then(() => chooseArea('中国大陆 +86'))
    // 唐澈 is already the helper when this makes them the main salesperson for a moment. Handing the
    // role back to 许诺 must leave the helper in place.
    const main = () => chooseMain('唐澈').then(() => chooseMain('许诺'))
    const visitor = await compare({
      way,
      area,
      main,
      number: () => enterNumber('13812346620').then(() => enterNumber(number)),
      // Linking a customer and removing the link has to bring back the name and number that were
      // typed in before.
      customer: () => chooseCustomer('林晓').then(removeCustomer),
      'customer without a number': () => chooseCustomer('左手边').then(removeCustomer),
    })
    expect(visitor).toMatchObject({
      name: '闻人澈',
      phone: number,
      visitCount: 2,
      minorUserIds: [expect.any(String)],
    })

    // Without a visit of today, about which the form would ask.
    const own = customerOf('白榆')
    // The same form goes on with a linked customer, so the second comparison starts from all the
    // choices made for the visitor.
    await chooseCustomer(own.name)
    const known = await compare({
      way,
      area,
      main,
      // The number typed for the visitor is now the detour, and the customer's own number is the
      // way back.
      number: () => enterNumber(number).then(() => enterNumber(own.phone)),
      customer: () => chooseCustomer('左手边').then(() => chooseCustomer(own.name)),
    })
    expect(known).toMatchObject({ name: own.name, phone: own.phone })
    // The visitor's tags must survive the switch to a known customer, who may add more, while
    // `visitCount` must no longer be sent.
    expect(known.tags).toEqual(expect.arrayContaining(visitor.tags))
    expect(known).not.toHaveProperty('visitCount')
    await page.unroute(refused)
  },
)

it('a visit’s helpers stay, also those who have left or been promoted since', async () => {
  const [visit] = world.visits.ofCustomer(customerOf('卫明朗').vorId)
  const record = `/customer/customer/detail/track-user-info?id=${visit.id}`
  await phone.visit(`/qvapp-customer/detail/reception-sale?trackId=${visit.id}`)
  const before = await readRecord(phone, record)
  // Waits for a checkbox, since confirming before the list is there wouldn't show whether the
  // helpers are kept.
  const open = async () => {
    await button('编辑').tap()
    await phone.top.getByRole('dialog', { name: '辅销' }).getByRole('checkbox').first().waitFor()
  }
  await open()
  await button('确定').tap()
  expect(await readRecord(phone, record)).toEqual(before)
  await open()
  // Ticks one person who isn't a helper yet, so the list must grow by exactly one: two helpers
  // would become three.
  await phone.top.getByRole('checkbox', { checked: false }).first().tap()
  const saved = phone.page.waitForResponse(/\/minor-sales/)
  await button('确定').tap()
  await saved
  const ids = ({ minors }: { minors: { userId: string }[] }) => minors.map(({ userId }) => userId)
  const after = ids(await readRecord(phone, record))
  expect(after).toHaveLength(ids(before).length + 1)
  // Compares with the back end's own list of helpers, so someone who was dropped can't be hidden
  // by the right count.
  expect(after).toEqual(expect.arrayContaining(visit.helperIds))
})
