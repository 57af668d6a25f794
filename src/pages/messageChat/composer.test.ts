/*
 * Checks what becomes of a text in the message composer when its chat is left, opened a second
 * time or fails to send, and whom a mention notifies. The composers are mounted with the same
 * conversation ID, so they share one draft, and mounting a further one shows what was kept. The
 * last test also needs a group, its member list and the staff tree from the backend.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { h, nextTick } from 'vue'
import PageLayout from '@/components/page/PageLayout.vue'
import { hasInput } from '@/composables/forms'
import { hidePage, showPage } from '@/platform/pages/stack'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import MessageComposer from './components/MessageComposer.vue'

// Without a layout no row is in view.
vi.mock('@/components/chat/ScrollRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(row => slots.default({ row })),
}))

const props = {
  placeholder: '',
  conversationID: 'C2Cim1',
  memberCount: 0,
  sendText: () => Promise.resolve(true),
  onRecorded() {},
}
const fieldOf = ({ root }: { root: HTMLElement }) => root.querySelector('textarea')!
// The conversation is the same in all tests, so a draft left behind would fill the next test's
// field.
afterEach(() => storage.clear())

it('lets the user leave without a warning, as the text is kept', async () => {
  const chat = mount({ render: () => h(PageLayout, null, () => h(MessageComposer, props)) })
  await typeInto(fieldOf(chat), '下午三点带看')
  expect(hasInput()).toBe(false)
})

it('forgets a draft that was sent from the same chat, opened again by a push', async () => {
  const open = () => mount(MessageComposer, props)
  const below = open()
  await typeInto(fieldOf(below), '下午三点带看')
  hidePage(below.page)

  const above = open()
  expect(fieldOf(above).value).toBe('下午三点带看')
  await above.tap('发送')
  above.unmount()
  // The lower composer still held the text when it was hidden. It has to notice on being shown
  // that the draft is gone.
  showPage(below.page)
  await nextTick()
  expect(fieldOf(below).value).toBe('')
  below.unmount()
  // A fresh composer proves that the draft itself was removed, and that the lower one did not
  // write it back when it unmounted.
  expect(fieldOf(open()).value).toBe('')
})

it('keeps a text that could not be sent after its chat was left', async () => {
  let refuse = () => {}
  // `refuse` does nothing until `sendText` has been called, so the tap on send has to come before
  // it.
  const sendText = () => new Promise(done => (refuse = () => done(false)))
  const chat = mount(MessageComposer, { ...props, sendText })
  await typeInto(fieldOf(chat), '下午三点带看')
  await chat.tap('发送')
  chat.unmount()
  refuse()
  // A timer runs after the pending promise callbacks, so the composer has dealt with the refusal
  // by then.
  await new Promise(done => setTimeout(done))
  expect(fieldOf(mount(MessageComposer, props)).value).toBe('下午三点带看')
})

it('notifies only the namesake who was picked last, when the first one was deleted again', async () => {
  // Both members have the same nick; only the accounts im1 and im2 tell them apart.
  const members = ['im1', 'im2'].map(userID => ({ userID, nick: '方小满' }))
  vi.spyOn(im, 'getGroupMemberList').mockResolvedValue({ code: 0, data: { memberList: members } } as never)
  const backend = useBackend({
    'GET /saas/contacts/org/staff-tree': {
      data: {
        subNodes: [1, 2].map(id => ({
          ...{ id, type: 'org', org: { name: `销售${id}组` } },
          subNodes: [{ id: `u${id}`, type: 'user', user: { id, name: '方小满', imAccId: `im${id}` } }],
        })),
      },
    },
  })
  onTestFinished(backend.end)
  const sendText = vi.fn(async () => true)
  const chat = mount(MessageComposer, { ...props, groupID: 'g', memberCount: 2, sendText })
  const field = fieldOf(chat)
  for (const team of ['销售1组', '销售2组']) {
    // Emptying the field deletes the mention of the round before, so the text ends with a single
    // mention, that of im2.
    await typeInto(field, '')
    field.value = '@'
    field.dispatchEvent(new InputEvent('input', { data: '@' }))
    await vi.waitFor(() => {
      const rows = [...document.querySelectorAll<HTMLElement>('.address-item')]
      // The rows appear some time after the input event, so `waitFor` repeats the search. The team
      // name is what distinguishes the two namesakes.
      rows.findLast(row => row.textContent!.includes(team))?.click()
      expect(field.value).toBe('@方小满 ')
    })
  }
  await chat.tap('发送')
  expect(sendText).toHaveBeenCalledWith('@方小满 ', { im2: { nick: '方小满' } })
})
