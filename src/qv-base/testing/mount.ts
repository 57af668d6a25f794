/** For unit tests: a component or a page in the document until the test ends, used through its buttons and fields. */
import { createPinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { createApp, nextTick, type Component, type ComponentPublicInstance } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, showPage, unloadPage } from '@/platform/pages/stack'

type Instance<C> = C extends new (...args: never[]) => infer I ? I : ComponentPublicInstance

/** A page finds its query in `url`. Props that change are given as `() => h(View, state)`. */
export function mount<C extends Component>(component: C, props: Record<string, unknown> = {}, url = '') {
  const page = makePage(url, component, undefined, 0)
  // Hooks added from here on run before the first render, as in the app.
  page.loaded = true
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(component, props).use(createPinia()).provide(pageKey, page)
  const view = app.mount(root) as Instance<C>
  showPage(page)

  let isOpen = true
  function unmount() {
    if (!isOpen) return
    isOpen = false
    unloadPage(page)
    app.unmount()
    root.remove()
  }
  onTestFinished(unmount)

  /** Waits for an enabled button with this text or label, or else for one that contains it. */
  async function tap(text: string, at = 0) {
    const button = await vi.waitFor(() => {
      const buttons = [...root.querySelectorAll('button')].filter(
        one => !one.disabled && !one.closest('.panel-leave-active'),
      )
      const named = buttons.filter(one => nameOf(one) === text)
      const found = (named.length ? named : buttons.filter(one => nameOf(one).includes(text))).at(at)
      if (!found) throw new Error(`No button "${text}" among: ${buttons.map(nameOf).join(', ')}`)
      return found
    })
    button.click()
    await nextTick()
  }
  return { page, root, tap, unmount, view }
}

const nameOf = (button: HTMLElement) => button.getAttribute('aria-label') ?? button.textContent.trim()

/** Runs a composable in the set-up of a page without views. */
export function mountSetup<T>(setup: () => T, url?: string) {
  let result!: T
  const { page, unmount } = mount({ setup: () => ((result = setup()), () => null) }, {}, url)
  return { page, result, unmount }
}

export function typeInto(field: HTMLInputElement | HTMLTextAreaElement | null, text: string) {
  field!.value = text
  field!.dispatchEvent(new Event('input', { bubbles: true }))
  return nextTick()
}
