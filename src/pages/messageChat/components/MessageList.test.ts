import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { mount } from '@/qv-base/testing/mount'
import MessageList from './MessageList.vue'

/** A windowed list that renders the rows from `first` on, and those it has to keep. */
const list = reactive({
  first: 0,
  scrollOffset: 300,
  scrollSize: 900,
  viewportSize: 600,
  scrollToIndex: vi.fn(),
})
let report: (event: 'scroll' | 'resize') => void
vi.mock('virtua/vue', () => ({
  VList: {
    props: ['data', 'keepMounted'],
    emits: ['scroll', 'resize'],
    setup(props: any, { slots, emit, expose }: any) {
      report = emit
      expose(list)
      const isRendered = (index: number) => index >= list.first || props.keepMounted?.includes(index)
      return () =>
        props.data.map((item: object, index: number) => isRendered(index) && slots.default({ item, index }))
    },
  },
}))

const messages = [
  { ID: 'm1', type: 'TIMSoundElem', payload: { url: 'a.mp3', second: 40 } },
  { ID: 'm2', type: 'TIMTextElem', payload: { text: '收到' } },
]
function open() {
  list.first = 0
  return mount(MessageList, { messages, selfAccount: 'im1', history: 'complete' })
}

it('keeps a voice message playing that is scrolled out of sight', async () => {
  onTestFinished(standInPlayer().restore)
  const { root, tap } = open()
  await tap('播放语音 40秒')
  // Row 0 is now outside the window, so `keepMounted` alone can keep the player's row rendered.
  list.first = 1
  await nextTick()
  expect(root.querySelector('[aria-label="暂停语音 40秒"]')).not.toBeNull()
})

// The end is at 900 - 600 = 300. Offset 260 is 40 short of it, which counts as having moved away.
it.each([
  ['follows', 'at the end', 300, 1],
  ['leaves', 'who has moved away from the end', 260, 0],
])('%s a reader %s when a late picture makes the newest message grow', async (_, __, offset, times) => {
  open()
  list.scrollOffset = offset
  report('scroll')
  await nextTick()
  // Scrolling done while opening must not count.
  list.scrollToIndex.mockClear()
  list.scrollSize += 180
  report('resize')
  // Put back before the check, as a failed expectation would leave the larger size to the next
  // case.
  list.scrollSize -= 180
  expect(list.scrollToIndex).toHaveBeenCalledTimes(times)
})
