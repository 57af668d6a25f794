import { createApp, h, nextTick } from 'vue'
import { expect, it } from 'vitest'
import { onPageLoad, onPageReady, onPageShow } from '../pages'
import PageFrame from './PageFrame.vue'
import { makePage, showPage } from './stack'

it('runs all hooks of a page that opens only at the second attempt', async () => {
  let steps: string[] = []
  let isBroken = true
  const view = {
    setup() {
      onPageLoad(() => steps.push('load'))
      onPageShow(() => steps.push('show'))
      onPageReady(() => steps.push('ready'))
      if (isBroken) throw new Error('broken')
      return () => h('i')
    },
  }
  const page = makePage('/some/page', view)
  const app = createApp(PageFrame, { page })
  app.config.errorHandler = () => {}
  const root = document.createElement('div')
  app.mount(root)
  showPage(page)
  await expect.poll(() => root.textContent).toContain('页面打开失败')
  steps = []
  isBroken = false
  root.querySelector('button')!.click()
  await nextTick()
  await nextTick()
  expect(steps).toEqual(['load', 'show', 'ready'])
  app.unmount()
})
