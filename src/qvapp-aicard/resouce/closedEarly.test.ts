/*
 * Checks that a save whose answer comes after its panels were closed still loads the list again
 * and leaves nothing open. Each case taps its way to a save, holds the answer, closes `closed`
 * panels with Escape and only then lets the answer through.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Recordings from './index.page.vue'

// Without a layout no row is in view.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  // Vitest moves `vi.mock` above the imports, so the page already gets this plain function
  // component.
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))

const bind = 'POST /ai-voice/audio/bind-visits'
it.each([
  ['validity, with its form closed', 'POST /vorane-audio/audio/edit/valid', ['修改状态', '确定'], 1],
  ['binding, with the chosen models closed', bind, ['绑定来访单', '确定关联', '确认'], 1],
  ['binding, with the whole panel closed', bind, ['绑定来访单', '确定关联', '确认'], 2],
])('lists a recording anew after a late save of its %s', async (_, save, taps, closed) => {
  let answer = () => {}
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const backend = useBackend({
    'POST /ai-voice/app/audio/page': {
      data: { content: [{ id: '7', visitId: '5', hasValid: 1 }], total: 1 },
    },
    'GET /ai-voice/app/audio/detail': { data: { visitIds: ['5'] } },
    'GET /ai-voice/visit/visit-list': { data: { content: [{ visit: { id: '5' } }], total: 1 } },
    'POST /ai-voice/visit/detail-info': { data: [{ analyzeModels: [{ modelId: '3' }] }] },
    [save]: () => new Promise(resolve => (answer = () => resolve({}))),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Recordings)
  for (const text of taps) await tap(text)
  await vi.waitFor(() => expect(backend.paths()).toContain(save))

  const panels = () => [...root.querySelectorAll('.panel:not(.panel-leave-active)')]
  // `closed` counts the panels still to close, and `left` is the number open before each Escape,
  // so the wait ends once that panel is leaving.
  for (let left = panels().length; closed--; left--) {
    panels()
      .at(-1)!
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    await vi.waitFor(() => expect(panels().length).toBeLessThan(left))
  }
  // Opening the page has already requested the list once, so only requests after this point prove
  // a reload.
  const before = backend.requests.length
  answer()
  await vi.waitFor(() => {
    expect(backend.paths().slice(before)).toContain('POST /ai-voice/app/audio/page')
    expect(panels()).toEqual([])
  })
})
