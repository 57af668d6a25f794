import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import Recording from './sop-audio.page.vue'

it('plays at the first tap, and on when the recording is read again and its address has been signed anew', async () => {
  const phone = standInPlayer()
  // Counts the reads and makes each address different, so a replaced source would show.
  let signed = 0
  const backend = useBackend({
    'GET /panke/panke/sop/sop-audio-detail': () => ({ data: { fileUrl: `/a.mp3?signed=${++signed}` } }),
  })
  onTestFinished(() => (phone.restore(), backend.end()))
  const { root } = mount(Recording, {}, 'qvapp-beta/guest-reception-sop/sop-audio?id=7')
  await vi.waitFor(() => expect(phone.sound.src).toBe('/a.mp3?signed=1'))
  // The phone has not reported yet that it can play.
  await nextTick()
  root.querySelector<HTMLButtonElement>('[aria-label="播放"]')!.click()
  phone.player.seek(20)

  beginNextDay()
  await vi.waitFor(() => expect(signed).toBe(2))
  await new Promise(done => setTimeout(done))
  // The second address has arrived, but loading it would lose the position of 20 and interrupt the
  // sound.
  expect(phone.sound).toEqual({ src: '/a.mp3?signed=1', at: 20, runs: true })
})
