/*
 * Checks that the text in the search box of the ranking outlives two events: teams that arrive
 * after the search was submitted, and the change to the next day. Both tests look at the box and
 * at the requests that were sent.
 */
import { expect, it } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import SaleRanking from './SaleRanking.vue'

it('searches for what was typed while the teams loaded', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'XSJL' } as any })
  // Set when the page asks for its teams, so the test decides when they arrive.
  let answerTeams!: (teams: object) => void
  const sent = answerWith({
    '/get-team-people': () => new Promise(done => (answerTeams = done)),
    '/v2/sale/rank': [],
  })
  const { root } = mount(SaleRanking)

  const box = root.querySelector('input')!
  await typeInto(box, '林晓')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  answerTeams({ team: [{ saleTeamId: 3, name: '一组', userSet: [{ saleId: 5 }] }] })
  // The match also fixes the number of requests: the early submit must not have sent one without
  // the team's people.
  await expect.poll(() => sent('/v2/sale/rank')).toMatchObject([{ keyword: '林晓', saleIdList: [5] }])
  expect(box.value).toBe('林晓')
})

it('keeps the search the next morning, and ranks by the new day', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'other' } as any })
  const sent = answerWith({ '/v2/sale/rank': [] })
  const { root } = mount(SaleRanking)
  const box = root.querySelector('input')!
  await typeInto(box, '林晓')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await expect.poll(() => sent('/v2/sale/rank').at(-1)).toMatchObject({ keyword: '林晓' })
  const { startTime } = sent('/v2/sale/rank').at(-1)

  beginNextDay()
  // A day has 24 × 60 × 60 × 1000 = 86,400,000 milliseconds, so the new request must start exactly
  // one day later.
  const nextDay = { keyword: '林晓', startTime: startTime + 86_400_000 }
  await expect.poll(() => sent('/v2/sale/rank').at(-1)).toMatchObject(nextDay)
  expect(box.value).toBe('林晓')
})
