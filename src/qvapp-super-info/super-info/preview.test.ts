/*
 * Drives the message preview page against a fake backend and checks which number it sends to, when
 * it offers sending and what happens after a failure. Several handlers keep their answer back
 * until the test calls respond, so that the page can be examined while a request is under way. The
 * last cases check that a message whose answer was lost is not sent twice.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Preview from './preview.page.vue'

vi.mock('@/composables/goBackOrHome')

// The customer's number arrives while the question is open. The question must not change under the
// user's hands; the loaded number is used only after it is cancelled and sending is tapped again.
it('asks for the whole number when the customer has not loaded, also once the number arrives', async () => {
  let respond = () => {}
  const backend = useBackend({
    'GET /customer/customer/detail/7': () =>
      new Promise(done => (respond = () => done({ data: { cusName: '林晓', cusPhone: '13812346620' } }))),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Preview, {}, '?vorId=7&todoId=3')

  await tap('立即发送短信')
  const question = () => root.querySelector('.complete-phone')!.innerHTML
  const asked = question()
  expect(root.querySelectorAll('.complete-phone input')).toHaveLength(0)
  respond()
  // A timer runs after the pending promise callbacks, so the page has had its chance to react
  // before the comparison.
  await new Promise(done => setTimeout(done))
  expect(question()).toBe(asked)

  await tap('取消')
  await tap('立即发送短信')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['发送成功']))
  expect(backend.requests.at(-1)!.data).toMatchObject({ customerPhone: '13812346620', todoId: '3' })
})

// With isDone=1 the word 发送 may not appear at all; without it the send button does.
it('offers to send no message that is finished', () => {
  onTestFinished(useBackend().end)
  expect(mount(Preview, {}, '?vorId=7&todoId=3&isDone=1').root.textContent).not.toContain('发送')
  expect(mount(Preview, {}, '?vorId=7&todoId=3').root.textContent).toContain('立即发送短信')
})

// The first send is refused by the service, and the second must carry the typed number without it
// being entered again.
it('keeps a typed number until it has sent the message, and leaves then', async () => {
  let respond = (_: object) => {}
  const backend = useBackend({
    'POST /marketing/departure/follow/content/send/message': () => new Promise(done => (respond = done)),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Preview, {}, '?vorId=7&todoId=3')
  await tap('立即发送短信')
  await tap('修改手机号')
  await typeInto(root.querySelector('.whole'), '13812346620')
  const sent = () =>
    backend.requests.filter(({ path }) => path.endsWith('send/message')).map(({ data }) => data)
  await tap('发送')
  await vi.waitFor(() => expect(sent()).toHaveLength(1))
  respond({ code: '400', msg: '短信余额不足' })
  await vi.waitFor(() => expect(backend.toasts).toEqual(['短信余额不足']))
  await tap('发送')
  await vi.waitFor(() => expect(sent()).toHaveLength(2))
  expect(sent()[1]).toMatchObject({ customerPhone: '13812346620' })
  // The number field stays locked while the second send has no answer yet.
  expect(root.querySelector('.whole')!.closest('[inert]')).toBeTruthy()
  respond({ data: true })
  // Waits up to three seconds, longer than vitest's default of one, to allow for a delay before
  // the page is left.
  await vi.waitFor(() => expect(goBackOrHome).toHaveBeenCalledOnce(), 3000)
})

// The stored record decides: UNKNOWN for this content counts as sent, while FAIL or no record
// calls for another send. The SUCCESS row belongs to content 3 and must not be taken for content
// 4.
it.each([
  ['once, though its answer was lost', [{ contentId: '4', sendStatus: 'UNKNOWN' }], 1],
  ['again after it has failed', [{ contentId: '4', sendStatus: 'FAIL' }], 2],
  ['again when it never arrived', [], 2],
])('sends the message %s', async (_, stored, messages) => {
  const rows: object[] = [{ contentId: '3', sendStatus: 'SUCCESS' }]
  let sent = 0
  const backend = useBackend({
    'GET /customer/customer/detail/7': { data: { cusPhone: '13812346620' } },
    'POST /marketing/departure/follow/message/page': () => ({ data: { content: [...rows] } }),
    'POST /marketing/departure/follow/content/send/message': () => {
      // The record is added before the first send fails, so the page can find it when it looks the
      // message up.
      rows.push(...stored)
      return sent++ ? {} : new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { tap } = mount(Preview, {}, '?vorId=7&todoId=3&contentId=4')
  await vi.waitFor(() => expect(backend.requests).toHaveLength(2))
  // The requests have only been made at this point; this turn lets their answers reach the page
  // before the first tap.
  await new Promise(done => setTimeout(done))
  for (let tapped = 1; tapped <= messages; tapped++) {
    await tap('立即发送短信')
    // Empty toasts are left out, so each tap must add exactly one visible message.
    await vi.waitFor(() => expect(backend.toasts.filter(Boolean)).toHaveLength(tapped))
  }
  expect([sent, backend.toasts.at(-1)]).toEqual([messages, '发送成功'])
})
