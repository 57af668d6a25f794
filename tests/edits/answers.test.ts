/** Choices and trees on untidy data: what is opened and saved without a change stays as it was. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { world } from '../../backend/world'
import { openPhone, type Phone } from '../phone'
import { differences, readRecord } from './forms'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
  // The first tree of a session is explained.
  await phone.page.addLocatorHandler(phone.page.getByRole('button', { name: '知道了' }), guide => guide.tap())
})
afterAll(() => phone.close())

/**
 * Looks the customer up by name in one estate and takes the first of the reviews. A name that
 * doesn't exist, or a customer without a review, fails here.
 */
function idsOf(name: string) {
  const customer = world.customers.ofEstate('1101').find(one => one.name === name)!
  const [{ eventRecordId }] = world.reviews.ofCustomer(customer)
  return { vorId: customer.vorId, eventRecordId }
}
const button = (name: string | RegExp) => phone.top.getByRole('button', { name }).last()

/** What the profile and the review table hold, by the names of their fields. */
async function read({ vorId, eventRecordId }: ReturnType<typeof idsOf>): Promise<Record<string, string>> {
  // Both records are read from the backend and not from the screen, so a comparison shows what was
  // really stored.
  const table = `/panke/app/panke/v2/complete-table?eventRecordId=${eventRecordId}`
  const [{ tagClassList }, { classList }] = [
    await readRecord(phone, `/customer/customer/detail/${vorId}?vorId=${vorId}`),
    await readRecord(phone, table),
  ]
  // The prefix keeps a field of the profile apart from a field of the same name in the review
  // table. Each value joins id and text, so a change of either one shows up as a difference.
  return Object.fromEntries([
    ...tagClassList.flatMap(({ tags }: any) =>
      tags.map(({ tagName, tagValue, valueId }: any) => [`画像 ${tagName}`, `${valueId} ${tagValue}`]),
    ),
    ...classList.flatMap(({ fieldList }: any) =>
      fieldList.map(({ title, value, valueId }: any) => [title, `${valueId} ${value}`]),
    ),
  ])
}

/**
 * Waits for the answer to the saving request and checks its code, so a read() afterwards sees the
 * stored state. GET requests are left out because the page may load from an address that contains
 * the same text.
 */
async function save(name: string, request: string) {
  const saved = phone.page.waitForResponse(
    response => response.url().includes(request) && response.request().method() !== 'GET',
  )
  await button(name).tap()
  expect(await (await saved).json()).toMatchObject({ code: '0' })
}

it.each(['章之恒', '蒋书宁', '闻人晏', '喻清'])('the forms of %s', async name => {
  const ids = idsOf(name)
  await phone.visit(`/qvapp-customer/customer/edit?vorId=${ids.vorId}`)
  // Read before anything is saved. As the first save must change nothing, the same record also
  // serves for the comparison after the second form.
  const before = await read(ids)
  await save('保存', '/customer/phone/update/v2')
  expect(differences(before, await read(ids))).toEqual([])

  await phone.visit(`/qvapp-beta/collect-cus-info/index?eventRecordId=${ids.eventRecordId}`)
  const filled: string[] = []
  for (const title of ['置业目的', '意向户型', '购房预算', '家庭结构']) {
    const options = phone.top.locator('article', { hasText: title }).getByRole('radio')
    // count() below doesn't wait, so the options have to be there first. Otherwise an answered
    // question would look like an open one.
    await options.first().waitFor()
    // A question that has an answer is left alone, because the test is about keeping it.
    if (await options.and(phone.top.locator('[aria-checked=true]')).count()) continue
    await options.first().tap()
    // An answer given here appears in the review and in the profile. If only the budget was open,
    // the expected differences are "购房预算" and "画像 购房预算".
    filled.push(title, `画像 ${title}`)
  }
  await save('提交', '/panke/table?')
  // The order of the differences doesn't matter, so both lists are sorted. An extra entry would
  // mean that the form had changed a field that nobody touched.
  expect(differences(before, await read(ids)).toSorted()).toEqual(filled.toSorted())
})

// The third value is the button that closes the field, as its label differs between these two.
it.each([
  ['章之恒', '认知途径', '确认'],
  ['闻人晏', '看重配套', '保存'],
])('a field in the profile of %s: %s', async (name, field, confirm) => {
  const ids = idsOf(name)
  await phone.visit(`/qvapp-customer/detail/index?id=${ids.vorId}`)
  const before = await read(ids)
  // A reminder's sheet may lie over the tabs, and a long profile is folded.
  await phone.top.getByRole('tab', { name: '画像', exact: true }).first().dispatchEvent('click')
  // The name of the button starts with the field and goes on with its value, so only the beginning
  // is matched.
  await button(new RegExp(`^${field}`)).dispatchEvent('click')
  await button('编辑').tap()
  await save(confirm, '/customer/portrait/submit')
  expect(differences(before, await read(ids))).toEqual([])
})

it('a tree field in a review', async () => {
  const ids = idsOf('章之恒')
  await phone.visit(`/qvapp-beta/panke/pankeDetail/detail?eventRecordId=${ids.eventRecordId}`)
  const before = await read(ids)
  await button(/^看过的区域/).tap()
  // The field is opened for editing and confirmed as it is, so the tree has to hand back the very
  // choice it was given.
  await button('编辑').tap()
  await save('确认', '/table/field')
  expect(differences(before, await read(ids))).toEqual([])
})

it('a group of customers: one more way of coming, beside a leaf that shares its name', async () => {
  const condition = { filedCode: 'know_way', fieldCode: 'know_way', filed: '认知途径', fieldFormat: 9 }
  // The leaf "其他" alone doesn't tell its branch. Only the full path says that the stored one lies
  // under 线下.
  const stored = { values: ['其他'], fullValues: ['线下/其他'] }
  const rule = { conditions: [{ ...condition, ...stored }] }
  const id = await readRecord(phone, ['/customer/customer-group/save', { groupName: '线下其他', rule }])
  // The rule comes back as JSON text inside the record, so it is parsed a second time.
  const detail = async () =>
    JSON.parse((await readRecord(phone, `/customer/customer-group/detail?id=${id}`)).rule).conditions
  await phone.visit(`/qvapp-customer/edit/index?id=${id}`)
  await button(/^认知途径/).tap()
  await button('打开线上').tap()
  await phone.top.getByRole('checkbox', { name: '抖音' }).tap()
  await button('确认').tap()
  await save('保存', '/customer-group/save')
  // The new leaf is added, and the old one has to keep its branch. A tree that matched leaves by
  // name alone could turn it into "线上/其他", which values would not show but fullValues does.
  expect(await detail()).toMatchObject([{ values: ['抖音', '其他'], fullValues: ['线上/抖音', '线下/其他'] }])
})
