import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { useShortcuts } from './useShortcuts'

it('shows that a pin is gone although the answer to its removal was lost', async () => {
  setEstateInfoSync({ id: '1' })
  const pins = 'GET /saas/app/page-config/top-up/list'
  const pin = { id: '7', name: '看板', type: 'PAGE', path: '/a', source: 'PAGE' }
  const backend = useBackend({
    [pins]: { data: { pinTopUps: [pin] } },
    'POST /saas/app/page-config/top-up/cancel:7': new Error('lost'),
  })
  onTestFinished(backend.end)
  const { load, sections, togglePin } = useShortcuts()
  await load()
  expect(sections.value[0].shortcuts).toHaveLength(1)
  backend.answers[pins] = { data: { pinTopUps: [] } }
  await togglePin(sections.value[0].shortcuts[0])
  expect([backend.toasts.at(-1), sections.value]).toEqual(['网络开小差～', []])
})
