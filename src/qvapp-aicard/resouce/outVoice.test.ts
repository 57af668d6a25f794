/*
 * Opens the page of a shared recording from a link and expects a general title where the server
 * sends null for the name, the id and the duration.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import OutVoice from './out-voice.page.vue'

it('names a shared recording whose record has no name of its own', async () => {
  const shareInfo = { id: null, audioName: null, duration: null }
  const backend = useBackend({ 'GET /ai-voice/open-api/page/audio-info': { data: { shareInfo } } })
  onTestFinished(backend.end)
  const { root } = mount(OutVoice, {}, 'qvapp-aicard/resouce/out-voice?id=1&token=2')
  await vi.waitFor(() => expect(root.textContent).toContain('接待录音'))
})
