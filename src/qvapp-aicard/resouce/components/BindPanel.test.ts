import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import BindPanel from './BindPanel.vue'

it('keeps the chosen models locked until the recording is bound', async () => {
  let answer = (_: object) => {}
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const backend = useBackend({
    'GET /ai-voice/visit/visit-list': {
      data: { content: [{ visit: { id: '5' }, customer: { name: '林晓' } }] },
    },
    'POST /ai-voice/visit/detail-info': { data: [{ analyzeModels: [{ modelId: '3', modelCategory: 1 }] }] },
    'POST /ai-voice/audio/bind-visits': () => new Promise(resolve => (answer = resolve)),
  })
  onTestFinished(backend.end)
  const handled = vi.fn()
  const { root, tap } = mount(BindPanel, { info: { id: '7', visitId: '5' }, onHandle: handled })
  await vi.waitFor(() => expect(root.textContent).toContain('林晓'))
  await tap('确定关联')
  await tap('确认')
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /ai-voice/audio/bind-visits'))
  const panels = root.querySelectorAll('.panel')
  panels[panels.length - 1].dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
  answer({})
  await vi.waitFor(() => expect(handled.mock.calls).toEqual([[true]]))
})
