/*
 * Checks how the price, discounts and payment plan of a house depend on one another, up to what is
 * submitted. The pricing cases build a reactive entry, change it through one shared pricing object
 * as a user would, and read back the row sums or the outcome of submittedPlan. Stacked discount
 * prices come from a stubbed request whose answers are queued beforehand, in the order of the
 * calls. The signing cases go through the start of a transaction instead: newInit is awaited and
 * nextStep called before the entries are read. A final table checks the fields of a customer.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { showToast } from '@/platform/dialogs'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { PlanRow, PricedHouse, Subscription } from '@/qvapp-vrz/util/api/dealRecords'
import { submittedPlan } from './dealPricing'
import { appliedEntry, resubmittedHouse } from './transaction/appliedHouse'
import { checkPeople, checkPricedHouses, personRules } from './transaction/dealChecks'
import { customerFields, type DealHouseEntry } from './transaction/dealFields'
import { initHouseInfo, useNewTransaction } from './transaction/useNewTransaction'
import { useDealPricing } from './useDealPricing'

// With `spy` the real dialog functions still run, and their calls are recorded for the assertions.
vi.mock('@/platform/dialogs', { spy: true })
// Some cases expect that no toast was shown at all, so calls recorded by earlier tests must be
// gone.
beforeEach(() => void vi.clearAllMocks())

/**
 * One instance can serve every test because what was typed, chosen and computed for a house is
 * kept in its entry.
 */
const pricing = useDealPricing()
/**
 * An amountType other than 1 makes the row a fixed sum. The two helpers also differ in payType,
 * which takeOverPlan compares along with the ratio.
 */
const fixed = (amount: number): PlanRow => ({ amountType: 2, amount, payType: 1 })
const share = (ratio: number): PlanRow => ({ amountType: 1, ratio, payType: 2 })
/**
 * The ids start at 1 because payHeaderId 0 marks the plan that is typed by hand.
 */
const plans = (...rows: PlanRow[][]) =>
  rows.map((crmCusPlanDetailVo, at) => ({
    payHeaderId: at + 1,
    payHeaderName: `方案${at + 1}`,
    crmCusPlanDetailVo,
  }))
/**
 * Both areas are above 0 by default, since setUnitPrices derives nothing when either is missing. A
 * test overrides one to reach that case.
 */
const entryOf = (house: Partial<PricedHouse>, subscription?: Subscription) =>
  reactive(
    initHouseInfo({ houseId: 'h', buildArea: 89.5, useArea: 70, ...house }, 'subscription', [], subscription),
  )
/**
 * Computed shares are strings, while fixed and agreed sums keep the type they came with, so they
 * are compared as text.
 */
const sumsOf = (entry: DealHouseEntry) =>
  entry.planInfoVo.crmCusPlanDetailVo.map(row => String(row.payReally.fieldValue))

/**
 * Writing the field alone recomputes nothing; the change handler has to follow, as it does after
 * typing.
 */
function typeTotal(entry: DealHouseEntry, total: string) {
  entry.roomTradePrice.fieldValue = total
  pricing.fieldValueChange(entry)
}

describe('payment plan', () => {
  // Shares are percentages of the whole total, and fixed sums are taken off the first of them: 30%
  // of 1000000 is 300000, less 50000 leaves 250000. Each share is the rounded running total less
  // what was due before, so four quarters of 1234567.89 differ by a cent yet add up. If the fixed
  // sums exceed a share, it becomes 0 and the next one absorbs the rest: of 118000, 30% is 35400,
  // below 50000, so the last row gets 118000 - 50000 = 68000.
  it.each([
    ['1000000', [fixed(50_000), share(30), share(70)], ['50000', '250000', '700000'], true],
    ['100000', [share(33.33)], ['33330'], false],
    ['100001', [share(33.33)], ['33330.33'], false],
    ['1000000', [fixed(50_000), fixed(30_000)], ['50000', '30000'], false],
    ['80000.01', [fixed(50_000), fixed(30_000)], ['50000', '30000'], true],
    ['80000.02', [fixed(50_000), fixed(30_000)], ['50000', '30000'], false],
    ['3000000.01', [fixed(3_000_000.02)], ['3000000.02'], true],
    [
      '1234567.89',
      [share(25), share(25), share(25), share(25)],
      ['308641.97', '308641.98', '308641.97', '308641.97'],
      true,
    ],
    [
      '1234567.88',
      [fixed(50_000), ...Array(5).fill(share(20))],
      ['50000', '196913.58', '246913.57', '246913.58', '246913.57', '246913.58'],
      true,
    ],
    ['118000', [fixed(50_000), share(30), share(70)], ['50000', '0', '68000'], true],
    ['35400', [fixed(50_000), share(100)], ['50000', '0'], false],
  ])('splits %s (%#)', (total, rows, sums, isAccepted) => {
    const entry = entryOf({ planInfoVo: plans(rows) })
    typeTotal(entry, total)
    expect(sumsOf(entry)).toEqual(sums)
    // A difference of exactly one cent passes: rows of 80000 fit a total of 80000.01 but not
    // 80000.02. Shares that do not reach 100% fail here as well, since nothing fills them up.
    expect(!!submittedPlan(entry)).toBe(isAccepted)
  })

  // A null may stand among the discounts, the plans or the rows of a plan. The one remaining share
  // of 100% then takes the whole 900.
  it('skips gaps in the lists of a response', () => {
    const [plan] = plans([null!, share(100)])
    const entry = entryOf({ detailInfoVo: [null!], planInfoVo: [null!, plan] })
    typeTotal(entry, '900')
    expect([entry.discountInfos, sumsOf(entry)]).toEqual([[], ['900']])
  })

  // 1000000 / 89.5 is 11173.18 after rounding. Both areas are needed for either price, so an
  // inside area of 0 leaves the building price empty too.
  it('derives unit prices, unless an area is 0', () => {
    const [entry, noArea] = [entryOf({}), entryOf({ useArea: 0 })]
    for (const one of [entry, noArea]) typeTotal(one, '1000000')
    expect([entry.buildTradePrice.fieldValue, noArea.buildTradePrice.fieldValue]).toEqual(['11173.18', ''])
  })

  // A share cannot be computed without a total, so computePlan returns false and clears the chosen
  // method. A plan of fixed sums alone would not need one.
  it('refuses a plan of shares without a total', () => {
    const entry = entryOf({ planInfoVo: plans([share(100)]) })
    pricing.confirmPaymentMethod(entry, 0)
    expect(showToast).toHaveBeenCalledWith('请先填写认购/签约总价')
    expect(entry.paymentMethod.fieldValue).toBe('')
  })

  // The new total already splits the current option into rows, but that does not count as a
  // choice: the check keeps asking until an option is confirmed.
  it('leaves the choice of the payment method to the user when the total changes', () => {
    const entry = entryOf({ roomFullName: '101', planInfoVo: plans([share(100)]) })
    typeTotal(entry, '900')
    expect(checkPricedHouses([entry], 'subscription')).toBe('请选择101的付款方式')
    pricing.confirmPaymentMethod(entry, 0)
    expect(checkPricedHouses([entry], 'subscription')).toBeUndefined()
  })

  // Plans are remembered by option and total. Typing the same 100 again finds the stored rows, and
  // 40 stays because it differs from the computed 50. The second house has its own option and
  // store, so it still splits 200 by its first plan.
  it('keeps the option of each house, and typed sums while the total stays', () => {
    const [a, b] = [1, 2].map(() => entryOf({ planInfoVo: plans([share(100)], [share(50), share(50)]) }))
    typeTotal(a, '100')
    pricing.confirmPaymentMethod(a, 1)
    a.planInfoVo.crmCusPlanDetailVo[0].payReally.fieldValue = '40'
    typeTotal(a, '100')
    typeTotal(b, '200')
    expect([sumsOf(a), sumsOf(b)]).toEqual([['40', '50'], ['200']])
  })

  it('keeps a typed sum while another plan is looked at, and undoes it with a tap on the chosen one', () => {
    const entry = entryOf({ planInfoVo: plans([share(30), share(70)], [share(100)]) })
    typeTotal(entry, '1000')
    pricing.confirmPaymentMethod(entry, 0)
    entry.planInfoVo.crmCusPlanDetailVo[0].payReally.fieldValue = '3000'
    // Position 1 shows the other plan, the first 0 brings back the typed 3000, and the second 0
    // hits the option that is already chosen, which restores the computed 300.
    const sums = [1, 0, 0].map(position => {
      pricing.confirmPaymentMethod(entry, position)
      return sumsOf(entry)
    })
    expect(sums).toEqual([['1000'], ['3000', '700'], ['300', '700']])
  })

  // The house offers no plan, so position 0 is the typed one, filled with the rows of the
  // subscription. Its stored rows are found under any total, and a sum follows the price only
  // while it still equals the one given to it. The added row has no given sum and keeps its 5.
  it('lets the sums under "其他" follow the price, except for typed ones and added rows', () => {
    const [planInfoVo] = plans([share(30), share(70)])
    const entry = entryOf({}, { houseId: 'h', houseNo: 'h', roomTradePrice: 1000, planInfoVo })
    pricing.confirmPaymentMethod(entry, 0)
    pricing.addPaymentMethod(entry)
    const [first, second, added] = entry.planInfoVo.crmCusPlanDetailVo
    added.payReally.fieldValue = '5'
    typeTotal(entry, '900')
    expect(sumsOf(entry)).toEqual(['270', '630', '5'])
    first.payReally.fieldValue = '200'
    typeTotal(entry, '800')
    expect(sumsOf(entry)).toEqual(['200', '560', '5'])
    // Confirming the chosen option again undoes the typed 200: 30% of 800 is 240.
    pricing.confirmPaymentMethod(entry, 0)
    expect(sumsOf(entry)).toEqual(['240', '560', '5'])
    // Typed for a discount that comes next.
    second.payReally.fieldValue = '455'
    // 240 + 455 + 5 already makes up 700, so computePlan leaves every row alone. Recomputed, the
    // first would have dropped to 210.
    typeTotal(entry, '700')
    expect(sumsOf(entry)).toEqual(['240', '455', '5'])
  })

  // Without an inside area no unit price is derived, but setUnitPrices still reports that there is
  // a total. The second total shows that the split does not depend on the areas.
  it('splits a corrected price also for a parking space, which has no inside area', () => {
    const entry = entryOf({ useArea: null, planInfoVo: plans([share(100)]) })
    for (const total of ['120000', '110000']) typeTotal(entry, total)
    expect(sumsOf(entry)).toEqual(['110000'])
  })

  // A typed plan without shares is never recomputed. Its 1000 misses the new total of 900 and is
  // held back at submission, then fits again once the discount sets the price to 1000.
  it('keeps a typed plan when the price changes, and has it checked', async () => {
    const entry = entryOf({ planInfoVo: plans([share(100)]) })
    typeTotal(entry, '1000')
    pricing.confirmPaymentMethod(entry, 1)
    pricing.addPaymentMethod(entry)
    entry.planInfoVo.crmCusPlanDetailVo[0].payReally.fieldValue = '1000'
    const states = []
    for (const change of [() => typeTotal(entry, '900'), () => pricing.confirmDiscountPicker(entry, 0)]) {
      // The discount is put on offer only now because the first one offered at the start would be
      // chosen right away.
      entry.detailInfoVo.fieldValues = [{ fieldId: 'a', fieldValue: '99折', subscriptionTotalPrice: 1000 }]
      await change()
      states.push([sumsOf(entry), !!submittedPlan(entry)])
    }
    expect(states).toEqual([
      [['1000'], false],
      [['1000'], true],
    ])
  })

  // A row holds the label of its payType, which is mapped back to the id '2' for sending. The
  // amount is taken from payReally, and a day of 0 goes out as an empty string.
  it('sends rows as plain values', () => {
    const entry = entryOf({ planInfoVo: plans([{ ...share(100), payName: '房款', day: 0 }]) })
    typeTotal(entry, '900')
    expect(submittedPlan(entry)).toMatchObject({
      payHeaderId: 1,
      fieldValue: '方案1',
      crmCusPlanDetailVo: [{ payName: '房款', payType: '2', amount: '900', ratio: 100, day: '' }],
    })
  })
})

describe('discounts', () => {
  // Each discount alone gives 990 and the stubbed server answers 970, so the price tells which of
  // the two was used.
  const detailInfoVo = ['a', 'b'].map(id => ({
    discountId: id,
    discountName: id,
    subscriptionTotalPrice: 990,
  }))
  const query = vi.spyOn(customerCenterApi, 'getQueryDiscountOnDiscount')
  const answer = (discountInfoList: typeof detailInfoVo) =>
    query.mockResolvedValueOnce({
      code: '0',
      msg: '',
      data: { discountInfoList, subscriptionTotalPrice: 970 },
    })
  const stateOf = (entry: DealHouseEntry) => [
    entry.discountInfos.map(one => one.discountId).join(),
    entry.roomTradePrice.fieldValue,
  ]

  // The first discount is chosen from the start, hence the toast when it is picked again. An
  // answer without discounts counts as a failed change: the entry keeps the discounts and the
  // price it had, both when adding and when removing.
  it('stacks them on the server and takes a failed change back', async () => {
    const entry = entryOf({ detailInfoVo })
    await pricing.confirmDiscountPicker(entry, 0)
    expect(showToast).toHaveBeenLastCalledWith('该折扣方案已添加')
    answer([])
    await pricing.confirmDiscountPicker(entry, 1)
    expect(stateOf(entry)).toEqual(['a', 990])
    answer(detailInfoVo)
    await pricing.confirmDiscountPicker(entry, 1)
    expect(query).toHaveBeenLastCalledWith(expect.objectContaining({ discountIds: ['a', 'b'] }))
    answer([])
    await pricing.removeDiscount(entry, 0)
    expect(stateOf(entry)).toEqual(['a,b', 970])
  })

  it('lets no application leave while a price is outstanding', async () => {
    const entry = entryOf({ detailInfoVo })
    answer(detailInfoVo)
    const stacking = pricing.confirmDiscountPicker(entry, 1)
    // An unrelated toast in between must not lift the block, which lasts until the stacking has
    // settled.
    showToast('别的提示')
    expect(pricing.problem()).toBe('价格计算中，请稍候')
    await stacking
    expect(pricing.problem()).toBe(undefined)
  })

  // The three changes start without waiting for one another, and the outcome has to be that of the
  // last: no discount, an empty total and a price that can be typed again.
  it('frees the prices with the last discount, whatever arrives later', async () => {
    const entry = entryOf({ detailInfoVo })
    answer(detailInfoVo)
    answer([detailInfoVo[1]])
    await Promise.all([
      pricing.confirmDiscountPicker(entry, 1),
      pricing.removeDiscount(entry, 0),
      pricing.removeDiscount(entry, 0),
    ])
    expect([...stateOf(entry), entry.roomTradePrice.enableEdit]).toEqual(['', '', true])
  })

  // The spread record carries a list price of 990, but the agreed roomTradePrice of 950 wins. Its
  // single discount stands in the record itself, without a discountInfos list.
  it("starts a signing with the subscription's price, discount and stakeholders", () => {
    const entry = entryOf(
      { detailInfoVo },
      {
        houseId: 'h',
        houseNo: 'h',
        ...detailInfoVo[1],
        roomTradePrice: 950,
        originators: [{ originatorName: '林晓' }],
      },
    )
    expect([...stateOf(entry), entry.stakeholders[0].name.fieldValue]).toEqual(['b', 950, '林晓'])
  })

  // The agreed 950 holds in each case. With no discount named, the first one on offer must not
  // slip in, and a discountInfos list takes precedence over the single discount beside it.
  it.each([
    ['none', {}, ''],
    ['one', { discountId: 'b', discountName: 'b' }, 'b'],
    ['two', { discountId: 'a', discountName: 'a', discountInfos: detailInfoVo }, 'a,b'],
  ])('takes over the price of a subscription with discounts: %s', (_, named, ids) => {
    const entry = entryOf({ detailInfoVo }, { houseId: 'h', houseNo: 'h', roomTradePrice: 950, ...named })
    expect(stateOf(entry)).toEqual([ids, 950])
  })

  // The applied record names its discount directly, while the resubmission carries it as a list.
  it('keeps discounts and plan in a resubmission', () => {
    const applied = { discountId: 'a', discountName: '99折', planInfoVo: plans([fixed(5)])[0] }
    expect(resubmittedHouse(appliedEntry(applied, 'signing'), applied)).toMatchObject({
      discountInfos: [{ discountId: 'a' }],
      planInfoVo: applied.planInfoVo,
    })
  })
})

// The offered plans have the ids 1 and 2, and 0 is the typed plan. An id of 7 matches none of
// them, so nothing is chosen and the user is told why.
it.each([
  ['offered', 2, '方案2', undefined],
  ['typed', 0, '其他', undefined],
  ['no longer offered', 7, '', '认购时的付款方式已停用，请重新选择'],
])('starts a signing with the payment plan of its subscription: %s', async (_, payHeaderId, chosen, told) => {
  const planInfoVo = { payHeaderId, payHeaderName: '认购方案', crmCusPlanDetailVo: [share(100)] }
  const subscription = { houseId: 'h', houseNo: 'h', roomTradePrice: 950, planInfoVo }
  answerWith({
    '/sub': subscription,
    '/discount-pay': [{ houseId: 'h', planInfoVo: plans([share(100)], [share(100)]) }],
  })
  const { newInit, nextStep, entries } = useNewTransaction()
  await newInit({ type: 'signing', houses: [], customers: [], tradeId: '1' })
  nextStep()
  expect(entries.value[0].paymentMethod.fieldValue).toBe(chosen)
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(told)
})

// The agreed 60000 + 739880 make up the price of 799880, while a fresh split would give 50000 and
// 749880. The agreed sums are kept because ratio and payType match row by row; names and deadlines
// come from the current offer.
it('keeps the instalments that a subscription agreed on until the price changes', async () => {
  const [offered] = plans([fixed(50_000), share(100)])
  const agreed = [60_000, 739_880].map((amount, at) => ({ ...offered.crmCusPlanDetailVo[at], amount }))
  Object.assign(agreed[0], { payName: '认购定金', payCloseTime: '2026-01-01' })
  Object.assign(offered.crmCusPlanDetailVo[0], { payName: '签约定金', payCloseTime: '2026-02-01' })
  answerWith({
    '/sub': {
      houseId: 'h',
      houseNo: 'h',
      roomTradePrice: 799_880,
      planInfoVo: { ...offered, crmCusPlanDetailVo: agreed },
    },
    '/discount-pay': [{ houseId: 'h', buildArea: 89.5, useArea: 70, planInfoVo: [offered] }],
  })
  const { newInit, nextStep, entries } = useNewTransaction()
  await newInit({ type: 'signing', houses: [], customers: [], tradeId: '1' })
  nextStep()
  expect(submittedPlan(entries.value[0])).toMatchObject({
    payHeaderId: 1,
    crmCusPlanDetailVo: [
      { amount: 60_000, payName: '签约定金', payCloseTime: '2026-02-01' },
      { amount: 739_880 },
    ],
  })
  // The agreed sums also replace the given ones, so undoing the typed 6 leads back to 60000 and
  // not to the offered 50000. A new total has no stored rows and is split afresh.
  entries.value[0].planInfoVo.crmCusPlanDetailVo[0].payReally.fieldValue = '6'
  pricing.confirmPaymentMethod(entries.value[0], 0)
  expect(sumsOf(entries.value[0])).toEqual(['60000', '739880'])
  typeTotal(entries.value[0], '800000')
  expect(sumsOf(entries.value[0])).toEqual(['50000', '750000'])
})

// The plan id is the same and the agreed sums make up the price, so the changed ratios alone stop
// the takeover. The new split is 50% of 1000000 less 100000, then the remaining 500000.
it('takes no agreed sums into a plan whose rows have changed since', async () => {
  const subscribed = [fixed(100_000), share(30), share(70)]
  const agreed = [100_000, 200_000, 700_000].map((amount, at) => ({ ...subscribed[at], amount }))
  const planInfoVo = { payHeaderId: 1, payHeaderName: '方案1', crmCusPlanDetailVo: agreed }
  answerWith({
    '/sub': { houseId: 'h', houseNo: 'h', roomTradePrice: 1_000_000, planInfoVo },
    '/discount-pay': [{ houseId: 'h', planInfoVo: plans([fixed(100_000), share(50), share(50)]) }],
  })
  const { newInit, nextStep, entries } = useNewTransaction()
  await newInit({ type: 'signing', houses: [], customers: [], tradeId: '1' })
  nextStep()
  expect(sumsOf(entries.value[0])).toEqual(['100000', '400000', '500000'])
})

// Without a cardType the number is checked as an identity card, including the birth date within
// it: month 13 and the year 1790 are refused, a lowercase x at the end is accepted. Type 2 skips
// that format. When number and address are both empty, the number is reported first.
it.each([
  [{ cardNo: '33010619900101123x' }, undefined],
  [{ cardNo: '330106199013011234' }, '请输入第1个客户的证件号码'],
  [{ cardNo: '330106179001011234' }, '请输入第1个客户的证件号码'],
  [{ cardNo: 'E1', cardType: 2 }, undefined],
  [{ cardNo: '', address: '' }, '请填写第1个客户的证件号码'],
  [{ cardNo: 'E1', cardType: 2, address: '' }, '请填写第1个客户的通讯地址'],
])('checks a customer with %o', (given, message) => {
  const customer = customerFields({
    oppId: 1,
    name: '林晓',
    phones: ['13812346620'],
    address: '杭州',
    ...given,
  })
  expect(checkPeople([customer], personRules.customer)).toBe(message)
})
