/*
 * Opens a visit's recording from the score popup once with the right to edit and once with the
 * right to view. The editor reaches the product page, while the viewer is asked whether to apply
 * to the consultant for the right.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ServiceScoreDetailPopup from './ServiceScoreDetailPopup.vue'

/**
 * Vitest moves `vi.mock` above the other code, so the mock function has to be created in
 * `vi.hoisted` to exist when the factory uses it.
 */
const openProductPage = vi.hoisted(() => vi.fn())
vi.mock('@/qv-base/utils/openProductPage', () => ({ openProductPage }))
afterEach(() => openProductPage.mockClear())

it.each([
  ['EDIT', 1, []],
  ['VIEW', 0, ['确认向许诺申请编辑权限？']],
])('opens the recording of a visit for a user with the right %s', async (authority, opened, questions) => {
  const asked: (string | undefined)[] = []
  // Notes each question and answers false, so the viewer declines and no application is sent.
  const putBack = standIn('dialogs', {
    ask: async ({ content }: { content?: string }) => (asked.push(content), false),
  })
  const backend = useBackend({
    'GET /ai-voice/visit-score/find/config': { data: [{ type: 1 }] },
    'GET /ai-voice/visit-score/card/selling-point-reach-record': {
      data: [{ visitTimes: 1, visitId: '61', audioCount: 1, audioIds: ['900'] }],
    },
    'POST /ai-voice/visit-score/card/info': { data: { serviceScore: 80 } },
    'GET /customer/customer/customer/1/consultant-info': { data: { name: '许诺' } },
    'GET /customer/customer-collaborate/user-authority': { data: { authority } },
  })
  onTestFinished(() => {
    backend.end()
    putBack()
  })
  const { tap } = mount(ServiceScoreDetailPopup, { visible: true, aiVoiceId: '2', vorId: '1' })
  await tap('查看录音')
  // Waits for either outcome, so that a wrong one shows up in the next comparison instead of as a
  // timeout.
  await vi.waitFor(() => expect(openProductPage.mock.calls.length + asked.length).toBe(1))
  expect([openProductPage.mock.calls.length, asked]).toEqual([opened, questions])
})
