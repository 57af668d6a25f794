/*
 * Checks two promises of `PlacedViews`: a changed prop redraws the place but not the page around
 * it, and a popup whose code failed to load can be opened again.
 */
import { createApp, defineAsyncComponent, defineComponent, h, nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import PlacedViews from './PlacedViews'

it('hands out the view itself, and draws only the place when a prop changes', async () => {
  const text = ref('a')
  const popup = ref<{ show(): string }>()
  let drawn = 0
  const view = defineComponent({
    props: { text: String },
    setup: (props, { expose }) => {
      expose({ show: () => props.text })
      return () => props.text
    },
  })
  const views = [{ id: 'popup', view, props: () => ({ ref: popup, text: text.value }) }]
  const host = document.createElement('div')
  // The count is part of the page's text. "1b" therefore says that the page was drawn once and the
  // view still got its new text.
  const app = createApp(() => [++drawn, h(PlacedViews, { views })])
  app.mount(host)
  text.value = 'b'
  await nextTick()
  expect([popup.value?.show(), host.textContent, drawn]).toEqual(['b', '1b', 1])
  app.unmount()
})

it('loads a popup once more when it is opened again after its code was missing', async () => {
  const visible = ref(true)
  const load = vi.fn(async () => () => 'here')
  // Fails the first load only; later ones give a component.
  load.mockRejectedValueOnce(new Error('offline'))
  const close = (now: boolean) => (visible.value = now)
  const props = () => ({ visible: visible.value, 'onUpdate:visible': close })
  const host = document.createElement('div')
  const views = [{ id: 'memo', view: defineAsyncComponent(load), props }]
  const app = createApp(() => h(PlacedViews, { views }))
  // `PlacedViews` closes the popup but lets the error travel on, so it has to be caught here.
  app.config.errorHandler = () => {}
  app.mount(host)
  await vi.waitFor(() => expect(visible.value).toBe(false))
  await nextTick()
  // Still one load: closing the popup must not start another.
  expect([host.textContent, load.mock.calls.length]).toEqual(['', 1])
  visible.value = true
  await vi.waitFor(() => expect(host.textContent).toBe('here'))
  visible.value = false
  await nextTick()
  // Closing alone doesn't remove a view; a failed load does.
  expect(host.textContent, 'it stays for its closing').toBe('here')
  app.unmount()
})
