import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, stack } from '@/platform/pages/stack'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { useVoiceDetailEvent } from './useVoiceDetailEvent'

const name = voiceDetailEvents.checkTemplate
const chosen = { type: '1', data: [], source: '' }

function open(hear?: () => void) {
  const page = makePage('')
  stack.push(page)
  const app = createApp({
    setup() {
      if (hear) useVoiceDetailEvent(name, hear)
      return () => null
    },
  })
  app.provide(pageKey, page).mount(document.createElement('div'))
  return () => {
    stack.splice(stack.indexOf(page), 1)
    app.unmount()
  }
}

it('reaches only the recording page that opened the sender', () => {
  const [lower, upper] = [vi.fn(), vi.fn()]
  open(lower)
  const closeUpper = open(upper)
  const closeSender = open()
  events.emit(name, chosen)
  expect([lower, upper].map(({ mock }) => mock.calls.length)).toEqual([0, 1])
  closeSender()
  closeUpper()
  events.emit(name, chosen)
  expect([lower, upper].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})
