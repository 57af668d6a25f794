/*
 * Checks that the two loads of this step fail independently of each other.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ReceptionStepTwo from './ReceptionStepTwo.vue'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

it('keeps the customer overview when the fields fail to load', async () => {
  // The fields are refused with code 500 while the sketch answers normally. Both the error message
  // and the overview text must then be on the page.
  const backend = useBackend({
    'POST /panke/app/panke/draftTable': { code: '500', msg: '服务繁忙' },
    'GET /panke/panke/new/sop/two/stage/sketch': { data: { sketch: '一家三口，看重学区' } },
  })
  onTestFinished(backend.end)
  const ids = { customerId: '3', aiVoiceId: '2', vorId: '7', sopId: '5', visitId: '9' }
  const { root } = mount(ReceptionStepTwo, ids)
  await expect.poll(() => root.textContent).toContain('服务繁忙')
  await expect.poll(() => root.textContent).toContain('一家三口，看重学区')
})
