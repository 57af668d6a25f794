/** What a visit changes of its customer and its salespeople: nothing that nobody touched. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { world } from '../../backend/world'
import { openPhone, type Phone } from '../phone'
import { differences, readRecord } from './forms'

let phone: Phone
beforeAll(async () => void (phone = await openPhone({ as: 'consultant' })))
afterAll(() => phone.close())

const customerOf = (name: string) => world.customers.ofEstate('1101').find(one => one.name === name)!
const button = (name: string | RegExp) => phone.top.getByRole('button', { name }).last()

it('a visit order is for the picked customer, who shares a number with another one', async () => {
  const records = ['周先生', '林晓']
    .map(customerOf)
    .map(({ vorId }) => `/customer/customer/detail/${vorId}?vorId=${vorId}`)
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
  await phone.top.getByRole('dialog', { name: '沟通类型' }).waitFor({ state: 'hidden' })
  const created = phone.page.waitForResponse(/\/app\/visit(\?|$)/)
  await button('创建').tap()
  expect(await (await created).json()).toMatchObject({ code: '0' })
  const after = await read()
  const [own, others] = before.map((record, at) => differences(record, after[at]))
  expect([own.filter(key => !['hasVisit', 'visitTime'].includes(key)), others]).toEqual([['visitStatus'], []])
})

it('a visit’s helpers stay, also those who have left or been promoted since', async () => {
  const [visit] = world.visits.ofCustomer(customerOf('卫明朗').vorId)
  const record = `/customer/customer/detail/track-user-info?id=${visit.id}`
  await phone.visit(`/qvapp-customer/detail/reception-sale?trackId=${visit.id}`)
  const before = await readRecord(phone, record)
  const open = async () => {
    await button('编辑').tap()
    await phone.top.getByRole('dialog', { name: '辅销' }).getByRole('checkbox').first().waitFor()
  }
  await open()
  await button('确定').tap()
  expect(await readRecord(phone, record)).toEqual(before)
  await open()
  await phone.top.getByRole('checkbox', { checked: false }).first().tap()
  const saved = phone.page.waitForResponse(/\/minor-sales/)
  await button('确定').tap()
  await saved
  const ids = ({ minors }: { minors: { userId: string }[] }) => minors.map(({ userId }) => userId)
  const after = ids(await readRecord(phone, record))
  expect(after).toHaveLength(ids(before).length + 1)
  expect(after).toEqual(expect.arrayContaining(visit.helperIds))
})
