/*
 * Checks that taking over a template closes its page only if that page is still on top of the
 * stack when the request has ended.
 */
import { expect, it, vi } from 'vitest'
import { ask } from '@/platform/dialogs'
import { goBack, pageStack } from '@/platform/pages'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import TemplateView from './components/TemplateView.vue'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  goBack: vi.fn(async () => ({ ok: true })),
  pageStack: vi.fn(),
}))

it.each([
  ['closes the template', true, 1],
  ['leaves the page alone that a push has opened meanwhile', false, 0],
])('taking over the template %s', async (_, isOnTop, closed) => {
  // The mock is shared by both cases, so calls from the first would count in the second.
  vi.mocked(goBack).mockClear()
  vi.mocked(ask).mockImplementation(async ({ onConfirm }) => (await onConfirm!(), true))
  const sent = answerWith({})
  const { page, tap } = mount(TemplateView, { templateId: '7' })
  // An entry with the id -1 stands on top in place of the mounted page.
  vi.mocked(pageStack).mockReturnValue([isOnTop ? page.entry : { ...page.entry, id: -1 }])
  await tap('使用默认模板')
  await vi.waitFor(() => expect(sent('?templateId=7')).toHaveLength(1))
  // Lets the steps after the request run; in the second case there is no call to wait for.
  await new Promise(done => setTimeout(done))
  expect(goBack).toHaveBeenCalledTimes(closed)
})
