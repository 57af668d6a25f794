import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { storage } from '@/platform/storage'
import { AppConfig } from '@/config/baseUrl'
import { useBackend } from '../testing/backend'
import { getToken, setThirdAuthProjectInfo, setThirdResoureTag, setToken } from '../utils/store'
import { dataOf, listOf } from './dataOf'
import { GET, POST, type HttpRequestOptions } from './http'
import { serviceGet } from './serviceRequest'

let backend: ReturnType<typeof useBackend>
const expired = vi.fn()
events.on('sessionExpired', expired)

beforeEach(() => {
  storage.clear()
  expired.mockClear()
  backend = useBackend({
    'GET /refused': { code: '500', msg: '不行', data: 7 },
    'GET /silent': { code: 1 },
    'GET /broken': { code: 502, msg: 'No message available' },
    'GET /gone': new Error('request:fail abort'),
    'GET /slow': { status: 504, code: undefined },
    'GET /ended': { status: 401, msg: '请重新登录' },
    'POST /login': { data: 'T' },
  })
})
afterEach(() => backend.end())

it('drops what is empty, joins lists of a query and tells who is asking', async () => {
  setToken('T')
  await GET({
    url: '/list',
    params: { ids: [1, 2], name: '', none: null, page: 0, on: false },
    header: { a: 'b' },
  })
  await POST({ url: '/save?x=1', params: { ids: [1, 2], name: '' }, isFormatParams: false })
  const [list, save] = backend.requests
  expect(list.data).toEqual({ ids: '1,2', page: 0, on: false })
  expect(list.header).toMatchObject({ a: 'b', 'X-Auth-Token': 'T', 'X-Platform-Client': 'vorane' })
  expect(list.header).not.toHaveProperty('Authorization')
  expect(save.data).toEqual({ ids: [1, 2], name: '' })
  expect(save.url).toMatch(/\/save\?x=1&_t=\d+$/)
})

it.each([500, 504])('takes no empty body with status %i for data', async status => {
  backend.answers['GET /slow'] = { status, code: undefined }
  const answer = await GET({ url: '/slow', isReject: false })
  expect(() => dataOf(answer)).toThrow()
  backend.answers['GET /slow'] = { status, code: undefined, msg: '系统维护中' }
  await GET({ url: '/slow', isReject: false })
  expect(backend.toasts.at(-1)).toBe('系统维护中')
})

it('names the outside project while the session came from outside', async () => {
  setToken('T')
  setThirdResoureTag(true)
  setThirdAuthProjectInfo('P')
  await GET({ url: '/list' })
  expect(backend.requests[0].header).toMatchObject({ Authorization: 'Bearer T', 'X-Project': 'P' })
})

it.each<[string, HttpRequestOptions, 'resolves' | 'rejects', object, string[]]>([
  ['a refusal', { url: '/refused' }, 'rejects', { code: '500', data: 7 }, ['不行']],
  ['a refusal that resolves', { url: '/refused', isReject: false }, 'resolves', { code: '500' }, ['不行']],
  ['a refusal without a word', { url: '/silent' }, 'rejects', { code: 1 }, ['网络开小差～']],
  [
    'a text for developers',
    { url: '/broken' },
    'rejects',
    { code: 502, msg: '', devMsg: 'No message available' },
    ['加载失败'],
  ],
  ['a quiet refusal', { url: '/refused', isShowToast: 'none' }, 'rejects', { code: '500' }, []],
  ['no answer', { url: '/gone' }, 'rejects', { code: '-88', msg: '网络开小差～' }, ['网络开小差～']],
  [
    'a gateway that did not wait for the server',
    { url: '/slow' },
    'rejects',
    { code: '-88' },
    ['网络开小差～'],
  ],
  ['an announced success', { url: '/fine', isShowToast: 'success' }, 'resolves', { code: '0' }, ['请求成功']],
  ['a wrong option', { url: '/fine', isShowToast: 'loud' as any }, 'resolves', { code: '0' }, []],
])('settles %s', async (_, options, way, answer, toasts) => {
  const outcome = GET({ ...options, isShowLoading: true })
  expect(backend.isLoading()).toBe(true)
  await (way === 'rejects' ? expect(outcome).rejects : expect(outcome).resolves).toMatchObject(answer)
  expect(backend.isLoading()).toBe(false)
  expect(backend.toasts).toEqual(toasts)
})

it('keeps the token of a login, and of a login only', async () => {
  await POST({ url: '/login' })
  expect(getToken()).toBe('')
  await POST({ url: '/login', params: { _LOGIN_TAG: true, username: 'a' } })
  expect(getToken()).toBe('T')
  expect(backend.requests[1].data).toEqual({ username: 'a' })
})

it('ends the session at 401, but not for a late answer to an earlier one', async () => {
  setToken('old')
  const late = GET({ url: '/ended' })
  setToken('new')
  await expect(late).rejects.toMatchObject({ code: 401, error: 'token失效' })
  expect(expired).not.toHaveBeenCalled()
  await expect(GET({ url: '/ended' })).rejects.toMatchObject({ code: 401 })
  expect(expired).toHaveBeenCalledWith('请重新登录')
})

it.each(['@other.net/x', '.other.net/x', ':81/x'])('never takes the token to another host: %s', async url => {
  await expect(GET({ url })).rejects.toMatchObject({ code: '-88' })
  expect(backend.requests).toEqual([])
})

it('takes the base that is asked for, else the main one', async () => {
  await GET({ url: '/a', serverKey: 'oss' })
  await GET({ url: '/a', serverKey: 'nobody' })
  expect(backend.requests.map(({ url }) => url.replace(/\?.*/, ''))).toEqual([
    `${AppConfig.oss}/a`,
    `${AppConfig.vorane}/a`,
  ])
})

it('hands a task to callers with callbacks', async () => {
  const fail = vi.fn()
  const success = vi.fn()
  expect(GET({ url: '/refused', primitive: true, fail, success }).abort).toBeTypeOf('function')
  GET({ url: '/fine', primitive: true, fail, success })
  await vi.waitFor(() => expect(success).toHaveBeenCalledTimes(1))
  expect(fail).toHaveBeenCalledWith(expect.objectContaining({ code: '500' }))
})

it('never rejects through serviceGet', async () => {
  expect(await serviceGet({ url: '/a' })).toMatchObject({ error: undefined, data: {}, result: { code: '0' } })
  expect(await serviceGet({ service: '/x', prefix: '/y', url: '/a' })).toMatchObject({ data: {} })
  expect(await serviceGet({ service: '', url: '/refused' })).toMatchObject({
    error: { code: '500' },
    data: undefined,
  })
  const offline = await serviceGet({ service: '', url: '/gone' })
  expect(offline.error.msg, 'words for people').toBe('网络开小差～')
  expect(backend.paths()).toEqual(['GET /ai-voice/a', 'GET /x/a', 'GET /refused', 'GET /gone'])
})

it.each([
  ['null', null, []],
  ['no data', undefined, []],
  ['a record', { id: 1 }, []],
  ['an empty list', [], []],
  ['rows and a null', [{ id: 1 }, null], [{ id: 1 }]],
])('reads a list from a service that answers %s', async (_, data, rows) => {
  backend.answers['GET /rows'] = { data }
  expect(listOf(dataOf(await serviceGet<{ id: number }[]>({ service: '', url: '/rows' })))).toEqual(rows)
})

it('drops null records at any depth and keeps the gaps of a series', async () => {
  backend.answers['GET /report'] = {
    data: {
      content: [null, { id: 1, notes: [{ id: 2 }, null, { id: 3 }], tags: [null] }],
      series: [3, null, 5],
    },
  }
  expect((await GET({ url: '/report' })).data).toEqual({
    content: [{ id: 1, notes: [{ id: 2 }, { id: 3 }], tags: [] }],
    series: [3, null, 5],
  })
})
