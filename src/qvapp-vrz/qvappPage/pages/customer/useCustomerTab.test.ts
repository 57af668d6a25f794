import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useCustomerTab } from './useCustomerTab'

it('shows the top of the list, where a new customer stands', () => {
  answerWith({})
  onTestFinished(() => void vi.restoreAllMocks())
  const { page } = mountSetup(useCustomerTab)
  const area = (page.scroller.value = document.createElement('div'))
  area.scrollTop = 900
  events.emit('clienteleEditJump', { editType: 'edit', oppId: '1' })
  expect(area.scrollTop).toBe(900)
  events.emit('clienteleEditJump', { current: 1, customType: 3 })
  expect(area.scrollTop).toBe(0)
})
