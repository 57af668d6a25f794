/*
 * Mounts one view whose props read a ref, changes that ref and checks that the view follows while
 * the parent's render function doesn't run again.
 */
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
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
  const app = createApp(() => [++drawn, h(PlacedViews, { views })])
  app.mount(host)
  text.value = 'b'
  await nextTick()
  // The parent prints its render count before the view, so '1b' means one parent render and the
  // new text.
  expect([popup.value?.show(), host.textContent, drawn]).toEqual(['b', '1b', 1])
  app.unmount()
})
