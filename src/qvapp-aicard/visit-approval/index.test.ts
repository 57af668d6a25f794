/*
 * Mounts the approval page on a fake backend that stores the approval but fails to answer, and
 * expects the page to show the stored state.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Approval from './index.page.vue'

it('shows a decision that was taken although its answer was lost', async () => {
  const request = { approvedName: '林晓', btnDisabled: false, approvesState: 0 }
  const backend = useBackend({
    'GET /ai-voice/approval/approval-info': () => ({ data: { ...request } }),
    'GET /ai-voice/approval/ok'() {
      // The state changes before the error is returned, so only reading the approval again can
      // reveal it.
      Object.assign(request, { btnDisabled: true, approvesState: 10 })
      return new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Approval, {}, '/qvapp-aicard/visit-approval/index?approvalId=7')
  await tap('确认并更新')
  await vi.waitFor(() => expect(root.textContent).toContain('审批已通过'))
})
