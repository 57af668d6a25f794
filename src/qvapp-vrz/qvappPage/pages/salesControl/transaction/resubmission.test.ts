/*
 * Mounts the deal detail page on canned answers, resubmits an application the way a user would,
 * and compares the body that reached `/app/add`. The answer for `/app/detail` fills the form,
 * inputs are found by their aria-label, and `sent` gives the requests made to a path. Where a test
 * types, it first waits for the loaded fields, and a body is read once its request has been
 * counted. Stakeholders that follow a corrected buyer, the refresh event and a retry after a lost
 * answer are covered as well.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { typeInto, mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import type { Originator } from '@/qvapp-vrz/util/api/dealRecords'
import DealDetail from './detail-unocss.page.vue'

vi.mock('@/platform/dialogs')
// The pass-through lets two quick taps both reach the save, which the 1000 ms window of the submit
// button could prevent.
vi.mock('@/utils/throttle', () => ({ debounce: (run: unknown) => run }))
// Vitest hoists this factory above the imports, so it has to fetch `ref` itself.
vi.mock('@/qvapp-vrz/composables/useRoleFlags', async () => {
  const { ref } = await import('vue')
  return { useRoleFlags: () => ({ isConsultant: ref(true), isSaleManager: ref(false) }) }
})

/**
 * `phones` is loaded as an array but sent as one string, which the expected body of the first test
 * pins down.
 */
const customer = { oppId: '1', name: '林晓', phones: ['13812346620'], cardNo: 'E1', cardType: 2 }
const house = { houseDetail: { houseId: 'h' }, roomTradePrice: 1, planInfoVo: { payHeaderName: '全款' } }

// `undefined` leaves the field untouched, whereas '' clears it. The expectation uses `??` for that
// reason: the emptied row must send '' and not fall back to 江南路1号.
it.each([
  ['as it was typed', '江南路1号', undefined],
  ['corrected', '江南路1号', '滨江路2号'],
  ['emptied', '江南路1号', ''],
])('sends a rejected application again with the address %s', async (_, address, typed) => {
  const sent = answerWith({
    '/app/detail': { auditingStatus: 2, detailApplyType: 50, customers: [{ ...customer, address }] },
  })
  const { root, tap } = mount(DealDetail, {}, '?applyId=7')
  const field = () => root.querySelector<HTMLInputElement>('input[aria-label="通讯地址"]')
  await vi.waitFor(() => expect(field()?.value).toBe(address))
  if (typed !== undefined) await typeInto(field(), typed)
  await tap('重新提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(1))
  expect(sent('/app/add')[0].customers).toEqual([
    { oppId: '1', name: '林晓', phones: '13812346620', cardNo: 'E1', cardType: 2, address: typed ?? address },
  ])
})

it('a corrected buyer is corrected among the stakeholders, except where they were edited by hand', async () => {
  // Both people get the buyer's phone, so the name alone decides that 林晓 follows the buyer and 周敏
  // does not.
  const originators = [
    { originatorName: '林晓', originatorCardNo: 'E1', originatorCardType: 2, originatorAddress: '江南路1号' },
    { originatorName: '周敏', originatorCardNo: 'E2', originatorCardType: 2, originatorAddress: '江南路1号' },
  ].map(one => ({ ...one, originatorPhone: customer.phones[0] }))
  const sent = answerWith({
    '/app/detail': {
      auditingStatus: 2,
      detailApplyType: 50,
      customers: [{ ...customer, address: '江南路1号' }],
      applyDetailByHouses: [{ ...house, originators }],
    },
  })
  const { root, tap } = mount(DealDetail, {}, '?applyId=7')
  const fields = (label: string) => root.querySelectorAll<HTMLInputElement>(`input[aria-label="${label}"]`)
  // One buyer and two stakeholders make three fields: index 0 is the buyer, 1 is 林晓 as a
  // stakeholder, 2 is 周敏.
  await vi.waitFor(() => expect(fields('证件号码')).toHaveLength(3))
  // The hand-edited address equals what the buyer's field holds for a moment below. Following at
  // every keystroke would remember 滨江路2号 as the buyer's earlier value, find it here, and overwrite
  // it with 滨江路2号楼.
  await typeInto(fields('通讯地址')[1], '滨江路2号')
  await typeInto(fields('通讯地址')[0], '滨江路2号')
  await typeInto(fields('通讯地址')[0], '滨江路2号楼')
  // Passing through an empty number must not break the link: the stakeholder's E1 is compared with
  // the number remembered at the load, not with ''.
  await typeInto(fields('证件号码')[0], '')
  await typeInto(fields('证件号码')[0], 'E9')
  // A touch is the moment at which stakeholders catch up, so E9 has to show up here before
  // anything is submitted.
  fields('证件号码')[0].dispatchEvent(new Event('pointerdown', { bubbles: true }))
  await vi.waitFor(() => expect(fields('证件号码')[1].value).toBe('E9'))
  await tap('重新提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(1))
  expect(sent('/app/add')[0].applyDetailReqs[0].originators).toEqual([
    { ...originators[0], originatorCardNo: 'E9', originatorAddress: '滨江路2号' },
    originators[1],
  ])
})

// The columns are the buyers' numbers, the three stakeholders' numbers, and the latter after the
// first buyer is changed to E9. In the last row the buyer has E3 but the stakeholder of that name
// has E1, which counts as edited by hand and stays; the child's E3 stays too, because people are
// matched by name and phone, not by number.
it.each([
  ['another buyer', ['待补', '待补'], ['待补', '待补', 'E3'], 'E9 待补 E3'],
  ['a child', ['待补', 'E2'], ['待补', 'E2', '待补'], 'E9 E2 待补'],
  ['a child, by mistake', ['E3', 'E2'], ['E1', 'E2', 'E3'], 'E1 E2 E3'],
])('a buyer who shares a number with %s corrects only their own', async (_, typed, numbers, expected) => {
  const people = ['林晓', '周敏', '林小雨'].map((name, at) => ({ name, phone: `1381234662${at}` }))
  const sent = answerWith({
    '/app/detail': {
      auditingStatus: 2,
      detailApplyType: 50,
      customers: typed.map((cardNo, at) => ({
        ...customer,
        name: people[at].name,
        phones: [people[at].phone],
        cardNo,
      })),
      applyDetailByHouses: [
        {
          ...house,
          originators: people.map(({ name, phone }, at) => ({
            originatorName: name,
            originatorPhone: phone,
            originatorCardNo: numbers[at],
            originatorCardType: customer.cardType,
            originatorAddress: '江南路1号',
          })),
        },
      ],
    },
  })
  const { root, tap } = mount(DealDetail, {}, '?applyId=7')
  const fields = () => root.querySelectorAll<HTMLInputElement>('input[aria-label="证件号码"]')
  // Two buyers come first, then three stakeholders, so index 0 below is the first buyer.
  await vi.waitFor(() => expect(fields()).toHaveLength(5))
  await typeInto(fields()[0], 'E9')
  await tap('重新提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(1))
  const { originators } = sent('/app/add')[0].applyDetailReqs[0]
  expect(originators.map((one: Originator) => one.originatorCardNo).join(' ')).toBe(expected)
})

it('tells the list of applications that there is a new one', async () => {
  answerWith({ '/app/detail': { auditingStatus: 3, detailApplyType: 50, customers: [customer] } })
  const refresh = vi.fn()
  // `events.on` returns the unsubscriber, which runs here even if an assertion fails.
  onTestFinished(events.on('detailUnocssRefresh', refresh))
  const { tap } = mount(DealDetail, {}, '?applyId=7')
  await tap('重新提交')
  await vi.waitFor(() => expect(refresh).toHaveBeenCalledOnce())
})

it('an owner who was removed stays so after a request without an answer', async () => {
  // The two owners differ in nothing but their names, so a mix-up by phone or number would show in
  // the result.
  const originators = ['林晓', '周敏'].map(originatorName => ({
    originatorName,
    originatorPhone: '13812346621',
    originatorCardNo: 'E1',
    originatorCardType: 2,
    originatorAddress: '江南路1号',
  }))
  const sent = answerWith({
    '/app/detail': {
      auditingStatus: 2,
      detailApplyType: 50,
      applyDetailByHouses: [{ ...house, originators }],
    },
    '/app/add': failsWith('-88'),
  })
  const { tap } = mount(DealDetail, {}, '?applyId=7')
  await tap('删除权益人2')
  await tap('重新提交')
  await tap('重新提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(2))
  // Index 1 is the request after the failure; it shows that the lost answer has not brought the
  // second owner back.
  expect(sent('/app/add')[1].applyDetailReqs[0].originators).toEqual([originators[0]])
})
