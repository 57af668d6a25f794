/*
 * Checks that an answer stands folded while it is being written and when complete, but open after
 * a failure.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import QaCard from './QaCard.vue'

const item = { id: '1', question: '客户关心什么', reply: '学区和首付', isLoading: false }

it.each([
  ['being written', { isEnd: false, expanded: false }, true],
  ['complete', { isEnd: true, expanded: false }, true],
  ['failed', { isEnd: true, expanded: true }, false],
])('an answer that is %s stands folded: %s %s', async (_state, flags, isFolded) => {
  const { root } = mount(QaCard, { qaItem: { ...item, ...flags } })
  await vi.waitFor(() => expect(root.textContent).toContain(item.reply))
  // A missing panel counts as not folded, so the reply must then appear outside it.
  expect(!!root.querySelector('.collapse-panel')?.textContent.includes(item.reply)).toBe(isFolded)
})
