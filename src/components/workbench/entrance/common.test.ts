/*
 * Checks where configured entrances lead, which of them open and when their click is recorded. The
 * mocks of openPage and servicePost are shared by the tests, so their calls are cleared before
 * each one. The user and the estate are stored anew each time, and storage and edition are set
 * back afterwards, so that no token or edition carries over.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { provideEditionTest } from '@/config/baseUrl'
import { isMasked } from '@/platform/masked'
import { standIn } from '@/platform/phone'
import { setEstateInfoSync, setLoginInfoSync, setToken, clearStorage } from '@/qv-base/utils/store'
import { entrancePath, openEntrance, type EntranceSource } from './common'

/**
 * Vitest moves vi.mock above the imports, so the mock that its factory uses has to be hoisted too;
 * a plain const would not be set yet.
 */
const opened = vi.hoisted(() => vi.fn(async () => ({ ok: true })))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), openPage: opened }))
const post = vi.hoisted(() => vi.fn(async () => ({ error: undefined })))
vi.mock('@/qv-base/http/serviceRequest', async original => ({
  ...(await original<object>()),
  servicePost: post,
}))

beforeEach(() => {
  setLoginInfoSync({ userinfo: { id: '1', phone: '13800000001' }, tenant: { id: 't1' } } as never)
  setEstateInfoSync({ id: 'e1' })
  opened.mockClear()
  post.mockClear()
})
afterEach(() => {
  clearStorage()
  provideEditionTest(() => false)
})

describe('where an entrance leads', () => {
  // A value in params replaces the one of the same name in the path, so x=1 becomes x=2. A
  // placeholder without a value stays as written, text that isn't JSON leaves the path alone, and
  // the name joins the query only for the type GROUP.
  it.each([
    [{ path: '/pages/a/index?x=1', params: '{"x":2,"y":3}' }, '/pages/a/index?x=2&y=3'],
    [{ path: '/a?next=b=c==', params: '{"y":1}' }, '/a?next=b%3Dc%3D%3D&y=1'],
    [{ path: '/a?p={cfg_phone}&q={cfg_none}' }, '/a?p=13800000001&q={cfg_none}'],
    [{ path: '/a', params: '{"role":"{cfg_role_code}"}' }, '/a?role=supperAdmin'],
    [
      { path: '/a', type: 'GROUP', preset: 2, bizId: 'b', name: '周报' },
      '/a?preset=2&bizId=b&name=%E5%91%A8%E6%8A%A5',
    ],
    [{ path: '/a', params: '{"name":"%E5%91%A8%26","rate":"5%"}' }, '/a?name=%E5%91%A8%26&rate=5%25'],
    [{ path: '/a?x=1', params: 'no json' }, '/a?x=1'],
    [{ path: '/a', name: '开始接待' }, '/a'],
  ])('%j', (entrance, path) => {
    expect(entrancePath(entrance)).toBe(path)
  })

  it('is the other badge line where the user works with it', () => {
    provideEditionTest(() => true)
    const lunex = '/qvapp-lunex-card/pages/start-reception/index?source=customer'
    // Each is known by another sign: the name without its space, the code in any case, and the
    // path without its query.
    for (const entrance of [
      { name: '开始 接诊' },
      { code: 'startReception' },
      { path: '/qvapp-aicard/receive/index?a=1' },
    ])
      expect(entrancePath(entrance)).toBe(lunex)
    expect(entrancePath({ path: '/a', name: '周报' })).toBe('/a')
  })
})

// A refused route ends openEntrance before a page opens or a click is posted, so both lists of
// calls stay empty, even for an entrance of the servers.
it.each<EntranceSource>(['server', 'trustedPage', 'outside'])(
  'an entrance of %s never replaces the session',
  async source => {
    const entrance = { id: '7', path: '/pages/third/index', params: '{"access_token":"x"}' }
    await openEntrance(entrance, null, '', source)
    expect([opened.mock.calls, post.mock.calls]).toEqual([[], []])
  },
)

describe('web entrances', () => {
  const web = (entrance: object, source?: EntranceSource) =>
    openEntrance({ id: '7', ...entrance }, null, '', source)
  // The web address travels encoded in the url query of the opened route. This reads the first
  // call only, so a test that opens twice has to clear the mock in between.
  const address = () => decodeURIComponent((opened.mock.calls[0] as unknown as string[])[0].split('?url=')[1])

  it('carry the token, but not to another host that a web page named', async () => {
    setToken('secret')
    await web({ path: 'https://a.cn/x?y=1' })
    expect(address()).toBe('https://a.cn/x?y=1&token=secret')
    expect(post).toHaveBeenCalledWith(expect.objectContaining({ url: '/app/page-config/config/click:7' }))
    opened.mockClear()
    await web({ path: 'https://a.cn/x' }, 'outside')
    expect(address()).toBe('https://a.cn/x')
  })

  it('ask for their address under the loading view, and open and record nothing without one', async () => {
    let data: unknown = 'https://b.cn'
    const covered: boolean[] = []
    const restore = standIn('http', {
      // Notes whether the loading view is up while the request runs, and answers with whatever
      // data holds at that moment.
      send: async () => (covered.push(isMasked()), { status: 200, data: { data } }),
    })
    await web({ path: 'https://a.cn/x?isRequest=1' })
    expect([address(), covered]).toEqual(['https://b.cn', [true]])
    // An empty address counts as a failure: webAddress gives undefined, and openEntrance returns
    // before it records the click.
    data = ''
    opened.mockClear()
    post.mockClear()
    await web({ path: 'https://a.cn/x?isRequest=1' })
    expect(opened).not.toHaveBeenCalled()
    expect(post).not.toHaveBeenCalled()
    restore()
  })
})
