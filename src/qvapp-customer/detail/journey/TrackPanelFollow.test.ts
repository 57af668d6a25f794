/*
 * Checks that the follow-up panel withholds its empty-summary text while the state of the
 * recording is still unknown. The backend answers the follow-up info at once but holds the audio
 * info until the test calls answer, so one mount shows both phases.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { provideDetail } from '../context'
import { provideStage, type Stage } from './stage'
import TrackPanelFollow from './TrackPanelFollow.vue'

it('offers no template for a call before the state of its recording is known', async () => {
  let answer = () => {}
  const isKnown = new Promise<void>(resolve => (answer = resolve))
  const backend = useBackend({
    'GET /customer/customer/detail/follow-info': { data: { method: 10, callConnected: 1, duration: 60_000 } },
    'GET /follow/app/follow/audio/info': () => isKnown.then(() => ({ data: { status: 1 } })),
  })
  const { root } = mount({
    setup() {
      provideDetail().vorId = '1'
      provideStage({ userInfo: {}, visitDetail: {} } as Stage)
      return () =>
        h(TrackPanelFollow, { track: { key: 'f', label: '', sourceKey: 'follow', id: '5', type: 5 } })
    },
  })
  onTestFinished(backend.end)
  await vi.waitFor(() => expect(root.textContent).toContain('1分0秒'))
  // Lets a macrotask pass so that pending promise callbacks and renders settle. Without it the
  // check below could pass merely because the panel had not reacted yet.
  await new Promise(done => setTimeout(done))
  expect(root.textContent).not.toContain('暂无总结')
  answer()
  await vi.waitFor(() => expect(root.textContent).toContain('录音转写完成后自动生成总结'))
})
