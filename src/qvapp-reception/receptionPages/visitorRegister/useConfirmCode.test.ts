/*
 * Feeds scanned texts to `useConfirmCode` and checks where each one leads. Dialogs and page
 * opening are mocked, the server is answered by path and the matching callbacks are spies, so a
 * row passes only when exactly one outcome shows up. The last test holds the server's answer back
 * to watch the mask come and go.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { ask, showToast } from '@/platform/dialogs'
import { isMasked } from '@/platform/masked'
import { openPage } from '@/platform/pages'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { useConfirmCode } from './useConfirmCode'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))
afterEach(() => vi.resetAllMocks())

const code = '{"reqId":"7","estateId":51,"saleId":""}'
const [past, future] = [{ delayTime: '2000-01-01 00:00:00' }, { delayTime: '2999-01-01 00:00:00' }]

// The code needs a `saleId` member, but an empty one will do. The text 'null' parses, and reading
// a member of it then throws, which ends in the same toast. Estate 52 comes with status 3, which
// would open the form if the estate were not compared first.
it.each([
  ['https://example.com', {}, 'showToast'],
  ['null', {}, 'showToast'],
  ['{"reqId":"7","estateId":"51"}', {}, 'showToast'],
  [code.replace('51', '52'), { status: 3 }, 'ask'],
  [code, { status: 3, phone: '13900000001' }, 'openPage'],
  [code, { status: 3, phone: '139****0001' }, 'navigateEdit'],
  [code, { status: 2, reportInfo: past }, 'openPage'],
  [code, { status: 2, reportInfo: future, isCreatedReceive: true }, 'showPrompt'],
  [code, { status: 2, reportInfo: future, crmData: {} }, 'ask'],
  [code, { status: 5, phone: '139****0001' }, 'completion'],
  [code, { status: 1, crmData: { status: 1 } }, 'showNotice'],
  [code, { status: 0, title: '报备已失效' }, 'ask'],
])('%s with %j leads to %s', async (text, check, expected) => {
  saveAuthConfig({ user: { currentEstateId: '51' } as any })
  answerWith({ '/get-agent-rep-record': check, '/hidden-phones': [{ oppId: '9' }] })
  const matching = { showNotice: vi.fn(), showPrompt: vi.fn(), navigateEdit: vi.fn() }
  const { scanCodeComplete, completion } = useConfirmCode(matching)
  await scanCodeComplete(text)
  const called = Object.entries({ ...matching, ask, showToast, openPage }).filter(
    ([, spy]) => vi.mocked(spy).mock.calls.length,
  )
  expect([...called.map(([name]) => name), ...(completion.visible ? ['completion'] : [])]).toEqual([expected])
})

it('keeps the user on the page while the code is checked', async () => {
  saveAuthConfig({ user: { currentEstateId: '51' } as any })
  let answer = (_: unknown) => {}
  const sent = answerWith({ '/get-agent-rep-record': () => new Promise(resolve => (answer = resolve)) })
  const done = useConfirmCode({} as any).scanCodeComplete(code)
  // `answer` holds the real resolver only once the request is out. Answering sooner would call the
  // empty function, and `done` would never settle.
  await vi.waitFor(() => expect(sent('/get-agent-rep-record')).toHaveLength(1))
  expect(isMasked()).toBe(true)
  answer({ status: 3, phone: '13900000001' })
  await done
  expect(openPage).toHaveBeenCalled()
  expect(isMasked()).toBe(false)
})
