import { expect, it } from 'vitest'
import { createApp } from 'vue'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import CustomerDynamic from './CustomerDynamic.vue'

it('asks for the days of one content, and for the details of a day by their ids alone', async () => {
  const groups = [{ date: '2025-03-01', details: [{ traceId: 't1', typeT: '云上沙盘' }] }]
  const sent = answerWith({
    'behavior-trace': { data: { groups } },
    'behavior-trace-detail': [{ links: [], detail: [] }],
  })
  const app = createApp(CustomerDynamic, { userId: '7', contentId: '60' })
  app.mount(document.createElement('div'))
  await expect.poll(() => sent('behavior-trace-detail')).toHaveLength(1)
  expect(sent('behavior-trace')).toMatchObject([{ contentId: '60' }])
  expect(sent('behavior-trace-detail')[0]).toMatchObject({ ids: ['t1'], contentId: undefined })
  app.unmount()
})
