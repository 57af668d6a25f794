/*
 * Mounts the popup with a stubbed video loader and dialog, then sends the events that end playing
 * or leave full screen. The video should pause and rewind without a second load, unless `playsOn`
 * is set.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import VideoPopup from './VideoPopup.vue'

/**
 * Mock factories run before the imports below them, so the function they share has to be hoisted
 * too.
 */
const { loadVideo } = vi.hoisted(() => ({ loadVideo: vi.fn(async () => () => {}) }))
vi.mock('@/platform/video', () => ({ loadVideo }))
vi.mock('@/platform/pages', () => ({ onPageHide: () => {} }))
// Draws the slot in place, so that the video is found inside `root`.
vi.mock('@/components/popup/Dialog.vue', async () => {
  const { h } = await import('vue')
  return { default: (_: unknown, { slots }: any) => h('div', slots.default()) }
})

it.each(['ended', 'fullscreenchange', 'webkitendfullscreen'])(
  'pauses at the start after %s, without loading the video again',
  async type => {
    // The mock is shared by the cases, and the count below is for one.
    loadVideo.mockClear()
    const { root } = mount(VideoPopup, { show: true, url: '/clip.mp4' })
    const video = root.querySelector('video')!
    const pause = vi.spyOn(video, 'pause')
    video.currentTime = 12

    video.dispatchEvent(new Event(type, { bubbles: type === 'fullscreenchange' }))
    // A timer runs after the pending promise jobs, so a second load started by the event would be
    // counted.
    await new Promise(resolve => setTimeout(resolve))

    expect(pause).toHaveBeenCalled()
    expect(video.currentTime).toBe(0)
    expect(loadVideo).toHaveBeenCalledTimes(1)
  },
)

it.each(['fullscreenchange', 'webkitendfullscreen'])('plays on after %s where it is asked to', type => {
  const { root } = mount(VideoPopup, { show: true, url: '/clip.mp4', playsOn: true })
  const video = root.querySelector('video')!
  const pause = vi.spyOn(video, 'pause')
  video.currentTime = 12
  video.dispatchEvent(new Event(type, { bubbles: type === 'fullscreenchange' }))
  expect([pause.mock.calls.length, video.currentTime]).toEqual([0, 12])
})
