/*
 * Mounts the detail page with two sessions and checks the numbers in their headings, which count
 * down from the newest entry.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Detail from './detail.page.vue'

// A total of 12 gives 12 and 11. Without a total, a single page means that the two loaded are all,
// hence 2 and 1.
it.each([
  ['by the total', { totalPages: 2, total: 12 }, ['第 12 次陪练', '第 11 次陪练']],
  ['without a total once all are loaded', { totalPages: 1 }, ['第 2 次陪练', '第 1 次陪练']],
  ['not while their number is unknown', { totalPages: 2 }, ['陪练', '陪练']],
])('numbers the sessions %s', async (_, counts, expected) => {
  const content = [{ id: 'b' }, { id: 'a' }]
  const backend = useBackend({
    'POST /ai-voice-practice/api/practice/session/page': { data: { content, ...counts } },
  })
  onTestFinished(backend.end)
  const { root } = mount(Detail, {}, '?id=7')
  await vi.waitFor(() => expect(root.querySelectorAll('article')).toHaveLength(2))
  expect([...root.querySelectorAll('article h3')].map(title => title.textContent)).toEqual(expected)
})
