/** People change their mind. What is chosen otherwise and back again must leave nothing behind in what is sent. */
import { afterEach, expect, it } from 'vitest'
import { openPhone, type Phone } from '../phone'

interface ChoiceForm {
  name: string
  route: string
  /** A text field that is filled before. */
  text: string
  /** Chips that keep what was loaded, as other ones would need more input. */
  kept?: string
  /** Choices in a popup: the field, the option that is sent, and another one. A tree's branches stand before the leaf. */
  popups: [field: string, option: string, other: string][]
  /** The button that saves. */
  save: string
  /** A part of the address of the request that saves. */
  request: string
}

let phone: Phone
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

async function choose(field: string, option: string) {
  const sheet = phone.page.getByRole('dialog').last()
  await phone.top.getByRole('button', { name: new RegExp(`^${field}：`) }).tap()
  const names = option.split('/')
  for (const branch of names.slice(0, -1)) await sheet.getByRole('button', { name: `打开${branch}` }).tap()
  await sheet.getByText(names.at(-1)!, { exact: true }).last().tap()
  await sheet.getByRole('button', { name: /^(确定|确认)$/ }).tap()
  await sheet.waitFor({ state: 'hidden' })
}

/** Runs in the page. Chooses one other chip in every row, or all others and then the first choice again. */
async function tapChips(form: Element, { kept, returns }: { kept?: string; returns: boolean }) {
  const fields = () => [...form.querySelectorAll<HTMLInputElement>(':is(input, textarea):enabled')]
  const known = fields()
  for (const row of form.querySelectorAll(':is([role=radiogroup], [role=group]):has(> [aria-checked])')) {
    const chips = [...row.querySelectorAll<HTMLElement>(':scope > [aria-checked]')]
    const [chosen, others] = ['true', 'false'].map(is => chips.filter(chip => chip.ariaChecked === is))
    const isSingle = row.role === 'radiogroup'
    if (row.ariaLabel === kept) continue
    const other = others.findLast(chip => chip.textContent.trim() !== '其他')!
    const change = isSingle ? [other] : [...chosen, other]
    for (const chip of returns ? [...others, ...(isSingle ? chosen : others)] : change) {
      chip.click()
      await new Promise(requestAnimationFrame)
      // Another choice may ask for more.
      for (const field of fields().filter(one => !known.includes(one))) {
        field.value = '88'
        field.dispatchEvent(new Event('input', { bubbles: true }))
        field.dispatchEvent(new Event('focusout', { bubbles: true }))
      }
    }
  }
}

it.each<ChoiceForm>([
  {
    name: 'customer',
    route: '/qvapp-customer/customer/edit?vorId=10100001',
    text: '工作单位',
    kept: '录入方式',
    popups: [['居住区域', '主城区/西湖区', '主城区/滨江区']],
    save: '保存',
    request: '/customer/phone/update/v2',
  },
  {
    name: 'follow-up of a visit',
    route: '/qvapp-vrz/qvappPage/pages/visitorFollowUp/index?pageType=edit&oppId=40100001&cusId=50100001',
    text: '跟进内容',
    popups: [['意向等级', 'C级', 'B级']],
    save: '保存',
    request: '/save-follow',
  },
  {
    name: 'follow-up',
    route: '/qvapp-vrz/qvappPage/pages/followEdit/followEdit?oppId=40100001&cusId=50100001',
    text: '跟进内容',
    popups: [
      ['跟进方式', '来电', '去电'],
      ['意向级别', '高意向', '无意向'],
    ],
    save: '保存',
    request: '/add-follower',
  },
  {
    name: 'review',
    route: '/qvapp-beta/collect-cus-info/index?eventRecordId=301000011',
    text: '请填写',
    popups: [],
    save: '提交',
    request: '/app/panke/table?',
  },
])('$name', async ({ route, text, kept, popups, save, request }) => {
  phone = await openPhone({ as: 'consultant' })
  const { page, top, visit } = phone
  // The form stays open for the next try.
  await page.route(
    url => url.href.includes(request),
    one => (one.request().method() === 'GET' ? one.continue() : one.fulfill({ json: { code: '500' } })),
  )
  async function send() {
    const sent = page.waitForRequest(one => one.url().includes(request) && one.method() !== 'GET')
    await top.getByRole('button', { name: save, exact: true }).tap()
    return (await sent).postDataJSON()
  }

  await visit(route)
  await top.getByLabel(text, { exact: true }).first().fill('三房,靠近地铁')
  await top.evaluate(tapChips, { kept, returns: false })
  for (const [field, option] of popups) await choose(field, option)
  const body = await send()

  await top.evaluate(tapChips, { returns: true })
  for (const [field, option, other] of popups) {
    await choose(field, other)
    await choose(field, option)
  }
  expect(await send()).toEqual(body)
})
