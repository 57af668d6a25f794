import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { clearStorage, setEstateInfoSync, setLoginInfoSync, setToken } from '@/qv-base/utils/store'
import SharedPage from './index.page.vue'

const authorityPath = 'GET /customer/customer-collaborate/user-authority'
let backend: ReturnType<typeof useBackend>

beforeEach(() => {
  backend = useBackend({
    'GET /customer/out/validate-link/T': { data: { status: 'valid', collaborateId: '37', estateId: '5' } },
    'GET /panke/out/focus/vor/list': { data: { show: true, allPoints: [{ id: '1', valueStr: '学区' }] } },
  })
  setToken('session')
  setLoginInfoSync({ userinfo: { id: '9' } as never })
  setEstateInfoSync({ id: '5' })
})
afterEach(() => {
  backend.end()
  clearStorage()
})

/** The record's own id is not the one that requests need. */
function open(link: string, record: object, authority: string) {
  const mappingList = [{ trace: 'aivoice', bid: '8' }]
  backend.answers['GET /customer/out/customer/detail/37'] = { data: { id: '4', mappingList, ...record } }
  backend.answers[authorityPath] = { data: { authority } }
  return mount(SharedPage, {}, `/qvapp-customer/share-detail/index${link}`)
}

it.each([
  ['the link', '?token=T&id=1', {}, ['1']],
  ['the record, whatever the link says', '?token=T&id=1', { vorId: '2' }, ['2']],
  ['nobody', '?token=T', {}, []],
])("asks for a colleague's right to the customer named by %s", async (_, link, record, asked) => {
  open(link, record, 'VIEW')
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/out/collaborate-view-log'))
  const requests = backend.requests.filter(({ method, path }) =>
    `${method} ${path}`.startsWith(authorityPath),
  )
  expect(requests.map(({ data }) => data.vorId)).toEqual(asked)
})

it.each([
  ['EDIT', ['评论', '备忘', '分享', '删除学区']],
  ['VIEW', ['评论', '分享']],
  ['NONE', []],
])('offers a colleague with the authority %s only what they may do', async (authority, offered) => {
  const { root, tap } = open('?token=T&id=1', {}, authority)
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/out/collaborate-view-log'))
  const named = (name: string) =>
    [...root.querySelectorAll('button')].some(
      one => (one.getAttribute('aria-label') ?? one.textContent.trim()) === name,
    )
  await tap('关注点')
  await vi.waitFor(() => expect(root.textContent).toContain('“学区”'))
  expect(['评论', '备忘', '分享', '删除学区'].filter(named)).toEqual(offered)
})
