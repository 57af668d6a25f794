import { expect, it, vi } from 'vitest'
import { useSubmit } from './useSubmit'

it('drops taps while the first runs, and takes the next one afterwards', async () => {
  let finish = (_: string) => {}
  const task = vi.fn((_text: string) => new Promise<string>(done => (finish = done)))
  const { submit, busy } = useSubmit(task)
  const first = submit('a')
  expect(busy.value).toBe(true)
  expect(await submit('b')).toBeUndefined()
  finish('saved')
  expect(await first).toBe('saved')
  expect(busy.value).toBe(false)
  void submit('c')
  expect(task.mock.calls).toEqual([['a'], ['c']])
})
