/*
 * Checks that confirming the filter ends at home when there is no page to go back to.
 */
import { expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { redirectToHome } from '@/qv-base/utils/tools'
import { useFilterPage } from './useFilterPage'

// Only the redirect is mocked; the module's other exports stay real.
vi.mock('@/qv-base/utils/tools', async original => ({
  ...(await original<object>()),
  redirectToHome: vi.fn(),
}))

it('leads home when a link has opened the filter', async () => {
  const { result } = mountSetup(() => useFilterPage({ down: 'filterPageDown', up: 'filterPageUp' }))
  await result.confirm()
  expect(redirectToHome).toHaveBeenCalledOnce()
})
