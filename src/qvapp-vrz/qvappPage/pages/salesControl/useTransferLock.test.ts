/*
 * Checks the order in which leaving the edit mode and a late save answer write to the grid: the
 * saved state has to win.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useTransferLock } from './useTransferLock'

it('shows the saved locks also when the edit mode was left before the answer came', async () => {
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  let release = () => {}
  // The answer stays open until `release` is called, which leaves time to exit in between.
  const sent = answerWith({ '/transfer-lock': () => new Promise<void>(done => (release = done)) })
  const shown = new Map<unknown, number>([['103', 2]])
  const grid = {
    loading: false,
    reload: vi.fn(),
    setStatus: (houseId: unknown, status: number) => void shown.set(houseId, status),
  }
  const { result: lock } = mountSetup(() => useTransferLock(grid))
  lock.flip({ houseId: '103', saleStatus: 2 } as never)
  const saving = lock.postHouseTransferLock()
  await vi.waitFor(() => expect(sent('/transfer-lock')).toHaveLength(1))
  // The confirmed exit discards the flip, so house 103 goes from 4 back to 2 although the save is
  // still under way.
  await lock.exit()
  expect(shown.get('103')).toBe(2)
  release()
  await saving
  expect(shown.get('103')).toBe(4)
})
