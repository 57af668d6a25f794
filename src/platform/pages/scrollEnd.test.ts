import { expect, it, vi } from 'vitest'
import { watchScrollEnd } from './scrollEnd'

function open(scrollHeight: number) {
  const area = Object.defineProperties(document.createElement('div'), {
    scrollHeight: { value: scrollHeight },
    clientHeight: { value: 600 },
  })
  const onEnd = vi.fn()
  watchScrollEnd(area, () => 50, onEnd)
  const fire = (type: string, fields: object = {}) => {
    const event = new Event(type)
    for (const [key, value] of Object.entries(fields)) Object.defineProperty(event, key, { value })
    area.dispatchEvent(event)
  }
  return { area, onEnd, fire }
}
type List = ReturnType<typeof open>

it.each([
  [
    'a swipe on a list too short to scroll',
    600,
    ({ fire }: List) => {
      fire('touchstart', { touches: [{ clientY: 400 }] })
      for (const clientY of [390, 350, 300]) fire('touchmove', { touches: [{ clientY }] })
    },
  ],
  [
    'a turn of the wheel',
    600,
    ({ fire }: List, round: number) => {
      for (const ms of [0, 20, 40]) fire('wheel', { deltaY: 10, timeStamp: round * 1000 + ms })
    },
  ],
  [
    'scrolling a list that is only a little longer than its area',
    700,
    ({ area, fire }: List) => {
      for (const top of [0, 80, 100]) {
        area.scrollTop = top
        fire('scroll')
      }
    },
  ],
])('reports the end once for %s, and again for the next', (_, height, gesture) => {
  const list = open(height)
  for (const round of [1, 2]) {
    gesture(list, round)
    expect(list.onEnd).toHaveBeenCalledTimes(round)
  }
})
