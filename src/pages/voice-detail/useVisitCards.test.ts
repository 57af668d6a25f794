/*
 * Checks that the star survives answers arriving in an awkward order, and which requests a new day
 * brings. Responses are held back by hand, so that a tap or a card refresh can fall between a
 * request and its answer.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { getCustomerDetail, setCustomerFollow } from '@/api/customerApi'
import { getVirtualVisitDetail } from '@/api/virtualVisit'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { useVisitCards } from './useVisitCards'

vi.mock('@/api/customerApi')
vi.mock('@/api/virtualVisit')

let detail: VoiceDetail
/**
 * The composable calls getCard through the commands without offering one itself, so the test
 * supplies it and counts its calls.
 */
const getCard = vi.fn(async () => {})
beforeEach(async () => {
  vi.clearAllMocks()
  vi.mocked(getVirtualVisitDetail).mockResolvedValue({ code: '0', msg: '', data: {} })
  mountSetup(() => {
    detail = provideVoiceDetail()
    detail.offer({ ...useVisitCards(), getCard })
  })
  detail.options = { sourceType: '4', virtualId: '1', vorId: '7' }
  // Copies vorId into the card, without which the star functions return at once. The empty answer
  // leaves focus undefined, meaning not known yet.
  await detail.commands.getVisitCard()
})

/** Holds back the response until the returned function is called. */
const late = (
  mocked: any,
  settle: (done: (answer: object) => void, fail: (error: object) => void) => void,
) => {
  let answer = () => {}
  mocked.mockReturnValueOnce(new Promise((done, fail) => (answer = () => settle(done, fail))))
  return () => answer()
}
/**
 * valid has to be 1 here: with both at 0 a tap would change nothing.
 */
const unfollowed = { data: { focus: 0, valid: 1 } }

it('keeps the star that was tapped before its first state had come', async () => {
  const answer = late(getCustomerDetail, done => done(unfollowed))
  const first = detail.commands.fetchVisitCardFavorite()
  // The tap finds no known state and asks for it itself. This answer serves that second request,
  // while the first one is still held back.
  vi.mocked(getCustomerDetail).mockResolvedValueOnce(unfollowed as never)
  await detail.commands.handleVisitCardFavorite()
  // The old 0 arrives after the star was set to 1 and must be dropped as outdated.
  answer()
  await first
  expect(detail.visitCard.focus).toBe(1)
})

it('takes the star back after a refusal, though the card was refreshed meanwhile', async () => {
  vi.mocked(getCustomerDetail).mockResolvedValueOnce(unfollowed as never)
  await detail.commands.fetchVisitCardFavorite()
  const refuse = late(setCustomerFollow, (_, fail) => fail({ code: '500' }))
  const change = detail.commands.handleVisitCardFavorite()
  // Replaces the card object while the change is under way. The new card must carry the 1 over,
  // and the refusal must then reset the new card, not the old one.
  await detail.commands.getVisitCard()
  expect(detail.visitCard.focus).toBe(1)
  refuse()
  await change
  expect(detail.visitCard.focus).toBe(0)
})

it.each([
  ['nothing for a recording without a card', '1', false, [0, 0]],
  ['the card of a recording', '1', true, [1, 0]],
  ['the card and the star of a live reception', '4', false, [1, 1]],
])('on a new day, loads %s', async (_, sourceType, isCardKnown, requests) => {
  vi.mocked(getCustomerDetail).mockResolvedValue(unfollowed as never)
  Object.assign(detail, { options: { sourceType }, isCardKnown })
  beginNextDay()
  await new Promise(done => setTimeout(done))
  // The pairs count card requests first and star requests second. In the last case the star can be
  // asked for because the card still holds the vorId from the setup.
  expect([getCard, vi.mocked(getCustomerDetail)].map(({ mock }) => mock.calls.length)).toEqual(requests)
})
