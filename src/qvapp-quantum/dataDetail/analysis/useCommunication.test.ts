import { effectScope } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { setCardDetailConfig } from '../../utils/detail'
import { dateText, tabLists, type DateRangeChange } from '../../utils/period'
import { useCommunication } from './useCommunication'

const stat = (name: string) => `POST /quantum/communication/${name}`
const failure = { code: '500', msg: '统计繁忙' }
const periodOf = (day: string): DateRangeChange => ({
  ...{ fieldCode: '', allTypeFieldCode: [], type: tabLists[0] },
  date: [day, day],
})
const newDay = { ...periodOf(dateText()), isNewDay: true }

async function open(answers: Answers = {}) {
  const backend = useBackend({
    'POST /saas/v2/estate/consultants/authorized': { data: [{ userId: 5, userName: '林晓' }] },
    [stat('card/stat')]: { data: { rate: 70 } },
    [stat('dimension/stat')]: { data: [{ dimensionId: 2, dimensionName: '挖需', teamRate: 60 }] },
    [stat('user/stat')]: { data: [{ userId: 5, userName: '林晓', rate: 80 }] },
    ...answers,
  })
  setCardDetailConfig({})
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
  })
  const page = scope.run(useCommunication)!
  await page.start({ modelId: '1', modelName: '模型一' })
  return { ...page, backend }
}

it('names no dimension above the scores of another one, and asks again at the next tap', async () => {
  const { state, cardParams, getClickE, backend } = await open()
  const answer = backend.answers[stat('user/stat')]
  backend.answers[stat('user/stat')] = failure
  await getClickE(0)
  expect([cardParams.dimensionName, state.users[0].rate]).toEqual(['', 80])

  backend.answers[stat('user/stat')] = answer
  await getClickE(0)
  expect(cardParams.dimensionName).toBe('挖需')
})

it('goes back to the period of the figures on show when those of a new one fail', async () => {
  const { state, scope, timeChange, backend } = await open()
  const before = { ...scope.timeParams }
  backend.answers[stat('card/stat')] = { data: { rate: 10 } }
  backend.answers[stat('user/stat')] = failure
  await timeChange(periodOf('2024-05-01'))
  expect([scope.timeParams, state.cards[0].num, state.users.length]).toEqual([before, 70, 1])
  expect(backend.toasts).toContain('统计繁忙')
})

it('keeps the figures that it went back to when others of the failed load arrive late', async () => {
  const { state, selectStage, cardParams, backend } = await open()
  let answerCards!: (total: object) => void
  backend.answers[stat('card/stat')] = () => new Promise(resolve => (answerCards = resolve))
  backend.answers[stat('user/stat')] = failure
  await selectStage('first')
  answerCards({ data: { rate: 10 } })
  await new Promise(done => setTimeout(done))
  expect([cardParams.visitType, state.cards[0].num, state.loading]).toEqual(['all', 70, false])
})

it('shows nobody for a team whose people have all left', async () => {
  const { state, selectTeam, backend } = await open()
  expect([state.users.length, state.radarRows.length]).toEqual([1, 1])
  backend.requests.length = 0
  await selectTeam({ teamId: '7', title: '一组' })
  expect([state.users, state.radarRows, backend.requests]).toEqual([[], [], []])
})

it('loads the next morning what failed in the evening', async () => {
  const people = 'POST /saas/v2/estate/consultants/authorized'
  const { state, timeChange, backend } = await open({ [people]: failure })
  expect(state.loadError).toBe('统计繁忙')
  backend.answers[people] = { data: [{ userId: 5, userName: '林晓' }] }
  await timeChange(newDay)
  expect([state.loadError, state.users.length]).toEqual(['', 1])
})

it('renews the other figures, too, when a consultant is chosen while the new day loads', async () => {
  const { state, timeChange, selectUser, backend } = await open()
  backend.answers[stat('card/stat')] = { data: { rate: 10 } }
  await Promise.all([timeChange(newDay), selectUser(state.users[0])])
  expect([state.cards[0].num, state.member?.name]).toEqual([10, '林晓'])
})
