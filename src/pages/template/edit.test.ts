import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import EditTemplate from './edit.page.vue'

it('shows the default text when the template was restored without an answer', async () => {
  let templateName = '自己的摘要'
  const backend = useBackend({
    'GET /template-center/api/template/general/detail': () => ({
      data: { id: '1', templateName, llm: '总结' },
    }),
    'POST /template-center/api/template/general/restore-default': () => (
      (templateName = '默认摘要'),
      new Error('request:fail')
    ),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root, tap } = mount(EditTemplate, {}, '/edit?id=1&type=general&isCanSupport=true')
  const name = () => root.querySelector('input')?.value
  await vi.waitFor(() => expect(name()).toBe('自己的摘要'))
  await tap('恢复默认')
  await vi.waitFor(() => expect(name()).toBe('默认摘要'))
})
