/*
 * Checks what the workbench shows when requests fail, when no project is set and when the line is
 * dead. A prepared backend answers by path, and its answers are exchanged between loads.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { useEntrances } from './useEntrances'

const pinned = 'GET /saas/app/page-config/top-up/list'
let backend: ReturnType<typeof useBackend>
afterEach(() => backend.end())

it('keeps the pins when a later load fails, but not those of another project', async () => {
  const answers = {
    [pinned]: { data: { pinTopUps: [{ id: '1', name: '线索' }] } },
    'GET /saas/app-shortcut/1/group-by-category': { data: [] },
  }
  backend = useBackend(answers)
  setEstateInfoSync({ id: '1', tenantId: '11' })
  const { pins, state, load } = useEntrances()
  await load()
  // The same project is refreshed in place, so this failure leaves the pin and the ready state.
  backend.answers[pinned] = { code: '500', msg: '忙' }
  await load()
  expect([pins.value.length, state.status]).toEqual([1, 'ready'])
  // The pins still fail and project 2 has no prepared shortcuts. With nothing of its own to show,
  // the load ends as failed.
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await load()
  expect([pins.value.length, state.status]).toEqual([0, 'failed'])
})

it('asks for no shortcuts once the session has ended', async () => {
  backend = useBackend()
  // Without an id the shortcuts are skipped, while the pins are still asked for.
  setEstateInfoSync({})
  await useEntrances().load()
  expect(backend.paths()).toEqual([pinned])
})

it('shows the last known entrances while a dead line keeps the requests waiting, and then the response', async () => {
  const groups = 'GET /saas/app-shortcut/1/group-by-category'
  backend = useBackend({
    [pinned]: { data: { pinTopUps: [{ id: '1', name: '线索' }] } },
    [groups]: { data: [{ categoryId: '1' }] },
  })
  setLoginInfoSync({ userinfo: { id: '1', phone: '138', name: '' }, tenant: { id: '11', name: '' } })
  setEstateInfoSync({ id: '1', tenantId: '11' })
  // This load leaves behind the answers that the second instance below falls back on.
  await useEntrances().load()

  // The fake clock starts after the first load, so it governs just the one that hangs.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let answer = (_: object) => {}
  // The request stays open until answer is called with the response.
  backend.answers[groups] = () => new Promise(resolve => (answer = resolve))
  // A new instance has no state yet, so what it shows while waiting must come from the stored
  // answers.
  const { pins, categories, state, load } = useEntrances()
  const loading = load()
  // One millisecond short of the limit the page still loads; at 3000 the stored pin and category
  // appear.
  await vi.advanceTimersByTimeAsync(2999)
  expect(state.status).toBe('loading')
  await vi.advanceTimersByTimeAsync(1)
  expect([state.status, pins.value.length, categories.value.length]).toEqual(['ready', 1, 1])
  // The late response still counts and replaces the one stored category with two.
  answer({ data: [{ categoryId: '1' }, { categoryId: '2' }] })
  await loading
  expect(categories.value.length).toBe(2)
})
