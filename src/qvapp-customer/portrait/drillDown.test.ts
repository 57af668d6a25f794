/*
 * Follows tapped chart values to the place where they are used as a filter. The first test calls
 * onChartItem and reads back what it stored for the data board. The second taps through the popup
 * and hands the payload of its jump to the filter form's fillField.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { getQuantumTempCondition } from '@/services/quantumStorage'
import { fillField, startField } from '../edit/conditionFields'
import PortraitItemJumpPopup from './components/PortraitItemJumpPopup.vue'
import { onChartItem } from './drillDown'

vi.mock('@/qv-base/utils/tools', async original => ({
  ...(await original<object>()),
  // Changing the tab does nothing here; the other tools stay real.
  redirectTab: async () => undefined,
}))

it('opens the data board with the tapped values alone on their field', async () => {
  // The time range is needed: without one, onChartItem stops with a toast and stores nothing.
  const conditions = [
    { fieldCode: 'last_event_time', fieldFormat: 5, values: ['2024-03-01 00:00:00', '2024-03-31 23:59:59'] },
    { fieldCode: 'intent_level', fieldFormat: 2, values: ['B', 'C'] },
  ]
  const card = { fieldCode: 'intent_level', fieldName: '意向等级', fieldFormat: 2, contentBodyList: [] }
  const choice = { value: ['B'], e: 2 as const, otherContent: '', supportOther: false }
  await onChartItem(card as never, { groupIds: ['100'], conditions }, choice)
  const { tempCondition } = getQuantumTempCondition()
  expect(tempCondition.groupIds).toEqual(['100'])
  // B and C were set on the field before; the tapped B replaces them, and the time range stays.
  expect(tempCondition.conditions!.map(one => one.values)).toEqual([conditions[0].values, ['B']])
})

it('leaves each chosen source in the filter when a third one is added there', async () => {
  const contentBodyList = ['抖音', '小红书'].map(name => ({
    code: name,
    name,
    value: 1,
    path: `线上/${name}`,
  }))
  const jump = vi.fn()
  const { tap } = mount(PortraitItemJumpPopup, {
    graphData: { contentBodyList },
    visible: true,
    onJump: jump,
  })
  for (const name of ['抖音', '小红书', '前往量子客户列表']) await tap(name)
  const { value: values, path } = jump.mock.lastCall![0]
  // Both sources arrive with a single path value, from which fillField has to give each its own
  // path.
  const field = startField({ filedCode: 'know_way', filedName: '认知途径', fieldFormat: 9, values: [] })
  expect(fillField(field, [{ filedCode: 'know_way', values, path }]).paths).toEqual([
    '线上/抖音',
    '线上/小红书',
  ])
})
