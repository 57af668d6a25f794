import { expect, it, vi } from 'vitest'
import { useRowSubmit, useSubmit } from './useSubmit'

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

it('runs the tasks of different rows side by side, and drops a second tap on a row, even after a reload', async () => {
  const finish: (() => void)[] = []
  const task = vi.fn((_row: { id: string }) => new Promise<void>(done => finish.push(done)))
  const { submit, busy } = useRowSubmit(task, 'id')
  const sent = ['1', '2', '1'].map(id => submit({ id }))
  expect(task.mock.calls).toEqual([[{ id: '1' }], [{ id: '2' }]])
  finish[0]()
  await sent[0]
  expect(busy.value).toBe(true)
  finish[1]()
  await sent[1]
  expect(busy.value).toBe(false)
})
