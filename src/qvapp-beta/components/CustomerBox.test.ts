/*
 * Mounts the customer card twice, with the salesperson and times once on the visit and once on its
 * nested customer, and expects the same text both times.
 */
import { createApp } from 'vue'
import { expect, it } from 'vitest'
import CustomerBox from './CustomerBox.vue'

const visit = { majorUserName: '许诺', visitTime: '2025-03-02 10:00', duration: '7分钟' }
const empty = { majorUserName: null, visitTime: '', duration: null }

it.each([
  ['the visit', { ...visit, cusInfo: { cusName: '林晓', ...empty } }],
  ['the customer', { ...empty, cusInfo: { cusName: '林晓', ...visit } }],
])('shows the salesperson and the times that come with %s', (_, info) => {
  const root = document.createElement('div')
  const app = createApp(CustomerBox, { info })
  app.mount(root)
  // The s flag lets .* run across line breaks in the text.
  expect(root.textContent).toMatch(/林晓.*许诺.*2025-03-02 10:00（接待时长 7分钟\)/s)
  app.unmount()
})
