/*
 * Checks when the rights are requested, stored and dropped as the project changes. Each test
 * starts with empty storage and a backend that grants one right, so the counted requests are its
 * own.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { checkCardPermission } from '@/utils/cardPermission'
import { ensureCardPermission, loadCardPermission } from './cardRights'

const request = 'GET /ai-voice/permission'
let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  storage.clear()
  backend = useBackend({ [request]: { data: ['app:av:audio'] } })
})
afterEach(() => backend.end())

it('asks for the rights once in each project, and again after a failure', async () => {
  const asked = () => backend.paths().filter(path => path === request).length
  setEstateInfoSync({ id: '1', tenantId: '11' })
  await ensureCardPermission()
  await ensureCardPermission()
  expect([asked(), checkCardPermission('app:av:audio')]).toEqual([1, true])

  // The failure leaves nothing stored for project 2, so the next call asks again and the count
  // goes from 2 to 3.
  backend.answers[request] = new Error('offline')
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await ensureCardPermission()
  expect([asked(), checkCardPermission('app:av:audio')]).toEqual([2, false])
  await ensureCardPermission()
  expect(asked()).toBe(3)
})

it('drops the rights of a project that was left during the request', async () => {
  setEstateInfoSync({ id: '1', tenantId: '11' })
  // Not awaited yet: the load has already read project 1, finds project 2 after the answer and so
  // doesn't store the codes.
  const loading = loadCardPermission()
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await loading
  expect(checkCardPermission('app:av:audio')).toBe(false)
})
