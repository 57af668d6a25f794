import { expect, it, vi } from 'vitest'
import { getQuantumTempCondition } from '@/services/quantumStorage'
import { onChartItem } from './drillDown'

vi.mock('@/qv-base/utils/tools', async original => ({
  ...(await original<object>()),
  redirectTab: async () => undefined,
}))

it('opens the data board with the tapped values alone on their field', async () => {
  const conditions = [
    { fieldCode: 'last_event_time', fieldFormat: 5, values: ['2024-03-01 00:00:00', '2024-03-31 23:59:59'] },
    { fieldCode: 'intent_level', fieldFormat: 2, values: ['B', 'C'] },
  ]
  const card = { fieldCode: 'intent_level', fieldName: '意向等级', fieldFormat: 2, contentBodyList: [] }
  const choice = { value: ['B'], e: 2 as const, otherContent: '', supportOther: false }
  await onChartItem(card as never, { groupIds: ['100'], conditions }, choice)
  const { tempCondition } = getQuantumTempCondition()
  expect(tempCondition.groupIds).toEqual(['100'])
  expect(tempCondition.conditions!.map(one => one.values)).toEqual([conditions[0].values, ['B']])
})
