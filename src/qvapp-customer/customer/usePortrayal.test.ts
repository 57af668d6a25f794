/*
 * Checks where the floating button stands and whether a touch counts as a drag or a tap. The first
 * tests call the composable on a made-up screen; the last one mounts the real button and resizes
 * the window.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import PortraitButton from './components/PortraitButton.vue'
import { usePortrayal } from './usePortrayal'

/**
 * Does nothing until `onScreen` replaces it, so the cleanup can run either way.
 */
let putBack = () => {}
afterEach(() => putBack())

function onScreen(windowWidth: number, windowHeight = 700) {
  putBack = standIn('screen', {
    screenInfo: () => ({
      windowWidth,
      windowHeight,
      safeAreaInsets: { top: 0, right: 0, bottom: 20, left: 0 },
    }),
  })
  const portrayal = usePortrayal()
  portrayal.initPortrayalFloat()
  return portrayal
}
const at = (clientX: number, clientY: number) => ({ clientX, clientY })

it('stays on the screen wherever it is dragged', () => {
  const { portrayalFloat: float, ...portrayal } = onScreen(375)
  // Left is 375 - 52 - 12 = 311; top is 700 - 52 - 12 - 20 - 62 = 554.
  expect([float.left, float.top]).toEqual([311, 554])
  portrayal.onPortrayalTouchStart(at(320, 560))
  // The finger holds the button 9 px from its left and 6 px from its top, so it aims at 891 and
  // -56 and is held at 311 and 12.
  portrayal.onPortrayalTouchMove(at(900, -50))
  expect([float.left, float.top]).toEqual([311, 12])
  expect(portrayal.onPortrayalTouchEnd()).toBe(false)
})

// The two distances are added and must exceed 3: 2 + 1 is still a tap, 2 + 2 is not.
it.each([
  [2, 1, true],
  [2, 2, false],
])('moved by %i and %i px it counts as a tap: %s', (dx, dy, isTap) => {
  const portrayal = onScreen(40)
  // 40 - 52 - 12 is negative, so the margin wins.
  expect(portrayal.portrayalFloat.left).toBe(12)
  portrayal.onPortrayalTouchStart(at(20, 500))
  portrayal.onPortrayalTouchMove(at(20 + dx, 500 + dy))
  expect(portrayal.onPortrayalTouchEnd()).toBe(isTap)
})

it('is placed anew when the phone is folded or unfolded', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  async function fold(innerWidth: number, innerHeight: number) {
    vi.stubGlobal('innerWidth', innerWidth)
    vi.stubGlobal('innerHeight', innerHeight)
    dispatchEvent(new Event('resize'))
    await nextTick()
  }
  await fold(673, 841)
  const { root } = mount(PortraitButton)
  await nextTick()
  const place = () => root.querySelector<HTMLElement>('.portrait')!.style.transform
  // The top is 841 - 52 - 12 - 62 = 715. The left implies a screen width of 366 + 52 + 12 = 430,
  // less than the window's 673.
  expect(place()).toBe('translate(366px, 715px)')
  await fold(360, 780)
  expect(place()).toBe('translate(296px, 654px)')
  await fold(673, 841)
  expect(place()).toBe('translate(366px, 715px)')
})
