/*
 * Mounts the comment popup by hand and follows a comment from opening on a sentence to the save
 * request and back to the text field, with a fake backend and fake timers. The reactive `state`
 * plays the parent: it feeds the props and takes `update:show` back. `open` and `type` wait for
 * pending promises themselves, while `tap` returns at once and needs a `settle` behind it. Drafts
 * outlive a page, so the tests that leave and come back call `close` and `openPage` in that order.
 */
import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, showPage, stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { clearDrafts, setLoginInfoSync } from '@/qv-base/utils/store'
import { voiceDetailEvents } from '@/utils/customerEvents'
import type { RemarkTarget } from '../commentAnchor'
import RemarkPop from './RemarkPop.vue'

const comments = '/template-center/app/v2'
const save = `POST ${comments}/audio/commentary`
const on = (text: string, startTime: number, commentaryNum = 0) => ({
  originalIndex: 2,
  text,
  startTime,
  endTime: startTime + 500,
  commentaryNum,
  audioType: '1',
})
const price = on('多少钱？', 1000)
/**
 * Agrees with the backend's thread 'b' in text and start time, so a comment here joins an existing
 * thread. `price` has no such thread, so a comment there has to open one.
 */
const floor = on('几楼？', 9000, 1)

let backend: ReturnType<typeof useBackend>
let state: { show: boolean; audioId: string; remarkPopTextObj: Partial<RemarkTarget> }
let root: HTMLElement
let close: () => void
const saved = vi.fn()
let phone = 0
/**
 * The id is '9' at each sign-in, so the counted phone is what tells the user of one test from that
 * of the test before.
 */
const signIn = (id: string) =>
  setLoginInfoSync({ userinfo: { id, phone: String(++phone) }, tenant: { id: '1' } } as never)

beforeEach(() => {
  // Drafts outlive the page, but each user has their own.
  signIn('9')
  // Has to come before `openPage`, so that timers started by the popup are fake from the
  // beginning.
  vi.useFakeTimers()
  saved.mockClear()
  backend = useBackend({
    [`GET ${comments}/commentary/text/7`]: {
      data: {
        commentaryNum: 1,
        commentaryList: [{ commentaryId: 'b', type: 2, text: '几楼？', startTime: 9000 }],
      },
    },
    [`GET ${comments}/audio/commentary/b`]: {
      data: [{ userInfo: { id: '9', name: '沈岚' }, createTime: '', text: '先问预算' }],
    },
    'POST /ai-voice/commentary/user/auth/list': { data: [{ userId: '5', userName: '唐澈' }] },
  })
  openPage()
})
function openPage() {
  state = reactive({ show: false, audioId: '7', remarkPopTextObj: {} })
  root = document.createElement('div')
  // The popup is given a page that is on the stack and shown, as it would have inside the app.
  // `close` pops it again.
  const page = makePage('/pages/voice-detail/index', RemarkPop)
  stack.push(page)
  showPage(page)
  // Spreading `state` inside the render function reads all its properties, so an assignment in a
  // test renders the popup anew.
  const app = createApp({
    render: () =>
      h(RemarkPop, {
        ...state,
        'onUpdate:show': (now: boolean) => (state.show = now),
        onUpdateCellRemarkNum: saved,
      }),
  })
  app.provide(pageKey, page).mount(root)
  document.body.append(root)
  // Each `openPage` replaces this function. A test that opens a second page must call the old one
  // first, because `afterEach` reaches only the latest.
  close = () => {
    app.unmount()
    root.remove()
    stack.pop()
  }
}
afterEach(() => {
  close()
  backend.end()
  vi.useRealTimers()
})

/**
 * Flushes promises and timers that are due without moving the clock. Awaiting a plain `setTimeout`
 * would hang under fake timers.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)
async function open(remarkPopTextObj: Partial<RemarkTarget>) {
  Object.assign(state, { show: true, remarkPopTextObj })
  await settle()
}
const field = () => root.querySelector('textarea')!
async function type(text: string) {
  field().value = text
  field().dispatchEvent(new Event('input'))
  await settle()
}
const tap = (label: string) =>
  root.querySelector<HTMLElement>(`[aria-label="${label}"]`)!.dispatchEvent(new Event('click'))
/**
 * Only the saves, in the order they were sent; loading threads and colleagues is left out.
 */
const bodies = () => backend.requests.filter(({ method, path }) => `${method} ${path}` === save)

it('marks the thread that it was opened on, for two seconds', async () => {
  await open(floor)
  const marked = () => root.querySelector('.active [aria-label="回复"], .active p')?.textContent
  await nextTick()
  expect(marked()).toContain('几楼？')
  // Just past the 2000 ms after which `useRemarkThreads` clears the mark.
  await vi.advanceTimersByTimeAsync(2100)
  expect(marked()).toBeUndefined()
})

it('dates the chat message that a comment is on', async () => {
  // The start time of a chat message is a date in milliseconds, not an offset into the recording
  // like the 1000 of `price`.
  const sent = { ...on('收到了', new Date('2026-03-01 16:07:00').getTime()), audioType: '6' }
  backend.answers[`GET ${comments}/commentary/text/7`] = {
    data: { commentaryList: [{ ...sent, commentaryId: 'b', type: 2 }] },
  }
  await open(sent)
  const quotes = [...root.querySelectorAll('.quote')].map(({ textContent }) => textContent)
  // Comparing with an array of two also fixes the number of quotes.
  expect(quotes).toEqual(Array(2).fill(expect.stringContaining('2026-03-01 16:07:00')))
})

it('sends a comment once however often it is tapped, then turns to the whole recording', async () => {
  await open(price)
  await type('报价太早')
  tap('发送')
  // No await stands between the taps, so the second one comes while the first save is still under
  // way.
  tap('发送')
  await settle()
  expect(bodies()).toHaveLength(1)
  expect(bodies()[0].data.commentaryText).toMatchObject({ type: 2, text: '多少钱？', startTime: 1000 })
  expect(saved).toHaveBeenCalledWith(expect.objectContaining({ originalIndex: 2, commentaryNum: 1 }))
  expect(field().value).toBe('')
  await type('整体不错')
  tap('发送')
  await settle()
  // Once saved, the editor turns from the sentence to the whole recording, which is sent as type 1
  // without a quoted text.
  expect(bodies()[1].data.commentaryText).toMatchObject({ type: 1, text: '' })
})

it('keeps what was typed through a refused save and a look at the transcript', async () => {
  backend.answers[save] = { code: '500', msg: '保存失败' }
  await open(price)
  await type('报价太早')
  tap('发送')
  await settle()
  expect([backend.toasts, field().value]).toEqual([['保存失败'], '报价太早'])

  events.emit(voiceDetailEvents.voiceOrientation, { startTime: 9000 })
  await vi.advanceTimersByTimeAsync(500)
  expect(state.show).toBe(false)
  // Another sentence is no place for it.
  await open(floor)
  // The draft stays under the place of `price`. Opening on another sentence must not take it
  // along, as `move` in the editor would.
  expect(field().value).toBe('')
  state.show = false
  await vi.advanceTimersByTimeAsync(500)
  await open(price)
  expect(field().value).toBe('报价太早')

  // Without an entry of its own the save succeeds, as in the tests that never set one.
  delete backend.answers[save]
  tap('发送')
  await settle()
  state.show = false
  await vi.advanceTimersByTimeAsync(500)
  await open(price)
  expect(field().value).toBe('')
})

it.each([
  ['in a thread', floor, 'b'],
  ['that opens a thread', price, 'c'],
])('takes a comment %s as sent that was saved although its answer was lost', async (_, place, thread) => {
  await open(place)
  // Runs when the save arrives: it first changes what the next reading of the threads returns, as
  // if the comment had been stored, and then fails the request.
  backend.answers[save] = () => {
    // Gives `floor` the id 'b' and `price` the id 'c', the thread ids that the two cases name.
    const commentaryList = [floor, price].map((on, at) => ({ ...on, commentaryId: 'bc'[at], type: 2 }))
    const own = { userInfo: { id: '9' }, createTime: '2027-01-01 10:00:00', text: '报价太早' }
    backend.answers[`GET ${comments}/commentary/text/7`] = { data: { commentaryNum: 2, commentaryList } }
    backend.answers[`GET ${comments}/audio/commentary/${thread}`] = { data: [own] }
    return new Error('offline')
  }
  await type('报价太早')
  tap('发送')
  await settle()
  expect(root.querySelector('.list')!.textContent).toContain('报价太早')
  expect(field().value).toBe('')
})

it('forgets what was begun when the user signs out', async () => {
  await open(price)
  await type('报价太早')
  close()
  // The same user is still signed in when the page opens again, so an empty field can only come
  // from the clearing.
  clearDrafts()
  openPage()
  await open(price)
  expect(field().value).toBe('')
})

it('keeps no draft of a comment that is saved after closing', async () => {
  let answer = (_: object) => {}
  // The real `resolve` is in `answer` only after the request has been made. Without the `settle`
  // behind the tap, `answer({})` would call the empty placeholder.
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  await open(price)
  await type('报价太早')
  tap('发送')
  await settle()
  state.show = false
  await vi.advanceTimersByTimeAsync(500)
  answer({})
  await settle()
  await open(price)
  expect(field().value).toBe('')
})

it('keeps a comment for the next page until it is saved', async () => {
  let answer = (_: object) => {}
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  await open(price)
  await type('报价太早')
  tap('发送')
  await settle()
  close()
  openPage()
  await open(price)
  // Nothing has confirmed the save yet, so the new page still finds the draft. The late answer
  // then deletes it, although the page that sent it is gone.
  expect(field().value).toBe('报价太早')
  answer({})
  await settle()
  expect(field().value).toBe('')
})

it('keeps what is typed while the comment before is being saved', async () => {
  let answer = (_: object) => {}
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  await open(price)
  await type('报价太早')
  tap('发送')
  await settle()
  // The draft now differs from what was sent, and the editor deletes a draft only while the two
  // are equal.
  await type('先问预算')
  answer({})
  await settle()
  expect(saved).toHaveBeenCalled()
  expect(field().value).toBe('先问预算')
})

it('leaves a comment begun on another sentence alone when the one before is saved late', async () => {
  let answer = (_: object) => {}
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  await open(price)
  await type('报价太早')
  tap('发送')
  await settle()
  state.show = false
  await vi.advanceTimersByTimeAsync(500)
  await open(floor)
  await type('先看楼层')
  answer({})
  await settle()
  // The late save concerns the place it was sent from. It removes the draft of `price`, but
  // neither the text nor the target of `floor`.
  expect(field().value).toBe('先看楼层')
  expect(root.querySelector('.quote p')!.textContent).toContain('几楼？')
  state.show = false
  await vi.advanceTimersByTimeAsync(500)
  await open(price)
  expect(field().value).toBe('')
})

it('loses neither of two comments when one is turned to the place of the other', async () => {
  await open({})
  await type('整体不错')
  state.show = false
  await settle()
  await open(price)
  await type('报价太早')
  // Both places have a draft by now, so the editor moves nothing and each keeps its own.
  tap('改为评论整段录音')
  await settle()
  expect(field().value).toBe('整体不错')
  state.show = false
  await settle()
  await open(price)
  expect(field().value).toBe('报价太早')
})

it('mentions the colleague whom an answer is for, in the thread of the comment', async () => {
  await open(price)
  tap('回复')
  await settle()
  expect(field().value).toBe('@沈岚 ')
  await type('@沈岚 好的')
  tap('发送')
  await settle()
  // The comment goes to thread 'b', not to the `price` it was opened on, and the mention leaves
  // the text and becomes a user id.
  expect(bodies()[0].data).toMatchObject({
    commentaryText: { type: 2, commentaryId: 'b' },
    commentaryInfo: { toUserId: '9', text: '好的' },
  })
})

it('shows no comments of the recording before', async () => {
  await open(price)
  expect(root.textContent).toContain('先问预算')
  // A failed reload of the same recording would keep the threads shown; with another id the old
  // ones must go even though the new ones can't be read.
  backend.answers[`GET ${comments}/commentary/text/8`] = { code: '500', msg: '服务繁忙' }
  state.show = false
  state.audioId = '8'
  await vi.advanceTimersByTimeAsync(500)
  await open(price)
  expect(root.textContent).not.toContain('先问预算')
  expect(root.textContent).toContain('服务繁忙')
})
