import { effectScope } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { useBadgeBind } from './useBadgeBind'

vi.mock('@/platform/pages')
let backend: ReturnType<typeof useBackend>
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
