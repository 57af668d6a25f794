/*
 * Mounts the sharing popup against a stubbed backend and drives it by taps, checking the shared
 * link, the list of collaborators and invitations. The common setup answers the link request
 * alone, so each test sets the answer for the sharing record before it mounts the popup. Some
 * tests swap that answer later to play a retry, or hold an answer back in an unresolved promise to
 * fix the order of events. Results are read from the rendered text, the toasts, the recorded
 * requests and mocks.
 */
import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ShareCustomerPopup from './ShareCustomerPopup.vue'

const config = '/customer/customer-collaborate/config'
/**
 * One mock serves all tests. Its calls are cleared before each, or `toHaveBeenCalledOnce` would
 * also count the shares of earlier tests.
 */
const share = vi.fn(async () => {})
let backend: ReturnType<typeof useBackend>
let putBack: () => void
beforeEach(() => {
  share.mockClear()
  backend = useBackend({ 'POST /customer/customer-collaborate/37/link': { data: 'https://app.test/link' } })
  putBack = standIn('share', { share })
})
afterEach(() => {
  putBack()
  backend.end()
})

const open = (props: Record<string, unknown>) =>
  mount(ShareCustomerPopup, { userInfo: { vorId: '1' }, ...props })

it('waits for the sharing record before it shares the link', async () => {
  let answer = (_: object) => {}
  // `answer` becomes the promise's resolver only once the request is made; until it is called, the
  // record counts as still loading, so the tap below comes too early on purpose.
  backend.answers[`GET ${config}`] = () => new Promise(resolve => (answer = resolve))
  const { root, tap } = open({ visible: true })
  await tap('分享到微信')
  expect(root.textContent).not.toContain('开启链接分享')
  answer({ data: { id: '37', linkSwitch: 1 } })
  await vi.waitFor(() => expect(share).toHaveBeenCalledOnce())
})

it('neither shares nor switches on a link whose record did not load', async () => {
  backend.answers[`GET ${config}`] = { code: '500', msg: '服务繁忙' }
  const { root, tap } = open({ visible: true })
  await tap('分享到微信')
  // Comparing the whole list also proves that no toast of success came between or after the two
  // failures.
  await vi.waitFor(() => expect(backend.toasts).toEqual(['服务繁忙', '服务繁忙']))
  // Lets Vue render what the failure changed; otherwise the negative check could pass on outdated
  // text.
  await nextTick()
  expect(root.textContent).not.toContain('开启链接分享')
})

it('opens a link to collaborators, as it says, although the former one was public', async () => {
  // The former link has visibility 2 and expiry 0. The request below must carry 0 and 7, so
  // neither value may be taken over from the record.
  backend.answers[`GET ${config}`] = { data: { id: '37', linkSwitch: 0, linkVisibility: 2, linkExpire: 0 } }
  const { root, tap } = open({ visible: true })
  await tap('分享到微信')
  await expect.poll(() => root.textContent).toContain('开启后协作者将通过链接查看')
  await tap('确认')
  await expect.poll(() => backend.toasts).toEqual(['链接已开启'])
  expect(backend.requests.at(-1)!.data).toEqual({ id: '37', linkSwitch: 1, linkVisibility: 0, linkExpire: 7 })
})

it('lists the collaborators once a second try has loaded the sharing record', async () => {
  backend.answers[`GET ${config}`] = { code: '500' }
  const { root, tap } = open({ listing: true })
  const shows = (text: string) => vi.waitFor(() => expect(root.textContent).toContain(text))
  await shows('协作者加载失败')
  // Both answers must be in place before the tap, because the retry sends its requests at once.
  backend.answers[`GET ${config}`] = { data: { id: '37', status: 1 } }
  backend.answers['GET /customer/customer-collaborate/members'] = {
    data: [{ id: '71', userId: '9002', name: '周宁', authority: 'VIEW' }],
  }
  await tap('重')
  await shows('周宁')
})

it('invites the chosen colleagues although the sharing record loads late, and the list of members does not', async () => {
  backend.answers[`GET ${config}`] = { code: '500' }
  backend.answers['GET /customer/customer-collaborate/v2/project-member'] = {
    data: [{ id: '9002', name: '周宁' }],
  }
  const { tap } = open({ choosing: true })
  await tap('周宁')
  await tap('下一步')
  backend.answers[`GET ${config}`] = { data: { id: '37', status: 1 } }
  // This list never arrives, so an invitation that waited for it would never be sent and the last
  // check would time out.
  backend.answers['GET /customer/customer-collaborate/members'] = () => new Promise(() => {})
  await tap('提交')
  // Undefined until a POST has gone out; the match then fails and `waitFor` tries again.
  const sent = () => backend.requests.find(({ method }) => method === 'POST')?.data
  await vi.waitFor(() => expect(sent()).toMatchObject({ collaborateId: '37', members: [{ userId: '9002' }] }))
})

it('an invitation that was closed while it was sent leaves the next one open, and the list shows who came', async () => {
  let answer = (_: object) => {}
  Object.assign(backend.answers, {
    [`GET ${config}`]: { data: { id: '37', status: 1 } },
    'GET /customer/customer-collaborate/v2/project-member': { data: [{ id: '9002', name: '周宁' }] },
    'POST /customer/customer-collaborate/members': () => new Promise(resolve => (answer = resolve)),
  })
  const members = 'GET /customer/customer-collaborate/members'
  backend.answers[members] = { data: [] }
  const putBack = standIn('dialogs', { ask: async () => true })
  onTestFinished(putBack)
  const membersChange = vi.fn()
  const { root, tap } = open({ listing: true, choosing: true, onMembersChange: membersChange })
  // A closing dialog stays in the document while it animates out, so it is excluded by its class.
  // The query runs anew on each call, since reopening may create another textarea.
  const comment = () =>
    root.querySelector<HTMLTextAreaElement>('[role=dialog]:not(.panel-leave-active) textarea')
  await tap('周宁')
  await tap('下一步')
  await tap('提交')
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/customer-collaborate/members'))
  comment()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(() => expect(comment()).toBeNull())

  await tap('下一步')
  await vi.waitFor(() => expect(comment()).not.toBeNull())
  await typeInto(comment(), '一起跟进')
  // Changed before the invitation is answered, so that a list read again after the success holds
  // one member.
  backend.answers[members] = { data: [{ id: '1', userId: '9002', name: '周宁', authority: 'EDIT' }] }
  answer({})
  await vi.waitFor(() => expect(backend.toasts).toEqual(['邀请成功']))
  await expect.poll(() => root.textContent).toContain('协作者（1）')
  // The typed text survives only if the late answer neither closed nor reset the second
  // invitation.
  expect([comment()?.value, membersChange.mock.calls.length]).toEqual(['一起跟进', 1])
})
