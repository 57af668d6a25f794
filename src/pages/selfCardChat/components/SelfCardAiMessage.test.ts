/*
 * Mounts the message with each of four shapes of `data` and expects the answer's text every time.
 * A null `exchanges` must not hide the answer that stands beside it.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import SelfCardAiMessage from './SelfCardAiMessage.vue'

const answer = { id: 1, thought: '先看户型', content: '三房朝南' }

it.each([
  ['a list', [answer]],
  ['a record with a list', { exchanges: [answer] }],
  ['one exchange', answer],
  ['one exchange whose list is null', { ...answer, exchanges: null }],
])('shows the answers of %s', async (_, data) => {
  const { root } = mount(SelfCardAiMessage, { data })
  await expect.poll(() => root.textContent).toContain('三房朝南')
})
