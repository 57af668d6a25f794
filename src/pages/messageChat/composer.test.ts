import { afterEach, expect, it } from 'vitest'
import { h, nextTick } from 'vue'
import PageLayout from '@/components/page/PageLayout.vue'
import { hasInput } from '@/composables/forms'
import { hidePage, showPage } from '@/platform/pages/stack'
import { storage } from '@/platform/storage'
import { mount, typeInto } from '@/qv-base/testing/mount'
import MessageComposer from './components/MessageComposer.vue'

const props = {
  placeholder: '',
  conversationID: 'C2Cim1',
  memberCount: 0,
  sendText: () => Promise.resolve(true),
  onRecorded() {},
}
const fieldOf = ({ root }: { root: HTMLElement }) => root.querySelector('textarea')!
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
  showPage(below.page)
  await nextTick()
  expect(fieldOf(below).value).toBe('')
  below.unmount()
  expect(fieldOf(open()).value).toBe('')
})

it('keeps a text that could not be sent after its chat was left', async () => {
  let refuse = () => {}
  const sendText = () => new Promise(done => (refuse = () => done(false)))
  const chat = mount(MessageComposer, { ...props, sendText })
  await typeInto(fieldOf(chat), '下午三点带看')
  await chat.tap('发送')
  chat.unmount()
  refuse()
  await new Promise(done => setTimeout(done))
  expect(fieldOf(mount(MessageComposer, props)).value).toBe('下午三点带看')
})
