import { expect, it, onTestFinished, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { events } from '@/platform/events'
import { stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { provideDetail } from '../context'
import summaries from '../parts/summaries'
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
      return () => bizId.value && h(TrackSummaries, { key: bizId.value, track, bizId: bizId.value })
    },
  })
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
  await new Promise(done => setTimeout(done))
  expect(runs()).toEqual([])
  bizId.value = '5'
  await vi.waitFor(() => expect(runs().map(({ data }) => [data.ownerId, data.bizId])).toEqual([['3', '5']]))
})
