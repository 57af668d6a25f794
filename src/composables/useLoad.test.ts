/*
 * Checks what useLoad shows for different outcomes of a request, and which request wins when two
 * overlap. The requests are plain functions that resolve or reject as told, so no server takes
 * part. Each load resolves to whether its response was applied; status, data and error are then
 * read from the returned state. The later tests lead one state through several loads, refreshes
 * and retries, where each step builds on the one before.
 */
import { expect, it, vi } from 'vitest'
import { useLoad } from './useLoad'

const row = { name: '林晓' }
const resolves = (value: unknown) => async () => value
const rejects = (thrown: unknown) => () => Promise.reject(thrown)

// Zero counts as data, because only null, [] and {} are empty by default. Null comes out as
// undefined, while an empty list or object stays in data beside the status "empty".
it.each([
  ['an envelope', resolves({ code: '0', msg: '', data: row }), 'ready', row, ''],
  ['a service response', resolves({ error: undefined, data: row, result: {} }), 'ready', row, ''],
  ['plain data', resolves(row), 'ready', row, ''],
  ['a count of zero', resolves({ code: 0, data: 0 }), 'ready', 0, ''],
  ['null data', resolves({ code: 0, msg: '', data: null }), 'empty', undefined, ''],
  ['an empty list', resolves([]), 'empty', [], ''],
  ['a service response without data', resolves({ error: undefined, data: {}, result: {} }), 'empty', {}, ''],
  ['a rejection', rejects({ code: 400, msg: '客户不存在' }), 'failed', undefined, '客户不存在'],
  ['a resolved refusal', resolves({ code: 400, msg: '无权限', data: row }), 'failed', undefined, '无权限'],
  ['a service error', resolves({ error: { msg: '无权限' }, result: {} }), 'failed', undefined, '无权限'],
  ['a wordless service error', resolves({ error: null, result: {} }), 'failed', undefined, '加载失败'],
  ['a bug', rejects(new TypeError('Cannot read properties of null')), 'failed', undefined, '加载失败'],
])('handles %s', async (_, request, status, data, error) => {
  const state = useLoad<unknown>(request)
  expect(state.status).toBe('loading')
  expect(await state.load()).toBe(status !== 'failed')
  expect(state).toMatchObject({ status, data, error, loading: false })
})

it.each([
  [{ code: '404', msg: '来访单不存在' }, true],
  [{ code: '400', msg: '客户不存在或已被删除' }, true],
  [{ code: 403, msg: '无权限' }, true],
  [{ code: '500', msg: '服务繁忙' }, false],
  [new Error('offline'), false],
])('tells a refusal from a failure: %o', async (thrown, isRefused) => {
  const state = useLoad(rejects(thrown))
  await state.load()
  expect(state.isRefused).toBe(isRefused)
})

it('ignores an older response that arrives last', async () => {
  const pending = new Map<string, (name: string) => void>()
  const onLoaded = vi.fn()
  const state = useLoad((id: string) => new Promise<string>(done => pending.set(id, done)), { onLoaded })
  const [older, newer] = [state.load('a'), state.load('b')]
  // The answer for b is applied first. The one for a then finds that a newer request has begun, so
  // it returns false before it reaches onLoaded or the data.
  pending.get('b')!('new')
  pending.get('a')!('old')
  expect([await older, await newer, state.data]).toEqual([false, true, 'new'])
  expect(onLoaded.mock.calls).toEqual([['new']])
})

it('keeps the data through a failed refresh, but not through a failed load of another record', async () => {
  const request = vi.fn(async (id: string) => ({ id }))
  const state = useLoad(request)
  await state.load('a')
  request.mockRejectedValue({ msg: '服务繁忙' })
  await state.refresh()
  // Data goes before an error in the status, so after a failed refresh only the message tells of
  // the failure.
  expect(state).toMatchObject({ status: 'ready', data: { id: 'a' }, error: '服务繁忙' })
  await state.load('b')
  expect(state.status).toBe('failed')

  request.mockImplementation(async id => ({ id }))
  const retry = state.retry()
  expect(state.status).toBe('loading')
  await retry
  expect(state).toMatchObject({ status: 'ready', data: { id: 'b' }, error: '' })
})

it('makes the first choice once for each load, whatever is read again', async () => {
  const onFirstLoaded = vi.fn()
  const request = vi.fn(async (id: string) => id)
  const state = useLoad(request, { onFirstLoaded })
  // A failed load doesn't use up the first choice, so the retry still makes it for a. The refresh
  // doesn't repeat it, and loading b allows it anew.
  request.mockRejectedValueOnce({ msg: '服务繁忙' })
  await state.load('a')
  await state.retry()
  await state.refresh()
  await state.load('b')
  expect(onFirstLoaded.mock.calls).toEqual([['a'], ['b']])
})
