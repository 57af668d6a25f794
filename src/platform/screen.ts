/*
 * Tells the size of the page's column and follows how much of the window an on-screen keyboard
 * covers. Measurements are kept until the next resize, and the rpx conversions are built on them,
 * so a result holds only for the current window size. Viewport events update the keyboard's
 * height, which goes out as a read-only ref and to the registered hooks. The listeners are
 * attached on import and stay for good.
 */
import { readonly, ref, type Ref } from 'vue'
import './column.css'
import { facility } from './phone'

interface Insets {
  top: number
  right: number
  bottom: number
  left: number
}
interface ScreenInfo {
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  windowTop: number
  statusBarHeight: number
  safeArea: Insets & { width: number; height: number }
  safeAreaInsets: Insets
}

/**
 * A window 1200 px wide is reported as 430, so 750 rpx are 430 px there.
 */
const widest = 430
let measured: ScreenInfo | undefined

/**
 * Script can't read env() directly, so the insets become the padding of a hidden element and are
 * read back in pixels.
 */
function measureInsets(): Insets {
  const probe = document.createElement('div')
  const side = (name: string) => `env(safe-area-inset-${name}, 0px)`
  probe.style.cssText = `position:fixed;visibility:hidden;padding:${['top', 'right', 'bottom', 'left'].map(side).join(' ')}`
  document.body.append(probe)
  const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(probe)
  const [top, right, bottom, left] = [paddingTop, paddingRight, paddingBottom, paddingLeft].map(
    text => parseFloat(text) || 0,
  )
  probe.remove()
  return { top, right, bottom, left }
}

function measure(): ScreenInfo {
  const width = Math.min(innerWidth, widest)
  const height = innerHeight
  let insets: Insets | undefined
  // Measuring them makes the browser lay out the page, so only who asks for them pays.
  const edges = () => (insets ??= measureInsets())
  return {
    screenWidth: width,
    screenHeight: height,
    windowWidth: width,
    windowHeight: height,
    windowTop: 0,
    // These are getters, so spreading or serialising the object sets off the measurement too.
    get statusBarHeight() {
      return edges().top
    },
    // Here right and bottom are coordinates, not insets: a height of 844 with an inset of 34 below
    // gives a bottom of 810.
    get safeArea() {
      const { top, right, bottom, left } = edges()
      return {
        top,
        left,
        right: width - right,
        bottom: height - bottom,
        width: width - left - right,
        height: height - top - bottom,
      }
    },
    get safeAreaInsets() {
      return edges()
    },
  }
}

/**
 * Also takes null, which is what relatedTarget holds when the focus goes nowhere; that counts as
 * no text field.
 */
const isTextField = (target: unknown) =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches(
      'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=button], [type=file])',
    ))

const height = ref(0)
const listeners = new Set<(at: { height: number }) => void>()
const report = () => listeners.forEach(hear => hear({ height: height.value }))

function readKeyboard() {
  const { visualViewport: view } = window
  if (!view) return
  // Multiplying by the scale keeps a pinch zoom from passing for a keyboard. With 844 inside, a
  // view 508 high and no offset, 336 are covered.
  const covered = Math.round(innerHeight - view.height * view.scale - view.offsetTop)
  // A browser's own bars take less than any keyboard.
  const now = covered > 100 ? covered : 0
  // Scrolling fires many events; the hooks hear only a changed height.
  if (now === height.value) return
  height.value = now
  report()
}

addEventListener('resize', () => (measured = undefined))
window.visualViewport?.addEventListener('resize', readKeyboard)
window.visualViewport?.addEventListener('scroll', readKeyboard)
// Without an on-screen keyboard no viewport changes: leaving the field is then the keyboard's closing.
addEventListener('focusout', ({ target, relatedTarget }) => {
  // Moving from one text field to another stays quiet. While a keyboard is open, readKeyboard
  // reports its closing instead.
  if (height.value === 0 && isTextField(target) && !isTextField(relatedTarget)) report()
})

export const keyboardHeight: Readonly<Ref<number>> = readonly(height)

const functions = facility('screen', {
  screenInfo(): ScreenInfo {
    return (measured ??= measure())
  },
  rpxToPx(rpx: number): number {
    // In a window 375 px wide, 100 rpx are 50 px.
    return (rpx * functions.screenInfo().windowWidth) / 750
  },
  pxToRpx(px: number): number {
    return (px * 750) / functions.screenInfo().windowWidth
  },
  // The hook isn't called on registration. The same hook added twice is kept once, so either
  // returned function ends it.
  onKeyboardHeight(hook: (at: { height: number }) => void): () => void {
    listeners.add(hook)
    return () => void listeners.delete(hook)
  },
  hideKeyboard(): void {
    if (isTextField(document.activeElement)) (document.activeElement as HTMLElement).blur()
  },
})

export const { screenInfo, rpxToPx, pxToRpx, onKeyboardHeight, hideKeyboard } = functions

/** Resolves once what has changed is on the screen. */
export const painted = () => new Promise<void>(done => requestAnimationFrame(() => setTimeout(done)))
