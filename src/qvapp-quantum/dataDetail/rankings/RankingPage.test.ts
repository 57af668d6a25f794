import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { saveQuantumTempCondition } from '@/services/quantumStorage'
import { timeCondition, wholeDays } from '../../utils/condition'
import { dateText } from '../../utils/period'
import HotWordList from '../hotWordList.page.vue'
import RankingPage from './RankingPage.vue'

it('ranks the customers of the chosen year, not of the board’s day', async () => {
  const pdate = wholeDays([dateText(), dateText()])
  const conditions = [timeCondition('last_event_time', pdate)]
  saveQuantumTempCondition({ pdate, tempCondition: { conditions } })
  const backend = useBackend()
  onTestFinished(backend.end)
  const { tap } = mount(RankingPage, { name: 'lunexDeal' })
  await tap('年')
  await expect.poll(() => backend.requests.at(-1)?.data?.dateType).toBe('year')
  const { startTime, endTime, customerParam } = backend.requests.at(-1)!.data
  expect(customerParam.tempCondition.conditions[0].values).toEqual([startTime, endTime])
  expect(startTime).toMatch(/-01-01 00:00:00$/)
})

it.each([
  ['focus points', RankingPage, { name: 'lunexFocus' }, '/lunex/focus/rank', 'focusPoint'],
  ['hot words', HotWordList, {}, '/sale/hot/words/stat', 'ruleName'],
])('keeps the %s on show the next morning until the new ones arrive', async (_, page, props, path, field) => {
  let arrive = () => {}
  const answers = ['地铁站', '公园']
  const backend = useBackend({
    [`POST /quantum${path}`]: async () => {
      const row = { [field]: answers.shift() }
      if (!answers.length) await new Promise<void>(resolve => (arrive = resolve))
      return { data: { list: [row], content: [row], total: 1 } }
    },
  })
  onTestFinished(backend.end)
  const { root } = mount(page, props)
  await expect.poll(() => root.textContent).toContain('地铁站')
  beginNextDay()
  await expect.poll(() => answers).toEqual([])
  expect(root.textContent).toContain('地铁站')
  arrive()
  await expect.poll(() => root.textContent).toContain('公园')
})
