/*
 * Mounts the bind panel for a recording that already has visit 5 and holds the answer to its bind
 * request. While that is pending, Escape may only raise a question; `onHandle` is called after the
 * answer.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import BindPanel from './BindPanel.vue'

it('replaces what a colleague has bound since, and keeps the chosen models locked until that is saved', async () => {
  let answer = (_: object) => {}
  // Answers the question with no, so the attempt to close is turned down.
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const backend = useBackend({
    'GET /ai-voice/app/audio/detail': { data: { visitIds: ['5'] } },
    'GET /ai-voice/visit/visit-list': {
      data: { content: [{ visit: { id: '5' }, customer: { name: '林晓' } }] },
    },
    'POST /ai-voice/visit/detail-info': { data: [{ analyzeModels: [{ modelId: '3', modelCategory: 1 }] }] },
    'POST /ai-voice/audio/bind-visits': () => new Promise(resolve => (answer = resolve)),
  })
  onTestFinished(backend.end)
  const handled = vi.fn()
  const { root, tap } = mount(BindPanel, { info: { id: '7' }, onHandle: handled })
  await vi.waitFor(() => expect(root.textContent).toContain('林晓'))
  await tap('确定关联')
  await tap('确认')
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /ai-voice/audio/bind-visits'))
  // The choice is the one already bound, yet it is sent with `rebind: true`, so it replaces
  // whatever is bound by then.
  expect(backend.requests.at(-1)!.data).toMatchObject({ visitIds: ['5'], rebind: true })
  const panels = root.querySelectorAll('.panel')
  panels[panels.length - 1].dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
  answer({})
  // Exactly one call, with true, also shows that the Escape before it reported nothing.
  await vi.waitFor(() => expect(handled.mock.calls).toEqual([[true]]))
})
