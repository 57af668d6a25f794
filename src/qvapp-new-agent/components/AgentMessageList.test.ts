/*
 * Checks that the scroll position survives changes to the content above the line being read.
 * layOut replaces getBoundingClientRect with positions worked out from the paragraphs in the DOM
 * and scrollTop, so the tests that compare pixels must call it before they measure. Some tests
 * mount the whole message list, others drive keepLines on a bare scroller whose HTML they replace.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { keepLines } from '@/components/ai/chat/keepLines'
import { mount } from '@/qv-base/testing/mount'
import { createMessage } from '../chat/message'
import AgentMessageList from './AgentMessageList.vue'

/** Every paragraph in the scroll area is 20 px high. */
function layOut() {
  // The scroller itself, and whatever lies outside one, has its top at 0, so other tops are
  // relative to the visible edge.
  const topOf = (element: Element) => {
    const box = element.closest('.scroller')
    if (!box || box === element) return 0
    // A paragraph that contains the element also precedes it in document order, but does not push
    // it down, so it is left out.
    const isAbove = (line: Element) =>
      Boolean(line.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) &&
      !line.contains(element)
    // With 20 paragraphs above and scrollTop 100 the top is 20 * 20 - 100 = 300.
    return 20 * [...box.querySelectorAll('p')].filter(isAbove).length - box.scrollTop
  }
  const spy = vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (
    this: Element,
  ) {
    // A paragraph holds no other paragraph, so its count of 0 becomes 1 and it is 20 px high.
    const height = 20 * (this.querySelectorAll('p').length || 1)
    return new DOMRect(0, topOf(this), 300, this.matches('.scroller') ? 600 : height)
  })
  onTestFinished(() => spy.mockRestore())
}

/**
 * `at` picks among lines with the same text, counted from 0.
 */
const lineIn = (root: HTMLElement, text: string, at = 0) =>
  [...root.querySelectorAll('.block-group > *')].filter(line => line.textContent.trim() === text)[at]
const topOf = (line: Element) => line.getBoundingClientRect().top

function openList() {
  const text = Array.from({ length: 40 }, (_, at) => `第${at}段`).join('\n\n')
  const message = shallowRef(createMessage({ id: '1', status: 'streaming', reasoningText: '先看数据', text }))
  const list = shallowRef<InstanceType<typeof AgentMessageList>>()
  const history = { messages: [], loaded: true } as never
  const { root, tap } = mount({
    setup: () => () => h(AgentMessageList, { ref: list, messages: [message.value], history }),
  })
  return { message, list, root, tap }
}

it('keeps the line being read in place when the end of a reply folds the thoughts above it', async () => {
  layOut()
  const { message, list, root } = openList()
  // The place has to be noted before the message changes, while the old rows are still there to
  // measure.
  list.value!.keepPlace()
  const line = lineIn(root, '第20段')
  root.querySelector('.scroller')!.scrollTop = topOf(line) - 300
  message.value = { ...message.value, status: 'done', reasoningCollapsed: true }
  await vi.waitFor(() => expect(root.querySelector('.reasoning')).toBeNull())
  await vi.waitFor(() => expect(topOf(line)).toBe(300))
})

it('stops following the end when the user unfolds the thoughts', async () => {
  const { root, tap } = openList()
  expect(root.querySelector('[aria-label="回到最新"]')).toBeNull()
  await tap('思考过程')
  expect(root.querySelector('[aria-label="回到最新"]')).toBeTruthy()
})

it('finds the line being read again in a text that is drawn anew, also under a repeated heading', async () => {
  layOut()
  const { root } = mount({ render: () => h('div', { class: 'scroller' }) })
  const box = root.querySelector<HTMLElement>('.scroller')!
  const draw = (lines: string[]) =>
    (box.innerHTML = `<div class="block-group">${lines.map(line => `<p>${line}</p>`).join('')}</div>`)
  const lines = ['小结', ...Array.from({ length: 30 }, (_, at) => `第${at}段`), '小结', '结论']
  draw(lines)
  // The second '小结' has 31 lines above it, so its top is 620 and scrollTop becomes 320. Two more
  // lines above then call for 360.
  box.scrollTop = topOf(lineIn(root, '小结', 1)) - 300
  const kept = keepLines(box)
  draw(['下载', '分享', ...lines])
  await kept
  expect(topOf(lineIn(root, '小结', 1))).toBe(300)
})

it('stays at the same row of a list that is higher than the screen', async () => {
  layOut()
  const { root } = mount({ render: () => h('div', { class: 'scroller' }) })
  const box = root.querySelector<HTMLElement>('.scroller')!
  const list = `<div class="block-group"><ul>${'<li><p>要点</p></li>'.repeat(50)}</ul></div>`
  box.innerHTML = list
  box.scrollTop = 200
  // The call comes before the HTML is replaced and is awaited after it; the other way round there
  // would be no old position to keep.
  const kept = keepLines(box)
  box.innerHTML = `<p>下载</p>${list}`
  await kept
  // The list is 50 * 20 = 1000 px high in a 600 px scroller, so the row inside it has to be kept.
  // One paragraph above moves it by 20.
  expect(box.scrollTop).toBe(220)
})
