import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { setUserInfoSync } from '@/qv-base/utils/store'
import TemplateFormPopup from './TemplateFormPopup.vue'

it.each([
  ['is not sent again when it is listed', {}, 1],
  ["is sent again when only a colleague's is listed", { userId: '8' }, 2],
  ['is sent again when the listed one is public', { visibility: 'public' }, 2],
])('a template whose answer was lost %s', async (_, listed, times) => {
  const create = 'POST /template-center/templates/community'
  const backend = useBackend({ [create]: new Error('lost') })
  onTestFinished(backend.end)
  setUserInfoSync({ id: '9' })
  const { root, tap } = mount(TemplateFormPopup, { visible: true })
  await typeInto(root.querySelector('input'), '周报')
  await typeInto(root.querySelector('textarea'), '总结本周')
  await tap('创建')
  await vi.waitFor(() => expect(backend.toasts).toContain('网络开小差～'))

  const own = { id: '1', userId: 9, title: '周报', prompt: '总结本周', visibility: 'private', ranges: null }
  backend.answers['POST /template-center/app/templates/page-with-order'] = {
    data: { content: [{ ...own, ...listed }] },
  }
  delete backend.answers[create]
  await tap('创建')
  await vi.waitFor(() => expect(backend.toasts).toContain('创建成功'))
  expect(backend.paths().filter(path => path === create)).toHaveLength(times)
})
