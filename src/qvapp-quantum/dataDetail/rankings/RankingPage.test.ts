import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { saveQuantumTempCondition } from '@/services/quantumStorage'
import { timeCondition, wholeDays } from '../../utils/condition'
import { dateText } from '../../utils/period'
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
