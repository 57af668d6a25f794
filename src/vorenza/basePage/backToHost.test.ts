import { expect, it, vi } from 'vitest'
import { actionToPage, backLocationPage } from '@/qv-base/navigationTarget'
import { goBackToHost } from './backToHost'

vi.mock('@/qv-base/navigationTarget')

it.each([
  ['tabbar', { tenantId: '11', estateId: '1102' }],
  // These ids are the module's own: the app's server would take them for another project.
  ['message', {}],
])('entered by a %s, the module leads back to the page before it', async (sourceType, place) => {
  vi.mocked(backLocationPage).mockImplementation(async (_, build) => void build({ fullPath: '/a/b?id=1' }))
  await goBackToHost({ sourceType, tenantId: '11', estateId: '1102' })
  expect(vi.mocked(actionToPage).mock.lastCall).toEqual([
    { url: '/a/b', filaAuthToHome: true, p: { id: '1', appSourceType: 'vrz' }, ...place },
  ])
})
