import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { h, ref, type Component } from 'vue'
import type { Question } from '@/platform/dialogs'
import { standIn } from '@/platform/phone'
import GuanZhuPop from '@/components/customer/GuanZhuPop.vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import AllCommentPop from '@/qvapp-customer/components/AllCommentPop.vue'
import CustomerPop from '@/qvapp-customer/components/CustomerPop.vue'
import IntentCommentPop from '@/qvapp-customer/intent/components/IntentCommentPop.vue'

const field = { fieldId: '5', tagName: '预算' }
const point = { vorId: '1', type: 'guanzhu', targetId: '7', focusData: {}, audio: {} }
/**
 * The last entry names the listener that the popup calls after a comment; without it
 * `onChangeHandle` is used.
 */
const popups: [string, Component, object, string?][] = [
  ['all comments', AllCommentPop, { vorId: '1' }],
  ['a field', CustomerPop, { vorId: '1', customerParam: { field, fieldId: '5' } }, 'onComment'],
  ['a focus point', GuanZhuPop, { guanzhuPopParam: point }],
  ['the intent level', IntentCommentPop, { vorId: '1', fieldId: '5' }],
]

let backend: ReturnType<typeof useBackend>
/**
 * Set when a post arrives, so it may be called only after that.
 */
let answer: () => void
let questions: Question[]
let agrees: boolean
beforeEach(() => {
  backend = useBackend({ 'POST /customer/comment': () => new Promise(done => (answer = () => done({}))) })
  questions = []
  agrees = false
  const ask = async (question: Question) => {
    questions.push(question)
    // An agreeing user answers at once. Otherwise the question stays open until its signal
    // withdraws it, which counts as a no.
    return (
      agrees || new Promise<boolean>(done => question.signal!.addEventListener('abort', () => done(false)))
    )
  }
  const putBack = standIn('dialogs', { ask })
  onTestFinished(() => (putBack(), backend.end()))
})

/**
 * Returns while the post is still unanswered, so that the caller can act in between.
 */
async function sendComment(popup: Component, props: object, event = 'onChangeHandle') {
  // Held outside the popup like the state of a page, so a closed popup shows as false here.
  const visible = ref(true)
  const told = vi.fn()
  const opened = mount({
    render: () =>
      h(popup, {
        ...props,
        visible: visible.value,
        'onUpdate:visible': (now: boolean) => (visible.value = now),
        [event]: told,
      }),
  })
  const typed = await vi.waitFor(() => opened.root.querySelector('textarea')!)
  typed.focus()
  await typeInto(typed, '周末约复看')
  await opened.tap('发送')
  // From here on `answer` belongs to this comment.
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /customer/comment'))
  const close = () =>
    opened.root.querySelector('.panel')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  return { visible, told, typed, close }
}

it.each(popups)(
  'withdraws the question of a closing popup once its comment on %s is stored',
  async (_, popup, props, event) => {
    const { visible, typed, close } = await sendComment(popup, props, event)
    close()
    // The post is still open, so closing asks first and the popup stays.
    expect(questions.map(({ title }) => title)).toEqual(['正在保存'])
    answer()
    // The stored comment makes the question pointless, so it has to disappear without the user's
    // answer.
    await vi.waitFor(() => expect(questions[0].signal!.aborted).toBe(true))
    expect(typed.value).toBe('')
    close()
    await vi.waitFor(() => expect(visible.value).toBe(false))
    // With the comment stored and the field empty, the second attempt closes without asking again.
    expect(questions).toHaveLength(1)
  },
)

it.each(popups)(
  'tells the page of a comment on %s although its popup is closed',
  async (_, popup, props, event) => {
    const { visible, told, close } = await sendComment(popup, props, event)
    // Has to be set before closing, as the question reads it when it is asked.
    agrees = true
    close()
    await vi.waitFor(() => expect(visible.value).toBe(false))
    // The answer comes only after the popup has closed, and the page must still hear of it.
    answer()
    await vi.waitFor(() => expect(told).toHaveBeenCalled())
  },
)

it('asks for a comment that was begun while the one before was sent', async () => {
  const { typed, close } = await sendComment(AllCommentPop, { vorId: '1' })
  // Typed before the first comment is answered, so its success must not empty the field.
  await typeInto(typed, '带上户型图')
  answer()
  await vi.waitFor(() => expect(backend.toasts).toContain('评论成功'))
  close()
  // The question is now about unsaved text, not about a running save, because the first comment is
  // already stored.
  expect([typed.value, questions.map(({ title }) => title)]).toEqual(['带上户型图', ['内容尚未保存']])
})
