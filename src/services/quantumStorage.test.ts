import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import {
  clearQuantumTempCondition,
  createJumpKey,
  getQuantumRecentFilters,
  getQuantumTempCondition,
  saveQuantumRecentFilter,
  saveQuantumTempCondition,
  takeJumpPayload,
} from './quantumStorage'

const inProject = (id: string) => setEstateInfoSync({ id })
beforeEach(() => {
  storage.clear()
  setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone: '1' }, tenant: { id: '7', name: '云栖' } })
  inProject('1')
})

it('keeps a filter, recent filters and payloads for each project', () => {
  saveQuantumTempCondition({ groupId: '12', ptabIndex: 0, tempCondition: null })
  saveQuantumRecentFilter({ groupId: '12' })
  const key = createJumpKey({ from: 1 })
  expect(getQuantumTempCondition()).toEqual({
    groupId: '12',
    ptabIndex: '0',
    ptimeType: 'last_event_time',
    pdate: [],
    tabIndex: '',
    time: null,
    actionInfo: {},
    tempCondition: {},
  })

  inProject('2')
  expect(getQuantumTempCondition()).toMatchObject({
    groupId: '0',
    tempCondition: { groupIds: ['0'], conditions: [] },
  })
  expect(getQuantumRecentFilters()).toEqual([])
  expect(takeJumpPayload(key)).toBeNull()

  inProject('1')
  clearQuantumTempCondition()
  expect(getQuantumTempCondition().groupId).toBe('0')
  expect(getQuantumRecentFilters()).toMatchObject([{ params: { groupId: '12' } }])
})

it('hands a payload over once', () => {
  const [first, second] = [createJumpKey({ from: 1 }), createJumpKey()]
  expect(takeJumpPayload(first)).toEqual({ from: 1 })
  expect(takeJumpPayload(first)).toBeNull()
  expect(takeJumpPayload(second)).toEqual({})
  expect(takeJumpPayload('')).toBeNull()
})

it('drops a payload that nobody took for a day', () => {
  const now = vi.spyOn(Date, 'now')
  const keys = [0, 2, 25].map(hour => {
    now.mockReturnValue(hour * 3_600_000)
    return createJumpKey({ hour })
  })
  now.mockRestore()
  expect(keys.map(key => takeJumpPayload(key))).toEqual([null, { hour: 2 }, { hour: 25 }])
})

it('lets the 21st recent filter push out the oldest', () => {
  for (let n = 1; n <= 21; n++) saveQuantumRecentFilter({ n })
  const kept = getQuantumRecentFilters().map(({ params }) => params.n)
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([20, 21, 2])
})

it('lists a filter once, however often it is applied', () => {
  const save = (variable: number, day: string, more = {}) => {
    const dynamicsTime = { timeType: 'LAST', variable, ...more }
    const time = { fieldCode: 'follow_time', values: [day], dynamicsTime }
    saveQuantumRecentFilter({ day, tempCondition: { conditions: [time] } })
  }
  save(7, '1', { value: ['a', 'b'] })
  save(30, '2')
  save(7, '3')
  expect(getQuantumRecentFilters().map(({ params }) => params.day)).toEqual(['3', '2'])
})
