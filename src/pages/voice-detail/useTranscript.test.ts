/*
 * Runs three loads in a row through a mounted Vue app and checks where the player is sent. The
 * first load brings no sentences, so it must not use up the one start that the route gets.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as audioApi from '@/api/audioApi'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { useTranscript } from './useTranscript'

vi.mock('@/api/audioApi')

let detail: VoiceDetail
let leave: () => void
const seekTo = vi.fn()
/**
 * Queues the answer for one load. Times are in milliseconds and a sentence lasts 900 of them; with
 * no times the transcript is empty.
 */
const sentences = (...times: number[]) =>
  vi.mocked(audioApi.getAudioText).mockResolvedValueOnce({
    code: '0',
    msg: '',
    data: {
      talkRatios: [{ role: '客户' }],
      texts: times.map(at => ({ role: '客户', text: '好', beginTime: at, endTime: at + 900 })),
    },
  })

beforeEach(() => {
  seekTo.mockClear()
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ ...useTranscript(), seekTo, getFetchParams: () => ({}) })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
})
afterEach(() => leave())

it.each([
  ['a shared passage begins with its first sentence', { sourceType: '3' }, [[65]]],
  ['a route begins where it says', { sourceType: '3', startTime: '70500' }, [[70.5]]],
  ['any other recording begins at its beginning', { sourceType: '1' }, []],
])('%s, once', async (_, options, seeks) => {
  detail.options = options
  // Waiting for its transcription it has none yet.
  for (const times of [[], [65_000, 71_000], [9000]]) {
    sentences(...times)
    await detail.commands.fetchAudioBaseText()
    // fetchAudioBaseText doesn't wait for applyRoute, so a timer lets its nextTick pass before the
    // next load.
    await new Promise(done => setTimeout(done))
  }
  // The sentence at 65000 ms gives 65 seconds and the route's 70500 gives 70.5. A second start
  // would add a 9 from the last load.
  expect(seekTo.mock.calls).toEqual(seeks)
})
