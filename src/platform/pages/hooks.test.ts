import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import { onPageHide, onPageLoad, onPageReady, onPageShow, onPageUnload, usePage } from '../pages'

it('gives a component outside the host the life of a page of its own', async () => {
  const steps: string[] = []
  const Inner = defineComponent(() => {
    onPageShow(() => steps.push('inner show'))
    return () => h('i')
  })
  const Outer = defineComponent(() => {
    const { shown, entry } = usePage()
    onPageLoad(query => steps.push(`load ${JSON.stringify({ ...query })} ${entry.route}`))
    onPageShow(() => steps.push(`show ${shown.value}`))
    onPageReady(() => steps.push('ready'))
    onPageHide(() => steps.push('hide'))
    onPageUnload(() => steps.push('unload'))
    return () => (steps.push('render'), h(Inner))
  })
  const open = ref(true)
  const app = createApp(() => (open.value ? h(Outer) : null))
  app.mount(document.createElement('div'))
  await nextTick()
  expect(steps).toEqual(['load {} ', 'render', 'inner show', 'show true', 'ready'])
  open.value = false
  await nextTick()
  expect(steps.at(-1)).toBe('unload')
})
