import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageStack, replacePage } from '@/platform/pages'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { useBadgeBind } from './useBadgeBind'

vi.mock('@/platform/pages')
let backend: ReturnType<typeof useBackend>
beforeEach(() => void vi.mocked(pageStack).mockReturnValue([]))
afterEach(() => backend.end())

/** Binds a badge with the given record; returns the interflow flag that the server gets. */
async function bind(interflowAnswer: Answers[string], hasInterflow: number) {
  backend = useBackend({
    'POST /saas/device/touch/to/touch/bind': { data: { deviceStatus: 440 } },
    'POST /saas/device/detail/info': { data: { deviceNo: 'B1', userName: '唐澈', hasInterflow } },
    'GET /ai-voice/app/virtually/visit/v2/has/minglue': interflowAnswer,
  })
  const badge = effectScope().run(useBadgeBind)!
  await badge.check('B1', 'nfc')
  await badge.handleConfirmBind()
  return backend.requests.find(({ path }) => path.includes('/device/bind/info'))?.data.hasInterflow
}

it.each([
  ['keeps the flag when the interflow question fails', { code: '500' }, 1, 1],
  ['keeps an unset flag when the interflow question fails', new Error('offline'), 0, 0],
  ['keeps the flag of an interflow badge', { data: true }, 1, 1],
  ['clears the flag of any other badge', { data: false }, 1, 0],
])('%s', async (_, answer, flag, sent) => {
  expect(await bind(answer, flag)).toBe(sent)
})

it.each([
  ['bound', 440, '/saas/device/bind/info', 'handleConfirmBind'],
  ['taken over', 430, '/saas/device/unbind/info', 'handleAlreadyBind'],
] as const)(
  'shows the badge that was touched while another one was being %s',
  async (_, state, path, act) => {
    let answer = (_: object) => {}
    const states = [state, 400]
    backend = useBackend({
      'POST /saas/device/touch/to/touch/bind': () => ({ data: { deviceStatus: states.shift() } }),
      'POST /saas/device/detail/info': { data: { deviceNo: 'B1', userName: '唐澈' } },
      'GET /ai-voice/app/virtually/visit/v2/has/minglue': { data: false },
      [`POST ${path}`]: () => new Promise(resolve => (answer = resolve)),
    })
    const badge = effectScope().run(useBadgeBind)!
    await badge.check('B1', 'nfc')
    const done = badge[act]()
    await vi.waitFor(() => expect(backend.paths()).toContain(`POST ${path}`))
    await badge.check('B2', 'nfc')
    answer({})
    await done
    expect([badge.deviceId.value, badge.bindStatus.value]).toEqual(['B2', 'NO_SERVICE'])
  },
)

it('leaves the page alone that the user has gone on to while the badge was being bound', async () => {
  let answer = (_: object) => {}
  backend = useBackend({
    'POST /saas/device/touch/to/touch/bind': { data: { deviceStatus: 440 } },
    'POST /saas/device/detail/info': { data: { deviceNo: 'B1', userName: '唐澈', hasInterflow: 1 } },
    'GET /ai-voice/app/virtually/visit/v2/has/minglue': { data: true },
    'POST /saas/device/bind/info': () => new Promise(resolve => (answer = resolve)),
  })
  vi.mocked(replacePage).mockClear()
  const scope = effectScope()
  const badge = scope.run(useBadgeBind)!
  await badge.check('B1', 'nfc')
  const done = badge.handleConfirmBind()
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /saas/device/bind/info'))
  scope.stop()
  answer({})
  await done
  expect(replacePage).not.toHaveBeenCalled()
})

it('asks for the number when a tag without one is touched during a check', async () => {
  let answer = (_: object) => {}
  backend = useBackend({
    'POST /saas/device/touch/to/touch/bind': () => new Promise(resolve => (answer = resolve)),
  })
  const badge = effectScope().run(useBadgeBind)!
  const late = badge.check('B1', 'nfc')
  await badge.check('', 'nfc')
  answer({ data: { deviceStatus: 400 } })
  await late
  expect([badge.bindStatus.value, badge.isChecking.value]).toEqual(['INPUT_BIND', false])
})
