/*
 * Checks that trying something in the deal form and going back leaves no trace in what is sent.
 * Each case fills in the form twice, once with the detour and once without, and compares the two
 * submitted records. Both runs load the same signing, whose agreed figures differ from those the
 * queries return. A value that was recalculated on the way instead of restored would therefore
 * show up as a difference.
 */
import { expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import NewTransaction from './newTransaction.page.vue'

const agreed = { discountId: 'a', discountName: '老客户 98 折' }
const offered = { discountId: 'b', discountName: '按时签约 99 折', subscriptionTotalPrice: 990 }
/**
 * Each ratio becomes one payment row, so 30 and 70 give an instalment plan of two rows.
 */
const plan = (id: number, name: string, ...ratios: number[]) => ({
  payHeaderId: id,
  payHeaderName: name,
  crmCusPlanDetailVo: ratios.map(ratio => ({ amountType: 1, ratio, payType: 1, payName: `${ratio}%` })),
})
const instalments = plan(1, '分期付款', 30, 70)
const house = {
  houseId: 'h',
  buildArea: 10,
  useArea: 10,
  detailInfoVo: [{ ...agreed, subscriptionTotalPrice: 980 }, offered],
  planInfoVo: [instalments, plan(2, '一次性付款', 100)],
}
/**
 * The agreed total is 900, while the same discount is offered at 980. The rows are 500 and 400,
 * though 30 and 70 percent of 900 would be 270 and 630. Neither can be worked out again from the
 * query answers.
 */
const subscription = {
  houseId: 'h',
  houseNo: 'h',
  ...agreed,
  roomTradePrice: 900,
  planInfoVo: {
    ...instalments,
    crmCusPlanDetailVo: instalments.crmCusPlanDetailVo.map((row, at) => ({ ...row, amount: [500, 400][at] })),
  },
}
/**
 * Card type 2 is a passport, so the short number isn't held to the resident id pattern.
 */
const buyer = {
  oppId: '1',
  name: '林晓',
  phone: '13812346620',
  cardNo: 'E1',
  cardType: 2,
  address: '江南路1号',
}

async function openForm() {
  const sent = answerWith({
    '/deal-cus-joint': [{ groupId: 0, jointCusList: [buyer] }],
    '/discount-pay': [house],
    '/sub': subscription,
    '/discount-on-discount': { discountInfoList: [agreed, offered], subscriptionTotalPrice: 880 },
  })
  const { root, tap, unmount } = mount(NewTransaction)
  // Emitted after mounting, as the page has to be there to hear it. The trade id makes this a
  // signing with stored terms.
  events.emit('preSubscriptionChooseCustomer', { type: 'signing', houses: [], customers: [], tradeId: '1' })
  await tap('下一步')
  async function fill(label: string, text: string) {
    // Several fields can share a label, for instance in the rows of a plan. The last one is taken,
    // which fits a row just added at the end.
    const field = [...root.querySelectorAll<HTMLInputElement>(`input[aria-label="${label}"]`)].at(-1)!
    await typeInto(field, text)
    field.dispatchEvent(new Event('blur'))
  }
  async function addDiscount({ discountName }: typeof agreed) {
    await tap('添加折扣')
    ;[...root.querySelectorAll('li')].find(one => one.textContent.includes(discountName))!.click()
    await tap('确定')
  }
  // Typed in each run, so a detour that lost the address would change the sent record.
  await fill('通讯地址', '滨江路2号')
  return { sent, tap, unmount, fill, addDiscount }
}
type Step = (form: Awaited<ReturnType<typeof openForm>>) => Promise<unknown>

/**
 * Each call opens a form of its own and unmounts it before returning, so the second run of a case
 * doesn't meet the page of the first.
 */
async function sentAfter(...steps: Step[]) {
  const form = await openForm()
  for (const step of steps) await step(form)
  await form.tap('提交')
  // Sending is asynchronous. Waiting for exactly one record also catches a double submission.
  await vi.waitFor(() => expect(form.sent('/app/add')).toHaveLength(1))
  form.unmount()
  return form.sent('/app/add')[0]
}

const taps =
  (...names: string[]): Step =>
  async ({ tap }) => {
    for (const name of names) await tap(name)
  }
/**
 * Leaves the offered plans for one of the user's own and names a new row in it.
 */
const typePlan: Step = async ({ tap, fill }) => {
  await tap('其他')
  await tap('添加款项')
  await fill('款项名称', '尾款')
}
/**
 * The agreed discount goes first, then a total is typed by hand.
 */
const typePrice: Step = async ({ tap, fill }) => {
  await tap(`移除${agreed.discountName}`)
  await fill('签约总价', '860')
}
const readdDiscount: Step = async ({ tap, addDiscount }) => {
  await tap(`移除${agreed.discountName}`)
  await addDiscount(agreed)
}
/**
 * Adds the second discount and takes it off again, which has to bring back the earlier price, be
 * it agreed or typed.
 */
const tryDiscount: Step = async ({ tap, addDiscount }) => {
  await addDiscount(offered)
  await tap(`移除${offered.discountName}`)
}

// The steps in the last column run in both forms, the detour in just one. In the fourth case both
// have a typed plan, and one also visits an offered plan and returns.
it.each<[string, Step, Step[]]>([
  ['another plan', taps('一次性付款', '分期付款'), []],
  ['the chosen plan', taps('分期付款'), []],
  ['a typed plan', async form => [await typePlan(form), await form.tap('分期付款')], []],
  ['another plan than the typed one', taps('一次性付款', '其他'), [typePlan]],
  ['a further discount', tryDiscount, []],
  ['no discount', readdDiscount, []],
  ['a discount after typing a price', tryDiscount, [typePrice]],
  ['the buyers', taps('上一步', '下一步'), []],
])('a detour to %s changes nothing of the deal that is sent', async (_, detour, before) => {
  expect(await sentAfter(...before, detour)).toEqual(await sentAfter(...before))
})
