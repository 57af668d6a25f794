/*
 * Opens the dialog without a sharing record's id, supplies the id later, and expects the rights to
 * show and to be handed on with the chosen person.
 */
import { h, reactive } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ChooseCollaborator from './ChooseCollaborator.vue'

it('knows the rights of collaborators although it opened before the sharing record was there', async () => {
  const backend = useBackend({
    'GET /customer/customer-collaborate/v2/project-member': {
      data: [{ roleName: '销售', userInfo: [{ id: '9002', name: '周宁' }] }],
    },
    'GET /customer/customer-collaborate/members': {
      data: [{ id: '71', userId: '9002', name: '周宁', authority: 'VIEW' }],
    },
  })
  const state = reactive({ visible: true, collaborateId: '' })
  const onNext = vi.fn()
  onTestFinished(backend.end)
  const { root, tap } = mount(() => h(ChooseCollaborator, { ...state, onNext }))
  const shows = (text: string) => vi.waitFor(() => expect(root.textContent).toContain(text))
  // Waits for the project's members first, so the id surely arrives after the dialog has loaded.
  await shows('周宁')

  state.collaborateId = '7'
  await shows('已授予查看权限')
  await tap('周宁')
  await tap('下一步')
  // The id is the person's '9002', not the membership's '71', joined with the authority from the
  // membership.
  expect(onNext).toHaveBeenCalledWith([expect.objectContaining({ id: '9002', authority: 'VIEW' })])
})
