/** What becomes of a save whose user leaves its form, its page or the session before it has ended. */
import { defineComponent, h, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import PageLayout from '@/components/page/PageLayout.vue'
import Sheet from '@/components/popup/Sheet.vue'
import type { Question } from '@/platform/dialogs'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { POST } from '@/qv-base/http/http'
import { navigateToTargetPage } from '@/qv-base/launchArguments'
import { enterProject } from '@/qv-base/session'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { sendPart } from '@/qv-base/utils/partUpload'
import { signOut } from '@/qv-base/utils/signOut'
import * as store from '@/qv-base/utils/store'
import './forms.start'
import { mayCloseAll, type Draft } from './forms'
import { useReread } from './useReread'
import { ifStillOpen, pageDone, stay, useSave, type Outcome } from './useSave'

let backend: ReturnType<typeof useBackend>
let putPages: () => void
let relaunched: string[]

beforeEach(() => {
  storage.clear()
  store.setToken('T')
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  backend = useBackend()
  relaunched = []
  putPages = standIn('pages', { relaunch: async (url: string) => ({ ok: relaunched.push(url) > 0 }) })
})
afterEach(() => {
  backend.end()
  putPages()
  stack.length = 0
})

/** A page with a popup over it; the save starts in the popup when that is open. */
async function openForm(
  task: () => Promise<Outcome>,
  { isPopup = false, pause = 0, draft = false as Draft, read = () => {} } = {},
) {
  const visible = ref(isPopup)
  let saver!: ReturnType<typeof useSave<[], Outcome>>
  const form = defineComponent(() => {
    saver = useSave(task, { pause })
    useReread(read)
    return () =>
      h(PageLayout, { draft }, () =>
        h(
          Sheet,
          { visible: visible.value, 'onUpdate:visible': now => (visible.value = !!now) },
          () => '备注',
        ),
      )
  })
  const mounted = mount(form)
  stack.push(mounted.page)
  await nextTick()
  const leave = () => {
    mounted.unmount()
    stack.splice(stack.indexOf(mounted.page), 1, makePage('/pages/workbench/index'))
  }
  const isLocked = () => mounted.root.querySelector<HTMLElement>('.page-body')!.inert
  return { ...mounted, visible, leave, isLocked, save: () => saver.save() }
}

/** Two requests, the first of which is answered by the test. */
function slowSave() {
  let answer = () => {}
  backend.answers['POST /number/check'] = () => new Promise(done => (answer = () => done({})))
  const task = async () => {
    await POST({ url: '/number/check' })
    await POST({ url: '/customer' })
    return true as const
  }
  return { task, answer: () => answer() }
}
const saved = () => backend.paths().filter(path => /number|customer|switch-project/.test(path))

it('ends a save before another project opens, also when its page is gone', async () => {
  backend.answers['POST /session/switch-project'] = { data: { id: '1', tenantId: '11' } }
  backend.answers['GET /saas/v2/user/info'] = { code: '500' }
  const { task, answer } = slowSave()
  const { save, leave } = await openForm(task)
  void save()
  await vi.waitFor(() => expect(saved()).toHaveLength(1))
  leave()
  const entering = enterProject({ tenantId: '11', estateId: '1' })
  await new Promise(done => setTimeout(done))
  answer()
  await entering
  expect(saved()).toEqual(['POST /number/check', 'POST /customer', 'POST /session/switch-project'])
})

it('says why the change of project waits, and opens the page of a touched badge at once', async () => {
  const { task, answer } = slowSave()
  const { save, leave } = await openForm(task)
  const saving = save()
  await vi.waitFor(() => expect(saved()).toHaveLength(1))
  leave()
  await navigateToTargetPage('/qv-base/pages/nfc/nfcTransfer', { sn: 'A1' })
  expect(relaunched).toEqual(['/qv-base/pages/nfc/nfcTransfer?sn=A1'])
  const closing = mayCloseAll()
  expect(document.querySelector('.phone-mask')?.textContent).toBe('正在保存')
  answer()
  expect(await Promise.all([saving, closing])).toEqual([true, true])
  expect(document.querySelector('.phone-mask')).toBeNull()
})

it.each([
  ['signs out', {}, undefined],
  ['signs out, and a colleague signs in', {}, 'U'],
  ['is signed out by the server', { expired: true }, 'U'],
])('sends nothing more of a save when its user %s', async (_, how, colleague) => {
  const { task, answer } = slowSave()
  const { save, leave } = await openForm(task)
  const saving = save()
  await vi.waitFor(() => expect(saved()).toHaveLength(1))
  leave()
  await signOut(how)
  expect(relaunched).toEqual(['/qv-base/pages/login/smsLogin'])
  if (colleague) store.setToken(colleague)
  answer()
  expect(await saving).toBe(false)
  expect(saved()).toEqual(['POST /number/check'])
})

it('does not go on with a picture whose owner signs out while it is uploaded', async () => {
  const put = standIn('http', { sendPart: () => new Promise(() => {}) })
  const part = { filePath: '_temp/a.jpg', fileSize: 1, partSize: 1, index: 0, tag: 'a' }
  const sent = sendPart({ ...part, plan: { preSignedUrls: ['https://files/1'], headers: {} } })
  await signOut()
  expect(await sent).toMatchObject({ code: 401 })
  put()
})

it('asks once more for the push that was tapped last, and drops the one before', async () => {
  const answers: ((isSure: boolean) => void)[] = []
  const ask = ({ signal }: Question) =>
    new Promise<boolean>(resolve => {
      answers.push(resolve)
      signal!.addEventListener('abort', () => resolve(false))
    })
  const put = standIn('dialogs', { ask })
  await openForm(async () => true, { draft: true })
  const first = mayCloseAll()
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  const last = mayCloseAll()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1](true)
  expect(await Promise.all([first, last])).toEqual([false, true])
  put()
})

const closePopup = ({ visible }: Form) => (visible.value = false)
const leavePage = ({ leave }: Form) => leave()
type Form = Awaited<ReturnType<typeof openForm>>

it.each<[string, { isPopup?: boolean; before?(form: Form): void; during?(form: Form): void }, string[]]>([
  ['a page that is still open', {}, ['leave', 'tell']],
  ['a page that was left', { before: leavePage }, ['tell']],
  ['a page that is left while the message shows', { during: leavePage }, ['tell']],
  ['the page below a popup', { isPopup: true }, ['leave', 'tell']],
  ['the page below a closed popup', { isPopup: true, before: closePopup }, ['leave', 'tell']],
  [
    'the page below a popup that is closed while the message shows',
    { isPopup: true, during: closePopup },
    ['leave', 'tell'],
  ],
])('tells the others of a success, and leaves only %s', async (_, { isPopup, before, during }, expected) => {
  const done: string[] = []
  let answer = () => {}
  const form: Form = await openForm(
    async () => {
      await new Promise<void>(resolve => (answer = resolve))
      return pageDone(
        async () => void done.push('leave'),
        () => done.push('tell'),
      )
    },
    { isPopup, pause: 20 },
  )
  const saving = form.save()
  await nextTick()
  await nextTick()
  before?.(form)
  await nextTick()
  answer()
  await new Promise(resolve => setTimeout(resolve))
  during?.(form)
  await nextTick()
  if (isPopup) expect(form.isLocked()).toBe(true)
  expect(await saving).toBe(true)
  expect(done).toEqual(expected)
  expect(form.visible.value).toBe(false)
})

it.each([
  ['goes on to the call from the popup that asked for the number', false, 1],
  ['calls nobody once that popup has been closed', true, 0],
])('%s', async (_, isClosed, calls) => {
  const call = vi.fn()
  let answer = () => {}
  const form = await openForm(
    async () => {
      await new Promise<void>(resolve => (answer = resolve))
      return ifStillOpen(call)
    },
    { isPopup: true },
  )
  const saving = form.save()
  await nextTick()
  await nextTick()
  if (isClosed) form.visible.value = false
  await nextTick()
  answer()
  await saving
  expect(call).toHaveBeenCalledTimes(calls)
})

it('gives the saved form back when the next page does not open', async () => {
  const form = await openForm(async () => pageDone(async () => ({ ok: false })))
  await form.save()
  expect(form.isLocked()).toBe(false)
  expect(await form.save()).toBe(true)
})

it.each<[string, (form: Form) => Outcome, number]>([
  ['nothing for a page that closes', ({ leave }) => pageDone(async () => leave()), 0],
  ['what a page shows that stays open', () => stay, 1],
])('saves what was entered the day before, and then reads %s', async (_, outcome, reads) => {
  const text = ref('')
  const read = vi.fn()
  const form: Form = await openForm(async () => outcome(form), { draft: () => text.value, read })
  text.value = '周末再来'
  beginNextDay()
  expect(read).not.toHaveBeenCalled()
  await form.save()
  expect(read).toHaveBeenCalledTimes(reads)
})
