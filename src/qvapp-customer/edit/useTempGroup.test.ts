/*
 * Drives the filter editor as a page would: store a filter, load, change a field, save or apply an
 * earlier filter, then look at the storage, the requests and the toasts. `openEditor` stores a
 * customer filter, starts a fake backend and mounts the editor; the customer's filter is reset
 * when the test ends. Tests of the board switch `source` afterwards and load again, so that the
 * recent filters come from the board's storage.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { currentFilter } from '@/qvapp-quantum/dataQuantum/boardFilter'
import { wholeDays } from '@/qvapp-quantum/utils/condition'
import {
  getQuantumTempCondition,
  saveQuantumRecentFilter,
  saveQuantumTempCondition,
} from '@/services/quantumStorage'
import { getTempGroupInfo, resetTempGroupInfo, saveRecentFilters, setTempGroupInfo } from '../utils/storage'
import { chooseOptions } from './conditionFields'
import { forgetGroup } from './tempGroupStorage'
import { useTempGroup } from './useTempGroup'

const group = (id: string, groupName: string) => ({ id, realId: id, groupName })
const level = {
  filedCode: 'intent_level',
  filedName: '意向等级',
  fieldFormat: 2,
  values: ['A', 'B'].map(value => ({ value, name: `${value}级` })),
}
/**
 * The backend offers only `intent_level`, so this condition has no field in the editor.
 */
const isLong = { fieldCode: 'duration_type', fieldName: '平均接待时长', fieldFormat: 2, values: ['4'] }
const isGood = { fieldCode: 'intent_level', fieldName: '意向级别', fieldFormat: 2, values: ['A'] }

async function openEditor(groupIds: string[], conditions: object[]) {
  setTempGroupInfo({ tempCondition: { groupIds, conditions } })
  const backend = useBackend({
    'GET /customer/customer-group/conditions-by:class': {
      data: [{ classId: '1', className: '意向', conditions: [level] }],
    },
    'GET /customer/customer-group/list': {
      data: { pinGroups: [group('5', '我共享的')], sideGroups: [group('100', '学区')] },
    },
    'POST /customer/customer-group/conditions/temp:check': { data: true },
  })
  onTestFinished(backend.end)
  onTestFinished(resetTempGroupInfo)
  const { result: editor } = mountSetup(useTempGroup)
  await editor.load()
  return { backend, editor }
}
function storedFilter() {
  const { groupIds, conditions = [] } = getTempGroupInfo().tempCondition
  return [groupIds, ...conditions.map(({ fieldCode, values }) => `${fieldCode}=${values}`)]
}

it('keeps what it does not offer when a filter is narrowed: a shared group, a condition of a drill-down', async () => {
  const { editor } = await openEditor(['5'], [isLong])
  const field = editor.fields.value.find(({ filedCode }) => filedCode === 'intent_level')!
  editor.change(chooseOptions(field, ['B']))
  await editor.save()
  // Group "5" is not offered for choosing, but it is known and already chosen, so it stays an
  // option of the groups field and is written back.
  expect(storedFilter()).toEqual([['5'], 'duration_type=4', 'intent_level=B'])
})

it('applies an unchanged filter again, but no empty one', async () => {
  const { editor, backend } = await openEditor([], [isGood])
  // Nothing was changed. For the customer list, one field that is set is enough to save.
  await editor.save()
  expect(backend.paths()).toContain('POST /customer/customer-group/temp-group')
  expect(storedFilter()).toEqual([[], 'intent_level=A'])

  const empty = await openEditor([], [])
  await empty.editor.save()
  expect(empty.backend.toasts).toEqual(['请先选择一个条件'])
})

it('filters by no deleted group, also not by an earlier filter', async () => {
  saveRecentFilters({ tempCondition: { groupIds: ['101'], conditions: [isGood] } })
  const { editor, backend } = await openEditor(['100', '101'], [isGood])
  await editor.applyRecent(editor.recentFilters.value[0])
  // The check of the conditions answers true, so it is group "101", missing from the served list,
  // that stops the filter.
  expect(backend.toasts).toEqual(['画像字段已经发生变更，无法引用'])
  forgetGroup(group('101', '三房'))
  expect(storedFilter()).toEqual([['100'], 'intent_level=A'])
})

it('keeps what was chosen when it is left open overnight', async () => {
  const { editor, backend } = await openEditor([], [isGood])
  const level = () => editor.fields.value.find(({ filedCode }) => filedCode === 'intent_level')!
  editor.change(chooseOptions(level(), ['B']))
  // A reload fetches the classes, the groups and the consultants: more than two new requests mean
  // that all three are under way.
  const before = backend.paths().length
  beginNextDay()
  await expect.poll(() => backend.paths().length).toBeGreaterThan(before + 2)
  await expect.poll(() => editor.options.loading).toBe(false)
  // Lets callbacks that still wait run first; a refill that came late would otherwise go
  // unnoticed.
  await new Promise(done => setTimeout(done))
  expect(level().defVal).toEqual(['B'])
})

// Each row gives the tab index, the saved days and the days expected on 18 March. Tab "0" stays on
// the 16th, while the periods of "2" and "4" stretch to the 18th.
it.each([
  ['the day', '0', ['2024-03-16', '2024-03-16'], ['2024-03-16', '2024-03-16']],
  ['the month', '2', ['2024-03-01', '2024-03-16'], ['2024-03-01', '2024-03-18']],
  ['the whole time', '4', ['2022-01-01', '2024-03-16'], ['2022-01-01', '2024-03-18']],
])('gives the board %s of a filter that was saved two days ago', async (_, ptabIndex, saved, shown) => {
  const tempCondition = { groupIds: [], conditions: [isGood] }
  const time = +new Date('2024-03-16T20:00')
  // The time lies on the last saved day, so the period ended "today" when it was saved.
  saveQuantumRecentFilter({ ptabIndex, pdate: wholeDays(saved), time, tempCondition })
  const { editor } = await openEditor([], [])
  editor.source.value = 'quantum'
  await editor.load()
  await editor.applyRecent(editor.recentFilters.value[0])
  const { pdate, ...applied } = currentFilter(getQuantumTempCondition(), '2024-03-18')
  expect([applied.ptabIndex, pdate]).toEqual([ptabIndex, wholeDays(shown)])
})

it('saves the board’s day together with the time at which it was today, also on the next morning', async () => {
  const boardOf = (day: string) => {
    const pdate = [`${day} 00:00:00`, `${day} 23:59:59`]
    const condition = { fieldCode: 'last_event_time', fieldName: '时间筛选', fieldFormat: 5, values: pdate }
    return { pdate, time: +new Date(`${day}T20:00`), tempCondition: { conditions: [condition] } }
  }
  const evening = boardOf('2024-03-16')
  // This has to be stored before the editor is mounted, since the editor reads the board's filter
  // once, during setup.
  saveQuantumTempCondition(evening)
  const { editor } = await openEditor([], [])
  editor.source.value = 'quantum'
  await editor.load()
  // Stands for the board moving its stored filter on to the next day while the editor is open.
  saveQuantumTempCondition(boardOf('2024-03-17'))
  editor.change(
    chooseOptions(
      editor.fields.value.find(({ filedCode }) => filedCode === 'intent_level')!,
      ['B'],
    ),
  )
  await editor.save()
  const { pdate, time } = getQuantumTempCondition()
  // Days and time both come from the evening. With the time of the 17th, the day of the 16th would
  // no longer count as that moment's today.
  expect({ pdate, time }).toEqual({ pdate: evening.pdate, time: evening.time })
})
