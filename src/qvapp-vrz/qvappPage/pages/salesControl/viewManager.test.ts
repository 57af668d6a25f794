import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ViewManager from './viewManager.page.vue'

it('opens no filter before the options are there, which would replace what was chosen', async () => {
  let respond = () => {}
  const sent = answerWith({
    '/estate-stage': () => new Promise<string[]>(done => (respond = () => done(['一期']))),
  })
  const { root } = mount(ViewManager, {}, '?kind=KIND_RESIDENCE')

  const price = () => [...root.querySelectorAll('button')].find(one => one.textContent!.trim() === '价格')!
  await vi.waitFor(() => expect(sent('/estate-build')).toHaveLength(1))
  expect(price().disabled).toBe(true)
  respond()
  await vi.waitFor(() => expect(price().disabled).toBe(false))
})
