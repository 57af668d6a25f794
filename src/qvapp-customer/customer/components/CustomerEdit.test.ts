/*
 * Taps one action per case in the customer's edit view and compares the requests that follow.
 * Taking a mark back posts directly, while setting one posts nothing on the tap alone.
 */
import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CustomerEdit from './CustomerEdit.vue'

const backend = useBackend()
vi.useFakeTimers()
afterAll(() => void vi.useRealTimers())
afterAll(backend.end)

it.each([
  [{ focus: 1, valid: 0 }, '取消无效', ['POST /customer/customer/valid']],
  [{ focus: 1, valid: 0 }, '取消关注', ['POST /customer/customer/follow']],
  [{ focus: 1, valid: 1 }, '置为无效', []],
  [{ focus: 0, valid: 0 }, '关注客户', []],
])('for a customer with %j, %s sends %j', async (state, action, paths) => {
  backend.requests.length = 0
  const info = { vorId: '7', isFocusBtn: true, isValidBtn: true, ...state }
  const { tap } = mount(CustomerEdit, { info })
  await tap(action)
  // Runs the timers that the tap has started, so an empty list also rules out a delayed request.
  await vi.runAllTimersAsync()
  expect(backend.paths()).toEqual(paths)
})
