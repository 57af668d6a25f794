/*
 * Mounts a paged list in a bare app, lets its second request fail and compares the two ways to
 * recover. With 20 rows a page, a list that keeps its rows asks for page 2 again and ends with 40,
 * while the other asks for page 1 and ends with 20.
 */
import { createApp } from 'vue'
import { expect, it } from 'vitest'
import { useTaskList } from './useTaskList'

it.each([
  ['keeps its rows and repeats the failed page', true, 20, [1, 2, 2], 40],
  ['is emptied and starts again', false, 0, [1, 2, 1], 20],
])('%s after a later page fails', async (_, keepsRows, rowsLeft, asked, rowsAfter) => {
  const pages: number[] = []
  let list!: ReturnType<typeof useTaskList<number, { id: number }>>
  const app = createApp({
    setup() {
      list = useTaskList<number, { id: number }>(
        async ({ page, size }) => {
          pages.push(page)
          // Counts requests, not page numbers, so the retry succeeds even when it asks for page 2
          // again.
          if (pages.length === 2) throw { msg: '系统繁忙' }
          return { content: Array.from({ length: size }, (_, at) => page * 100 + at), total: 60 }
        },
        { toRow: id => ({ id }), isActive: () => true, keepsRows },
      )
      return () => undefined
    },
  })
  app.mount(document.createElement('div'))
  await list.record.reset()
  await list.record.loadMore()
  expect([list.record.list.length, list.record.error]).toEqual([rowsLeft, '系统繁忙'])
  await list.footer.value.retry()
  expect(pages).toEqual(asked)
  expect(list.record.list).toHaveLength(rowsAfter)
  app.unmount()
})
