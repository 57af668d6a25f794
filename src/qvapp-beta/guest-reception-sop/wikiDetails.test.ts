/*
 * Opens the page with a title and an index in its query and checks which passage it shows. The
 * index counts among the passages of that title: 价格政策 with 0 is the third of the whole list.
 * Without an index the first match is shown.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import WikiDetails from './wikiDetails.page.vue'

const passages = [
  { title: '周边配套', content: '地铁三号线步行五分钟' },
  { title: '周边配套', content: '对口实验小学' },
  { title: '价格政策', content: '一次性付款九八折' },
]
it.each([
  ['title=周边配套&index=1', '对口实验小学'],
  ['title=价格政策&index=0', '一次性付款九八折'],
  ['title=周边配套', '地铁三号线步行五分钟'],
])('opened with %s shows "%s"', async (query, content) => {
  const backend = useBackend({ 'POST /panke/panke/tag/knowledge/search': { data: passages } })
  onTestFinished(backend.end)
  const { root } = mount(WikiDetails, {}, `?${query}`)
  await expect.poll(() => root.querySelector('.text')?.textContent).toBe(content)
})
