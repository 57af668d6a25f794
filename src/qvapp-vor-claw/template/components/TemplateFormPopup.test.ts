import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { setUserInfoSync } from '@/qv-base/utils/store'
import TemplateFormPopup from './TemplateFormPopup.vue'

const own = { id: '2', userId: 9, title: '周报', prompt: '总结本周', visibility: 'private', ranges: null }
it.each([
  ['was stored', own, 1],
  ["never arrived, but a colleague's did", { ...own, userId: 8 }, 2],
  ['never arrived, but another one of that name did', { ...own, visibility: 'public' }, 2],
])('stores a template once whose first request %s', async (_, added, times) => {
  // Template 1 already equals the new one before anything is sent, so equal content alone proves
  // nothing: it takes an id that wasn't there before.
  const content: object[] = [{ ...own, id: '1' }]
  let sent = 0
  const backend = useBackend({
    'POST /template-center/app/templates/page-with-order': () => ({ data: { content: [...content] } }),
    'POST /template-center/templates/community'() {
      if (sent++) return {}
      content.push(added)
      return new Error('lost')
    },
  })
  onTestFinished(backend.end)
  setUserInfoSync({ id: '9' })
  const { root, tap } = mount(TemplateFormPopup, { visible: true })
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  // Lets the form take in the first list, its basis for telling old templates from new ones.
  await new Promise(done => setTimeout(done))
  await typeInto(root.querySelector('input'), '周报')
  await typeInto(root.querySelector('textarea'), '总结本周')
  for (let tapped = 1; tapped <= times; tapped++) {
    await tap('创建')
    await vi.waitFor(() => expect(sent).toBe(tapped))
    // The form is inert while it is busy, and a tap must wait until that ends.
    await vi.waitFor(() => expect(root.querySelector('[inert]')).toBeNull())
  }
  await vi.waitFor(() => expect(backend.toasts).toContain('创建成功'))
  expect(sent).toBe(times)
})
