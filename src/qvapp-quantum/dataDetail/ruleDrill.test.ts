import { expect, it, vi } from 'vitest'
import type { DrillTap } from './drillSpec'
import { goAudio } from './ruleDrill'

const openPage = vi.hoisted(() => vi.fn(async () => ({ ok: true })))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), openPage }))

it('opens one list for a double tap, and another for a later tap', async () => {
  const tap = { scope: { timeParams: {}, customerParam: {} }, userIds: ['1', '2'] } as unknown as DrillTap
  goAudio(tap)
  goAudio(tap)
  expect(openPage).toHaveBeenCalledTimes(1)
  await vi.waitFor(() => {
    goAudio(tap)
    expect(openPage).toHaveBeenCalledTimes(2)
  })
})
