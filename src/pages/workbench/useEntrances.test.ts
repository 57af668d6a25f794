import { afterEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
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
  backend.answers[pinned] = { code: '500', msg: '忙' }
  await load()
  expect([pins.value.length, state.status]).toEqual([1, 'ready'])
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await load()
  expect([pins.value.length, state.status]).toEqual([0, 'failed'])
})

it('asks for no shortcuts once the session has ended', async () => {
  backend = useBackend()
  setEstateInfoSync({})
  await useEntrances().load()
  expect(backend.paths()).toEqual([pinned])
})
