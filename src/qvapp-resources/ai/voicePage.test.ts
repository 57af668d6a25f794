/*
 * Checks that the voice page sends the first question as it was tapped and leaves later typing in
 * the input, by holding back the thread search between the two.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { scriptedStreams } from './testing/streams'
import VoicePage from './voice.page.vue'

it('keeps what the user writes while the first question waits for its thread', async () => {
  scriptedStreams()
  // Receives the resolver once the search request arrives; the test then decides when the thread
  // is found.
  let find = (_: { data: object[] }) => {}
  const backend = useBackend({
    'POST /audio-agent/threads/search': () => new Promise<{ data: object[] }>(resolve => (find = resolve)),
  })
  onTestFinished(() => {
    backend.end()
    vi.unstubAllGlobals()
  })
  const { root, tap } = mount(VoicePage)
  const field = root.querySelector('textarea')!
  await typeInto(field, '客户关心什么')
  await tap('发送')
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  await typeInto(field, '客户关心什么？还有')
  find({ data: [{ id: 't' }] })
  await vi.waitFor(() => expect(root.querySelector('.question')?.textContent).toBe('客户关心什么'))
  // Gives the page one more update in which it could wrongly clear the field.
  await nextTick()
  expect(field.value).toBe('客户关心什么？还有')
})
