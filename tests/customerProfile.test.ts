/** A customer's profile as a consultant edits it. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

/**
 * `exact` matters only for plain strings; Playwright ignores it for a pattern, which brings its
 * own anchors where they are needed.
 */
const button = (name: string | RegExp, exact = true) => phone.top.getByRole('button', { name, exact }).last()
async function open(id: string) {
  await phone.visit(`/qvapp-customer/detail/index?id=${id}`)
  // A reminder's sheet may lie over the tabs.
  await phone.top.getByRole('tab', { name: '画像', exact: true }).first().dispatchEvent('click')
}

it('keeps what was typed through a tap beside the popup, and clears what was emptied', async () => {
  await open('10100011')
  await button(/客户描述/).click()
  await button('填写').click()
  const text = phone.top.getByPlaceholder('请填写')
  await text.fill('周末带父母来看')
  // This question must come up when the popup is tapped beside with unsaved text. The click is
  // repeated until it shows, and `isVisible()` reports at once without waiting.
  const goOn = phone.page.getByRole('button', { name: '继续编辑' })
  // The veil of a loading sign takes taps until it has faded.
  await expect
    .poll(() => phone.page.mouse.click(180, 40).then(() => goOn.isVisible()), { interval: 500 })
    .toBe(true)
  await goOn.click()
  // Choosing to go on must lead back to the same text, not to an emptied field.
  expect(await text.inputValue()).toBe('周末带父母来看')
  await button('保存').click()
  await text.waitFor({ state: 'detached' })

  await open('10100011')
  // Label and text form the name of one button, so finding it after reopening shows that the text
  // was stored.
  await button(/客户描述\s*周末带父母来看/).click()
  await button('编辑').click()
  await text.fill('')
  await button('保存').click()
  await text.waitFor({ state: 'detached' })
  await open('10100011')
  // Anchored at both ends, the pattern fits only a button without any text after the label.
  // Waiting for it also makes the count below meaningful.
  await button(/^客户描述$/).waitFor()
  expect(await phone.top.getByText('周末带父母来看').count()).toBe(0)
})

it('edits a customer without asking for the gender again', async () => {
  await phone.visit('/qvapp-customer/customer/edit?vorId=10100011')
  await phone.top.getByText('完善客户画像信息').waitFor()
  const name = phone.top.getByPlaceholder('请输入').first()
  // The new name is built from the present one, so the test does not depend on what the customer
  // is called.
  const before = await name.inputValue()
  await name.fill(`${before}一家`)
  // Set up before the tap, so a quick answer is not missed. If the form stopped to ask for the
  // gender, this request would not be sent and the wait would time out.
  const saved = phone.page.waitForResponse('**/customer/phone/update/v2*')
  await phone.top.getByRole('button', { name: '保存' }).click()
  await saved
  await open('10100011')
  await phone.top.getByText(`${before}一家`).first().waitFor()
})

it('confirms nobody when the search hides the main salesperson who is ticked', async () => {
  await phone.visit('/qvapp-customer/detail/reception-sale?visitId=601000011')
  await button(/^更换/).click()
  await phone.top.getByRole('radio', { name: /唐澈/ }).click()
  await phone.top.getByPlaceholder('主销名称').fill('秦悦')
  await phone.page.keyboard.press('Enter')
  // The ticked person must really have left the results before confirming, or the tick would still
  // be in sight.
  await phone.top.getByRole('radio', { name: /唐澈/ }).waitFor({ state: 'detached' })
  await button('确定').click()
  await phone.top.getByPlaceholder('主销名称').waitFor({ state: 'detached' })
  // The popup has closed without a question, so a choice that is no longer shown was not taken for
  // a choice.
  expect(await phone.top.getByText('是否确认更改本次接待主销').count()).toBe(0)
})

it('stops asking for a review form when its reminder is ignored', async () => {
  await open('10100008')
  // The reminder has to be seen first; otherwise its absence at the end would prove nothing.
  await button(/你有未完善的盘客表/).waitFor()
  await button('忽略提醒').click()
  await button(/你有未完善的盘客表/).waitFor({ state: 'detached' })
})

it('waits for the right to delete a point instead of refusing it', async () => {
  const authority = /customer-collaborate\/user-authority/
  let answer = () => {}
  // Holds the answer about the user's right until `answer()` is called, so the button is certain
  // to be tapped while the right is still unknown.
  const tapped = new Promise<void>(resolve => (answer = resolve))
  await phone.page.route(authority, async route => {
    await tapped
    await route.continue()
  })
  await phone.visit('/qvapp-customer/detail/customerPainPoint?customerId=20100001&vorId=10100001')
  await button('删除').click()
  answer()
  // The tap made too early is not lost: the box for the reason opens once the right is known.
  await phone.top.getByPlaceholder('请描述删除的原因').waitFor()
  await phone.page.unroute(authority)
})

it('shows the intent level as it was changed on its own page', async () => {
  await open('10100011')
  await button(/^意向等级/).click()
  await button('编辑').click()
  await button('修改等级').click()
  await phone.top.getByRole('radio', { name: 'D级' }).click()
  const reason = phone.top.getByPlaceholder('请输入修改原因')
  await reason.fill('近期不再考虑购房')
  await button('提交').click()
  await reason.waitFor({ state: 'detached' })
  // The profile below was loaded before the change, so it has to take up the new level on return.
  await phone.page.goBack()
  await phone.top.getByRole('dialog').getByText('D', { exact: true }).first().waitFor()
})

it("keeps the customer's new picture", async () => {
  await open('10100011')
  await button('查看头像').click()
  await button('从相册上传').click()
  await phone.page.getByText('示例图片：楼盘外观').click()
  await phone.page.getByText('完成', { exact: true }).click()
  await phone.top.getByRole('dialog', { name: '头像' }).waitFor({ state: 'detached' })
  // Opened again so that the picture comes from the stored record and not from what the dialog
  // just left on the page.
  await open('10100011')
  await phone.top.locator('.cus-basic-card img[src*="/file/"]').first().waitFor()
})
