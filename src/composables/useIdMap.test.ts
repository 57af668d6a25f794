/*
 * Follows one id map through successive merges, with the fake backend recording the toasts. Each
 * merge adds to what is known, so the steps build on one another and their order matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useIdMap } from './useIdMap'

let backend: ReturnType<typeof useBackend>
beforeEach(() => (backend = useBackend()))
afterEach(() => backend.end())

it("keeps a customer's ids by service, the last one of each", () => {
  const { ids, generateIdMap, checkId } = useIdMap()
  expect(checkId('PANKE', '缺少盘客客户')).toBeNull()
  expect(backend.toasts).toEqual(['缺少盘客客户'])
  generateIdMap([
    { trace: 'panke', bid: '3' },
    { trace: 'aivoice', bid: '1' },
    { trace: 'aivoice', bid: '2' },
    { trace: 'third', bid: '4' },
  ])
  // Replaces only the `aivoice` id, 2 by 5; the ids of the other services stay. The call without a
  // list changes nothing.
  generateIdMap([{ trace: 'aivoice', bid: '5' }])
  generateIdMap()
  expect({ ...ids }).toEqual({ PANKE: '3', AI_VOICE: '5', third: '4' })
  expect(checkId('third')).toBe('4')
})
