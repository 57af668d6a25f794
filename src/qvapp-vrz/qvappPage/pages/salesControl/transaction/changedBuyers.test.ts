/*
 * Checks that the stakeholders of a house keep following the right buyers while both are edited.
 * The tests drive the form's own functions without a page: they load canned answers, change buyers
 * or stakeholders in place, and call nextStep, which carries the changes over. Then they compare
 * the names and card numbers of the first house. Changes between two nextStep calls count as one
 * step, so the order of edits and calls is part of each case.
 */
import { expect, it, vi } from 'vitest'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { stakeholderFields } from './dealFields'
import { useNewTransaction } from './useNewTransaction'

vi.mock('@/platform/dialogs')

/**
 * All three match the resident id pattern of the deal checks, as does the changed number in the
 * tests below.
 */
const cards = ['330106199001011234', '330106199202022345', '330106201503033456']
const people = ['林晓', '周敏', '林小雨'].map((name, at) => ({
  name,
  phone: `1381234662${at}`,
  cardNo: cards[at],
  address: '江南路1号',
}))
/**
 * The stored trade has all three people as stakeholders, though only the first two are buyers.
 */
const originators = people.map(({ name, phone, cardNo, address }) => ({
  originatorName: name,
  // Stored numbers may carry their area code.
  originatorPhone: `86_${phone}`,
  originatorCardNo: cardNo,
  originatorAddress: address,
}))

/**
 * A trade id opens a signing, otherwise a subscription starts. The buyers' oppId is their
 * position, 0 or 1.
 */
async function start(tradeId?: string) {
  answerWith({
    '/deal-cus-joint': [
      { groupId: 1, jointCusList: people.slice(0, 2).map((one, oppId) => ({ ...one, oppId })) },
    ],
    '/discount-pay': [{ houseId: 'h' }],
    '/sub': { houseId: 'h', houseNo: 'h', originators },
  })
  const form = useNewTransaction()
  await form.newInit({ type: tradeId ? 'signing' : 'subscription', houses: [], customers: [], tradeId })
  // Reads the list anew on each call, so the tests also see a list that a step has replaced.
  const stakeholders = () => form.entries.value[0].stakeholders
  const shown = () => stakeholders().map(({ name, card }) => `${name.fieldValue} ${card.cardNo}`)
  // This is the array that the form holds, not a copy, so shift and pop on it remove buyers from
  // the deal.
  const [buyers] = form.deal.data!.jointCustomers.map(group => group.customers)
  return { ...form, buyers, stakeholders, shown }
}

it.each([
  ['subscription', undefined],
  ['signing', '1'],
])('stakeholders of a %s follow the buyers, and those entered by hand stay', async (_, tradeId) => {
  const { buyers, stakeholders, shown, nextStep } = await start(tradeId)
  // A signing brings its three stakeholders along. A subscription gets two from its buyers at the
  // first step, and the third is added by hand to reach the same start.
  if (!tradeId) {
    nextStep()
    stakeholders().push(stakeholderFields({ ...people[2], phones: [people[2].phone] }))
  }
  buyers[0].card.cardNo = '330106199001011299'
  nextStep()
  expect(shown()).toEqual(['林晓 330106199001011299', `周敏 ${cards[1]}`, `林小雨 ${cards[2]}`])

  // The address is edited on the stakeholder and the name on the buyer. After the step the new
  // name has arrived and the typed address is still there.
  stakeholders()[1].address.fieldValue = '滨江路2号'
  buyers[1].name.fieldValue = '周敏敏'
  buyers.shift()
  nextStep()
  expect(shown()).toEqual([`周敏敏 ${cards[1]}`, `林小雨 ${cards[2]}`])
  expect(stakeholders()[0].address.fieldValue).toBe('滨江路2号')
})

it('a house whose only stakeholder is no buyer any more goes to the others', async () => {
  const { buyers, stakeholders, shown, nextStep } = await start()
  nextStep()
  // Leaves the first buyer's stakeholder alone on the house. When that buyer goes too, the list
  // would be empty, so the remaining buyer takes the place.
  stakeholders().pop()
  buyers.shift()
  nextStep()
  expect(shown()).toEqual([`周敏 ${cards[1]}`])
})

it.each([
  ['the same number', [cards[0], cards[0]]],
  ['their numbers the wrong way round', [cards[1], cards[0]]],
])('buyers with %s each take their own stakeholder along', async (_, typed) => {
  const { buyers, shown, nextStep } = await start()
  buyers.forEach((buyer, at) => (buyer.card.cardNo = typed[at]))
  nextStep()
  // The numbers are put right only after a step with the wrong ones, when the card number alone
  // could no longer tell the two people apart.
  buyers.forEach((buyer, at) => (buyer.card.cardNo = cards[at]))
  nextStep()
  expect(shown()).toEqual([`林晓 ${cards[0]}`, `周敏 ${cards[1]}`])
  // Both buyers now share a number for good, and removing the first must still leave the second
  // one's stakeholder.
  buyers[1].card.cardNo = cards[0]
  nextStep()
  buyers.shift()
  nextStep()
  expect(shown()).toEqual([`周敏 ${cards[0]}`])
})

it('neither a changed name nor a number that a child shares ties a stakeholder to another buyer', async () => {
  const { buyers, stakeholders, shown, nextStep } = await start()
  buyers[0].name.fieldValue = '林晓晓'
  // Swaps the two numbers in the same step that brings a changed name.
  buyers.forEach((buyer, at) => (buyer.card.cardNo = cards[1 - at]))
  nextStep()
  expect(shown()).toEqual([`林晓晓 ${cards[1]}`, `周敏 ${cards[0]}`])

  // This name now differs from the buyer's, and the added child has the number that the second
  // buyer takes for one step. When the buyer's number changes back, the child has to keep it.
  stakeholders()[1].name.fieldValue = '周敏敏'
  stakeholders().push(stakeholderFields({ ...people[2], cardNo: cards[1] }))
  buyers[1].card.cardNo = cards[1]
  nextStep()
  buyers[1].card.cardNo = cards[0]
  nextStep()
  expect(shown()).toEqual([`林晓晓 ${cards[1]}`, `周敏敏 ${cards[0]}`, `林小雨 ${cards[1]}`])
  buyers.shift()
  nextStep()
  expect(shown()).toEqual([`周敏敏 ${cards[0]}`, `林小雨 ${cards[1]}`])
})

it('only name and phone tell which buyer a stakeholder is', async () => {
  const { buyers, stakeholders, shown, nextStep } = await start()
  nextStep()
  // A child is typed over the second buyer, and the first one is entered again by hand.
  const [buyer, , child] = people.map(one => stakeholderFields({ ...one, phones: [one.phone] }))
  // The second stakeholder stays the same object with another person's fields, while the first
  // becomes a new object with the old data. A link by object or position would get both wrong.
  const [, second] = stakeholders()
  for (const key of ['name', 'phones', 'card'] as const) Object.assign(second[key], child[key])
  stakeholders().splice(0, 1, buyer)

  buyers[0].card.cardNo = '330106199001011299'
  // This change belongs to the second buyer, whose stakeholder is now a child. The child's
  // document therefore stays as it was, and the child remains when that buyer leaves.
  buyers[1].card.fieldValue = '中国护照'
  nextStep()
  expect(shown()).toEqual(['林晓 330106199001011299', `林小雨 ${cards[2]}`])
  expect(second.card.fieldValue).toBe('身份证')
  buyers.pop()
  nextStep()
  expect(shown()).toEqual(['林晓 330106199001011299', `林小雨 ${cards[2]}`])
})
