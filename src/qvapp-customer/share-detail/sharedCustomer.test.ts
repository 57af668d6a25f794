/*
 * Mounts the shared customer page against a simulated backend and checks what a viewer sees, may
 * do and asks of the server. The stored session and project place the viewer in the link's
 * project, so the authority answer decides between member, reader and guest. The helper open fills
 * in the record and that answer before it mounts. One case mounts two components alone under a
 * given viewer instead of the page.
 */
import { h, ref } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import CustomerProfiling from '@/components/customer/overview/CustomerProfiling.vue'
import { provideCustomerView } from '@/composables/useCustomerView'
import { events } from '@/platform/events'
import * as pages from '@/platform/pages'
import { hidePage, showPage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import {
  clearStorage,
  setEstateInfoSync,
  setLoginInfoSync,
  setRoleInfoSync,
  setToken,
} from '@/qv-base/utils/store'
import ScoreCalibration from '../score/ScoreCalibration.vue'
import SharedPage from './index.page.vue'

const authorityPath = 'GET /customer/customer-collaborate/user-authority'
let backend: ReturnType<typeof useBackend>

beforeEach(() => {
  // Estate '5' is also the stored project below; with another one the page would take the viewer
  // for a guest and ask for no authority.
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
  // The record's id '4', the mapped '8' and the link's '1' all differ, so a mix-up shows in the
  // requests.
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
  // The view record is the last step of the page's start, so an authority request would have been
  // sent by now; without this wait the case that expects none could pass too early.
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/out/collaborate-view-log'))
  const requests = backend.requests.filter(({ method, path }) =>
    `${method} ${path}`.startsWith(authorityPath),
  )
  expect(requests.map(({ data }) => data.vorId)).toEqual(asked)
})

it.each([
  ['member', true],
  ['reader', false],
] as const)(
  'lets a manager who is a %s hear the recordings, and correct a score (%s)',
  async (viewer, mayEdit) => {
    setRoleInfoSync({ estateRole: { roleCode: 'salerAdmin', roleName: '' } })
    backend.answers['GET /customer/customer/detail/sketch'] = { data: { sketch: '三口之家' } }
    // Counts the opened pages without opening one; the stub is restored even if the test fails.
    const openPage = vi.spyOn(pages, 'openPage').mockImplementation((async () => ({ ok: true })) as never)
    onTestFinished(() => openPage.mockRestore())
    const { root, tap } = mount({
      setup() {
        provideCustomerView(ref(viewer))
        return () => [h(ScoreCalibration), h(CustomerProfiling, { visible: true, vorId: '1', audioId: '7' })]
      },
    })
    await tap('查看录音原文')
    await vi.waitFor(() => expect(openPage).toHaveBeenCalledOnce())
    expect(root.textContent.includes('人工校准')).toBe(mayEdit)
  },
)

it.each([
  ['EDIT', ['评论', '备忘', '分享', '删除学区']],
  ['VIEW', ['评论', '分享']],
  ['NONE', []],
])('offers a colleague with the authority %s only what they may do', async (authority, offered) => {
  const { root, tap } = open('?token=T&id=1', {}, authority)
  // Buttons are read only after the viewer is settled; until then the page offers what a guest
  // gets.
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/out/collaborate-view-log'))
  const named = (name: string) =>
    [...root.querySelectorAll('button')].some(
      one => (one.getAttribute('aria-label') ?? one.textContent.trim()) === name,
    )
  await tap('关注点')
  await vi.waitFor(() => expect(root.textContent).toContain('“学区”'))
  // filter keeps the order of this list, so the comparison doesn't depend on the order in the
  // page.
  expect(['评论', '备忘', '分享', '删除学区'].filter(named)).toEqual(offered)
})

it('shows and shares what was corrected on the page or on one above it', async () => {
  backend.answers[authorityPath] = { data: { authority: 'EDIT' } }
  // Each letter marks one state of the server: 'B' gives 客户B, 画像B, 概览B and 分享B, spread over three
  // separate requests.
  const store = (level: string) => {
    const tags = [{ fieldId: '1', tagName: '意向', tagValue: `画像${level}` }]
    const record = { vorId: '1', cusName: `客户${level}`, tagClassList: [{ name: '需求', tags }] }
    const copied = [{ fieldName: '意向', fieldValue: `分享${level}`, hasShow: 1 }]
    backend.answers['GET /customer/out/customer/detail/37'] = { data: record }
    backend.answers['GET /customer/customer/sketch'] = { data: { sketch: `概览${level}` } }
    backend.answers['GET /customer/customer/copy-tag'] = { data: copied }
  }
  store('A')
  const { page, root, tap } = mount(SharedPage, {}, '/qvapp-customer/share-detail/index?token=T&id=1')
  async function sees(level: string) {
    const texts = ['客户', '画像', '概览'].map(part => expect.stringContaining(part + level))
    // The same page text is matched against three patterns at once, so all must hold at the same
    // moment and a failure names the missing one.
    await vi.waitFor(() => expect(texts.map(() => root.textContent)).toEqual(texts))
    await tap('分享')
    await vi.waitFor(() => expect(root.textContent).toContain(`分享${level}`))
    await tap('关闭')
  }
  await sees('A')
  store('B')
  events.emit('sellingPointReach')
  await sees('B')
  hidePage(page)
  // The new state arrives while the page is hidden, so seeing it proves that showing the page
  // requests again.
  store('C')
  showPage(page)
  await sees('C')
  hidePage(page)
  // An expired link leaves the opened customer in place: useSharedLink returns its earlier
  // outcome, so C stays.
  backend.answers['GET /customer/out/validate-link/T'] = { data: { status: 'expired' } }
  showPage(page)
  await sees('C')
})
