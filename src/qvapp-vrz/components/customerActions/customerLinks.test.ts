/*
 * Opens a customer with the module set up as running in the host app, and follows the ids through
 * two backend requests into the opened URL. Page opening is replaced by a function that records
 * the URL, and the replacements are undone through a shared list after each test.
 */
import { afterEach, expect, it } from 'vitest'
import { queryTexts, splitUrl } from '@/platform/pages'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { appData } from '@/qv-base/utils/hlv'
import { saveAuthConfig, subAppStorageKeys } from '@/vorenza/qv-base/utils/storage'
import { openInOtherApp } from './customerLinks'

const ends: (() => void)[] = []
// splice(0) empties the list while running it, so no clean-up runs twice.
afterEach(() => ends.splice(0).forEach(end => end()))

it('opens a customer in the host app under the ids of the current project, not of the last one', async () => {
  const opened: string[] = []
  ends.push(standIn('pages', { openPage: async (url: string) => (opened.push(url), { ok: true }) }))
  const backend = useBackend({
    'GET /panke/getPankeConfig': { data: { hasConfig: true, extTenantId: '11', extEstateId: '1102' } },
    'GET /customer/customer/b-id/to/vor-id': { data: '101' },
  })
  ends.push(backend.end)
  appData().appNameTag = 'hlv'
  saveAuthConfig({ user: { tenantId: '51', currentEstateId: '5102', phone: '138' } as any })
  // Differs from the backend's answer only in extEstateId, 1101 against 1102, so any use of the
  // stored ids would show in the checks below.
  const former = { hasConfig: true, extTenantId: '11', extEstateId: '1101' }
  storage.set(subAppStorageKeys.extConfig, JSON.stringify(former))

  await openInOtherApp({ oppId: '40' })
  expect(backend.requests.map(({ data }) => data)).toMatchObject([
    { tenantId: '51', estateId: '5102' },
    { oppId: '40', tenantId: '11', estateId: '1102' },
  ])
  expect(queryTexts(splitUrl(opened[0]).query)).toMatchObject({ tenantId: '11', estateId: '1102' })
})
