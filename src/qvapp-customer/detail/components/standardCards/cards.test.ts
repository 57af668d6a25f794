/*
 * Checks the readers behind the cards with small literal records, and the card loader against a
 * stubbed proxy. For the loader the test plays the host: `configs` is a plain variable that
 * `change` replaces, and the global parameters contain a `page` that the card's own must override.
 * Most of the cases aim at fallbacks, such as missing fields, unknown codes and empty messages,
 * and at answers that arrive out of order.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mergeCardConfig, toCardConfig, type CardConfig } from './cardSettings'
import { journeyDays } from './journey'
import { readAmount, readPayReally, roomsOf } from './payments'
import { countOf, dealsOf, dealTime, firstKind, readStaff } from './transactions'
import { useCardData } from './useCardData'

describe('a configured card', () => {
  it('lies over the settings of its type; an unknown type has a title only', () => {
    // The empty title gives way to the default of the type, while `params` is merged in.
    const known = mergeCardConfig('vrz_cus_transaction', { params: { id: 1 }, title: '' })
    expect(known).toMatchObject({ title: '成交信息', params: { id: 1 }, collapse: { height: 200 } })
    expect(mergeCardConfig('new_card')).toEqual({
      type: 'new_card',
      title: 'new_card',
      showHeader: true,
      params: {},
    })
  })

  it('takes its parameters from the customer', () => {
    const customParams = '{"vorId":"{cfg_vorId}","third":"{cfg_thirdCusId}"}'
    // Without a `cardId` the type is taken from `id`, here "4". The empty `thirdId` has to end up
    // as an empty string, not as a placeholder left standing.
    const card = toCardConfig(
      { id: '4', cardName: '旅程', customParams },
      { vorId: '1', customerId: '2', thirdId: '' },
    )
    expect(card).toMatchObject({ type: '4', title: '旅程', params: { vorId: '1', third: '' } })
  })
})

describe('the data of cards', () => {
  const proxy = 'POST /customer/cus-detail-card-cfg/data/proxy'
  let backend: ReturnType<typeof useBackend>
  let configs: CardConfig[]
  const cards = () =>
    useCardData({
      configs: () => configs,
      globalParams: () => ({ vorId: '1', page: 1 }),
      // Undefined makes the loader build its usual request, with the parameters in `body`.
      paramTransformFn: () => undefined,
      change: changed => (configs = changed),
    })
  beforeEach(() => {
    backend = useBackend()
    configs = [{ type: 'a', params: { page: 2 } }]
  })
  afterEach(() => backend.end())

  it('a failure is no empty card, and a retry clears it', async () => {
    const { cardData, errorStates, loadingStates, loadCardData } = cards()
    backend.answers[proxy] = { code: '500', msg: 'CRM 无响应' }
    await loadCardData('a')
    expect([cardData.a, errorStates.a, loadingStates.a]).toEqual([undefined, 'CRM 无响应', false])
    // An empty message cannot be shown, so the loader's own text is expected instead.
    backend.answers[proxy] = { code: '500', msg: '' }
    await loadCardData('a')
    expect(errorStates.a).toBe('加载失败')
    backend.answers[proxy] = { data: { pres: [] } }
    // Deliberately not awaited: the error is cleared and the loading flag set before the first
    // `await` inside the loader, so both are visible at once.
    const retry = loadCardData('a')
    expect([errorStates.a, loadingStates.a]).toEqual([null, true])
    await retry
    expect(cardData.a).toEqual({ data: { pres: [] } })
    // Here the proxied data is itself a response. Wrapped once more, its `data` would be an object
    // instead of a list, and `roomsOf` would return no rooms.
    backend.answers[proxy] = { data: { code: 0, data: [{ houseName: '1-201' }] } }
    await loadCardData('a')
    expect(roomsOf(cardData.a)).toHaveLength(1)
  })

  it('changed parameters are asked with, and an answer to older ones is dropped', async () => {
    const { cardData, loadCardData, updateCardParams } = cards()
    let answerFirst = (_: object) => {}
    // The request for page 2 hangs until released; any other gets its own body back, which shows
    // the parameters that were sent.
    backend.answers[proxy] = ({ data }) =>
      data.body.page === 2 ? new Promise(done => (answerFirst = done)) : { data: data.body }
    const first = loadCardData('a')
    // This second request finishes while the first is still pending, so the first one's answer
    // comes too late to be stored.
    await updateCardParams('a', { page: 3 })
    answerFirst({ data: 'old' })
    await first
    expect(cardData.a).toEqual({ data: { vorId: '1', page: 3 } })
    expect(configs[0].params).toEqual({ page: 3 })
    // An unknown type changes nothing and sends no configuration to the host.
    await updateCardParams('b', {})
    expect(configs).toHaveLength(1)
  })
})

describe('payments', () => {
  it.each([
    ['￥1,200,000(已回款￥300,000)', 1_200_000, 300_000],
    ['￥910,370.37(已回款￥910,370.37)', 910_370.37, 910_370.37],
    ['￥1200.50(已回款￥300)', 1200.5, 300],
    ['￥80,000', 80_000, 0],
    ['80000', 0, 0],
    ['', 0, 0],
  ])('reads %j', (text, plannedAmount, receivedAmount) => {
    expect(readPayReally(text)).toEqual({ plannedAmount, receivedAmount })
  })

  it('reads amounts, and houses without named payments', () => {
    expect(['￥1,234.5', 1234.5, '', 'x'].map(readAmount)).toEqual([1234.5, 1234.5, 0, 0])
    // The name "-" stands for no payment, so no divider is due; type 7 is not in the table, and
    // the missing time becomes "-".
    const [room] = roomsOf({
      data: [{ houseName: '1-201', returnDetailList: [{ payName: '-', payType: 7 }] }],
    })
    expect(room).toMatchObject({ showDivider: false, paymentDetails: [{ type: '未知类型', dueTime: '-' }] })
    expect(roomsOf({ data: {} })).toEqual([])
  })
})

it('opens the deals on the first kind that has some', () => {
  const deals = dealsOf({
    pres: [],
    subs: [
      { houseName: '1-201', subMoney: 9, subDate: '2020-01-02 08:00:00', subStatus: 2, sale: '许 诺 138' },
    ],
    signs: [{ signStatus: 5 }],
  })
  // There are no pre-orders, so the search moves on to the next kind in the table.
  expect(firstKind(deals)).toBe('purchase')
  expect((['subscription', 'purchase', 'contract'] as const).map(kind => countOf(deals, kind))).toEqual([
    0, 1, 1,
  ])
  // Status 2 of a subscription is the third entry of its own list. The staff text is split at its
  // last space, so "许 诺" keeps the inner one.
  expect(deals[0]).toMatchObject({
    status: '转签约',
    statusStyle: 'to-contract',
    consultant: '许 诺',
    phone: '138',
  })
  // Status 5 lies beyond the two known for contracts, which leaves an empty text and the default
  // look.
  expect(deals[1]).toMatchObject({ status: '', statusStyle: 'default', amount: 0 })
  expect(dealTime(deals[0])).toEqual({ date: '01/02', time: '08:00:00' })
  expect(dealsOf(deals)).toBe(deals)
  expect([readStaff(' 许诺 '), readStaff('')]).toEqual([
    { consultant: '许诺', phone: '' },
    { consultant: '', phone: '' },
  ])
})

it('tells a journey newest first, an event without a time before all others', () => {
  const locus = [
    { locusTime: '2020-01-02 08:00:00' },
    {},
    { locusTime: '2020-01-02 09:30:00', locusTitle: '到访' },
  ]
  const groups = [
    { locusType: 1, locus: [{ dateStr: '1月2日', locus }, { dateStr: 'none' }] },
    { locusType: 2 },
  ]
  const days = journeyDays(groups, '1')
  expect(days.map(({ dateStr }) => dateStr)).toEqual(['1月2日'])
  // The event without a time is sorted as if it happened now, hence first, though its time is
  // shown empty.
  expect(days[0].items.map(({ time }) => time)).toEqual(['', '09:30', '08:00'])
  // Its date is that of the day the test runs, so only the form can be checked.
  expect(days[0].items[0].date).toMatch(/^\d\d\/\d\d$/)
  expect(journeyDays(groups, '2')).toEqual([])
})
