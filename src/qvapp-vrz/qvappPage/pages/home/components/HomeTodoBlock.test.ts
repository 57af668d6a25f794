/*
 * Mounts the to-do block on canned answers and checks the number on its first button.
 */
import { createApp } from 'vue'
import { expect, it } from 'vitest'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import HomeTodoBlock from './HomeTodoBlock.vue'

it('counts the waiting visitors as their list does', async () => {
  answerWith({ rule: { hasSureRecep: true }, visit: { totalRecords: 3 } })
  const host = document.createElement('div')
  const app = createApp(HomeTodoBlock)
  const block = app.mount(host) as InstanceType<typeof HomeTodoBlock>
  // Mounting doesn't wait for the answers, so the reload is awaited before the text is read.
  await block.reload()
  expect(host.querySelector('button')!.textContent).toMatch(/^3待接待/)
  app.unmount()
})
