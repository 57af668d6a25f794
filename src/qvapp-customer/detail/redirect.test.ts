/*
 * Checks that a shared link replaces its own page only while that page is on top, and that it
 * stays and offers a retry when the network fails. Navigation is mocked and the backend simulated.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { pageStack, replacePage } from '@/platform/pages'
import { PhoneError } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import RedirectPage from './redirect.page.vue'

vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  // The page under test is entry 1, and the stack that each test mocks decides whether it is still
  // on top.
  usePage: () => ({ entry: { id: 1 } }),
  pageStack: vi.fn(),
  replacePage: vi.fn(),
}))
afterEach(() => vi.resetAllMocks())

// Each row holds the test's name, the id of the top entry and the number of replacements expected.
it.each([
  ['opens the customer', 1, 1],
  ['leaves the page alone that the user has gone on to', 2, 0],
])('a shared link %s', async (_, top, replaced) => {
  const backend = useBackend()
  vi.mocked(pageStack).mockReturnValue([{ id: top }] as any)
  onTestFinished(backend.end)
  mount(RedirectPage, {}, '?id=7')
  // Asked just before the move.
  await vi.waitFor(() => expect(pageStack).toHaveBeenCalled())
  expect(replacePage).toHaveBeenCalledTimes(replaced)
})

it('offers a retry without a network, as nobody has refused access', async () => {
  const backend = useBackend()
  const send = () => new PhoneError('offline', 'request:fail')
  backend.answers['GET /customer/customer-collaborate/user-authority'] = send
  vi.mocked(pageStack).mockReturnValue([{ id: 1 }] as any)
  onTestFinished(backend.end)
  const { tap } = mount(RedirectPage, {}, '?id=7')
  await tap('重新加载')
  expect(replacePage).not.toHaveBeenCalled()
  // One request from opening the page, one from the retry.
  expect(backend.requests).toHaveLength(2)
})
