/*
 * Checks that choosing a colleague who is listed under two teams confirms a single entry, by
 * tapping through the mounted dialog.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ChooseMinorSaler from './ChooseMinorSaler.vue'

it('hands over a colleague who is in two teams once', async () => {
  const colleague = { userId: '5', userName: '唐澈' }
  const backend = useBackend({
    'GET /ai-voice/organization/user/sales-list': {
      data: ['一组', '二组'].map(teamName => ({ ...colleague, teamName })),
    },
  })
  onTestFinished(backend.end)
  const onConfirm = vi.fn()
  const { view, tap } = mount(ChooseMinorSaler, { onConfirm })
  view.open()
  await tap('唐澈')
  await tap('确定')
  expect(onConfirm).toHaveBeenCalledWith([expect.objectContaining(colleague)])
})
