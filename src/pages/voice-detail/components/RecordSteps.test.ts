/*
 * Renders one step per case and reads its state text: 0 and 1 count as being analysed and -1 as
 * failed, even for a step from 2020.
 */
import { createApp, h } from 'vue'
import { expect, it } from 'vitest'
import RecordSteps from './RecordSteps.vue'

it.each([
  [0, '分析中...'],
  [1, '分析中...'],
  [-1, '分析失败'],
])("shows the server's state %i however old the step is", (status, text) => {
  const list = [{ fileId: '1', startTime: '2020-03-01 10:00:00', endTime: '2020-03-01 10:01:00', status }]
  const root = document.createElement('div')
  const app = createApp(() => h(RecordSteps, { list }))
  app.mount(root)
  expect(root.querySelector('.state')!.textContent).toContain(text)
  app.unmount()
})
