/*
 * Checks which requests the customer's activity list sends, and that a late answer cannot spoil
 * it. The first test reads the recorded requests; the second holds the answers back and releases
 * them in the wrong order.
 */
import { expect, it } from 'vitest'
import { createApp, h, ref } from 'vue'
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
  // The days are narrowed to one content, but their details are not: the trace ids already say
  // which records are wanted.
  expect(sent('behavior-trace-detail')[0]).toMatchObject({ ids: ['t1'], contentId: undefined })
  app.unmount()
})

it("shows no content's first visit above another content", async () => {
  const answers: Record<string, (data: object) => void> = {}
  // Each answer waits under its content's id until the test releases it.
  answerWith({ 'behavior-trace': ({ contentId }: any) => new Promise(done => (answers[contentId] = done)) })
  const contentId = ref('a')
  const app = createApp(() => h(CustomerDynamic, { userId: '7', contentId: contentId.value }))
  const view = document.createElement('div')
  app.mount(view)
  contentId.value = 'b'
  // The switch to b must have sent its request before there is anything to answer.
  await expect.poll(() => answers.b).toBeDefined()
  answers.b({ data: { groups: [] } })
  await expect.poll(() => view.textContent).toContain('暂无浏览记录')
  // The answer for a arrives after b's is already on screen, so its first visit must be ignored.
  answers.a({ data: { firstTime: '2025-03-01 10:00:00', groups: [] } })
  // A timer runs after pending promise callbacks and Vue's update, so a wrongly accepted answer
  // would be visible by the next line.
  await new Promise(done => setTimeout(done))
  expect(view.textContent).not.toContain('首次访问时间')
  app.unmount()
})
