/*
 * Runs the search state against three in-memory tabs whose rows and counts come from the same
 * `customers` record. The steps build on each other: the tab left open by one search is where the
 * next one starts.
 */
import { expect, it } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { type SearchTab, useCustomerSearch } from './useCustomerSearch'

const customers: Record<string, string[]> = { 跟进中: ['林晓'], 公客池: ['周宁', '林小雨'], 垃圾箱: [] }
const namesLike = (text: string, keyword: string) => customers[text].filter(name => name.includes(keyword))
const answer = <T>(data: T) => Promise.resolve({ code: '0', msg: '', data })
const tabs = Object.keys(customers).map((text): SearchTab => ({
  id: text,
  text,
  countKey: text,
  type: '',
  request: ({ keyword }: { keyword?: string }) =>
    answer({ data: namesLike(text, keyword!).map(name => ({ oppId: name, name })) }),
}))

it('opens the first tab with hits, stays where the user taps, and follows a moved customer', async () => {
  const { result: search } = mountSetup(() =>
    useCustomerSearch({
      variant: 'manager',
      placeholder: '',
      notFoundText: '',
      tabs: () => tabs,
      count: keyword =>
        answer(Object.fromEntries(tabs.map(({ text }) => [text, namesLike(text, keyword).length]))),
    }),
  )
  const shown = () => [search.state.activeTabId, ...search.list.record.list.map(({ name }) => name)]
  search.open('跟进中')
  // 周宁 is missing from the open tab and moves the search to 公客池; 林晓 moves it back. 江 has no hits
  // anywhere, so the tab stays.
  for (const [keyword, ...expected] of [
    ['林', '跟进中', '林晓'],
    ['周宁', '公客池', '周宁'],
    ['林晓', '跟进中', '林晓'],
    ['江', '跟进中'],
  ]) {
    search.keyword.value = keyword
    await search.search()
    expect(shown()).toEqual(expected)
  }
  search.keyword.value = '林晓'
  search.changeTab('公客池')
  // `changeTab` returns no promise to await, so the test polls the list.
  await expect.poll(() => search.list.record.isCompleted).toBe(true)
  expect(shown()).toEqual(['公客池'])

  search.keyword.value = '林'
  await search.search()
  // 林小雨 moves to the last tab. 跟进中 still has a hit for 林 and comes earlier, so landing in 垃圾箱
  // shows that `refresh` looks under the named tab alone.
  customers.垃圾箱.push(customers.公客池.pop()!)
  await search.refresh('垃圾箱')
  expect(shown()).toEqual(['垃圾箱', '林小雨'])
})
