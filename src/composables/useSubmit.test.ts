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

it('stays locked after a success only, with `once`', async () => {
  const answers = [() => false, () => Promise.reject(new Error('offline')), () => true, () => true]
  const task = vi.fn((): boolean | Promise<boolean> => answers[task.mock.calls.length - 1]())
  const { submit, busy } = useSubmit(task, { once: true })
  const seen = []
  for (let tap = 0; tap < 4; tap++) seen.push([await submit(), busy.value])
  expect(seen).toEqual([
    [false, false],
    [undefined, false],
    [true, true],
    [undefined, true],
  ])
  expect(task).toHaveBeenCalledTimes(3)
})
