/*
 * Mounts the summaries component against a fake backend to check two behaviours: running a
 * template chosen earlier through an event, and sharing a summary. Each setup first offers the
 * commands under test on the detail context, then provides a stub stage, and only then renders.
 * The assertions read the recorded requests and toasts, not the markup.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { events } from '@/platform/events'
import { stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { provideDetail } from '../context'
import summaries from '../parts/summaries'
import { useShareAndRoutes } from '../useShareAndRoutes'
import { provideStage, type Stage } from './stage'
import TrackSummaries from './TrackSummaries.vue'

it('runs a template that was chosen before the journey was there, on its own record only', async () => {
  const backend = useBackend()
  const bizId = shallowRef('')
  const { page } = mount({
    setup() {
      const detail = provideDetail()
      detail.offer(summaries(detail))
      provideStage({} as Stage)
      const track = { key: 'f', label: '', sourceKey: 'follow' }
      // Nothing renders while bizId is empty, so the event below fires before a summaries
      // component exists. The key follows the id, so record 5 gets a fresh instance instead of a
      // patched one.
      return () => bizId.value && h(TrackSummaries, { key: bizId.value, track, bizId: bizId.value })
    },
  })
  // The stack is shared module state, so the cleanup empties it again.
  stack.push(page)
  onTestFinished(() => {
    stack.length = 0
    backend.end()
  })
  const data = [{ id: '3', templateName: '回访要点' }]
  events.emit(voiceDetailEvents.checkTemplate, { type: '2', source: 'customer', bizId: '5', data })
  const runs = () => backend.requests.filter(({ path }) => path.endsWith('/run/create'))

  bizId.value = '4'
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  // One more macrotask after the first request gives a wrongly started run time to show up for
  // record 4.
  await new Promise(done => setTimeout(done))
  expect(runs()).toEqual([])
  bizId.value = '5'
  await vi.waitFor(() => expect(runs().map(({ data }) => [data.ownerId, data.bizId])).toEqual([['3', '5']]))
})

// The columns after the title are sourceKey, bizId, the id expected in the share request, and the
// toast. The stubbed visit record has long recording 9, which is why the first row expects 9 for
// bizId 1. An undefined id means that no token may be requested.
it.each([
  ['the newest recording for a summary of the whole customer', 'all', '1', '9', ''],
  ['nothing for a visit without a long recording', 'interview', '1', undefined, '当前总结暂不支持链接分享'],
  ['the recording of a visit', 'interview', '8', '8', ''],
])('shares %s', async (_, sourceKey, bizId, shared, toast) => {
  const base = 'POST /ai-voice/token/share/base/case/token'
  const backend = useBackend({
    'GET /template-center/api/template/track/history': {
      data: [{ id: '5', question: '概览', reply: '有意向', status: 1 }],
    },
  })
  onTestFinished(backend.end)
  const { tap } = mount({
    setup() {
      const detail = provideDetail()
      detail.vorId = '1'
      detail.visitRecord = { longAudioId: '9' }
      detail.offer(useShareAndRoutes().commands)
      provideStage({ visitDetail: {} } as Stage)
      return () => h(TrackSummaries, { track: { key: 't', label: '', sourceKey }, bizId })
    },
  })
  await tap('分享总结')
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  const tokens = backend.requests.filter(({ method, path }) => `${method} ${path}` === base)
  expect(tokens.map(({ data }) => data.bizId)).toEqual(shared ? [shared] : [])
  if (toast) expect(backend.toasts).toEqual([toast])
})
