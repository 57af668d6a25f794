/*
 * Drives the date condition through its popup: opening it, choosing chips or days, and confirming.
 * The setup opens one with relative times against a faked backend, and the first three tests
 * continue from that open popup. The last two mount a plain date range of their own and fix
 * today's date, so that the days of a chip can be stated exactly.
 */
import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import DateRangeChoice from './DateRangeChoice.vue'

const preview = 'POST /ai-voice/customer-group/dynamics-time/preview'
let backend: ReturnType<typeof useBackend>
let tap: ReturnType<typeof mount>['tap']
const chosen = vi.fn()

beforeEach(async () => {
  backend = useBackend()
  const props = { label: '日期', hasTimeTabs: true, modelValue: [], 'onUpdate:dynamicsTime': chosen }
  tap = mount(DateRangeChoice, props).tap
  await tap('日期')
  await vi.waitFor(() => expect(radio('过去')).toBeTruthy())
})
afterEach(() => backend.end())

/**
 * Looks in the document anew on each call and gives null when no such row is rendered, which is
 * how the tests tell the tabs apart.
 */
const radio = (label: string) => document.querySelector<HTMLElement>(`[role=radio][aria-label="${label}"]`)
const confirm = () =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === '确定')!

it('starts a condition without a date with the last day', async () => {
  expect(radio('过去')!.getAttribute('aria-checked')).toBe('true')
  await tap('确定')
  // `chosen` is shared by the tests of this file, so the latest call is the one to read.
  expect(chosen.mock.lastCall![0].item).toMatchObject({ timeType: 'LAST', variable: 1 })
})

it('confirms no earlier choice while the days of the new one are on their way', async () => {
  await vi.waitFor(() => expect(confirm().disabled).toBe(false))
  // The preview for the first row has been answered by now. This promise never settles, which
  // holds the next choice in its loading state for the rest of the test.
  backend.answers[preview] = () => new Promise(() => {})
  radio('本周')!.click()
  await nextTick()
  expect(confirm().disabled).toBe(true)
})

it('opens on the relative times again, whatever tab it was closed on', async () => {
  await vi.waitFor(() => expect(confirm().disabled).toBe(false))
  await tap('确定')
  await tap('日期')
  await vi.waitFor(() => expect(radio('过去')).toBeTruthy())
  // The popup is closed from the tab of fixed days, where no relative row exists. Opening it again
  // has to bring the rows back.
  await tap('指定时间')
  expect(radio('过去')).toBeNull()
  await tap('关闭')
  await tap('日期')
  await vi.waitFor(() => expect(radio('过去')).toBeTruthy())
})

it('takes the days of a chip that is tapped again after a day', async () => {
  // Only `Date` is faked; real timers keep running for anything that waits on them.
  vi.useFakeTimers({ toFake: ['Date'], now: +new Date('2024-03-17T12:00') })
  onTestFinished(() => void vi.useRealTimers())
  const choose = vi.fn()
  const { tap } = mount(DateRangeChoice, { label: '跟进时间', modelValue: [], 'onUpdate:modelValue': choose })
  await tap('跟进时间')
  await tap('近一周')
  // The chip stands for seven days including today, 11 to 17 March. A single day is tapped in
  // between, so the second tap on the chip has to set both ends again.
  document.querySelector<HTMLElement>('[aria-label="2024-03-15"]')!.click()
  await nextTick()
  await tap('近一周')
  await tap('确定')
  expect(choose).toHaveBeenCalledWith(['2024-03-11', '2024-03-17'])
})

it('moves the days of a chip along when the calendar is left open overnight', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: +new Date('2024-03-17T12:00') })
  const choose = vi.fn()
  const { tap } = mount(DateRangeChoice, { label: '跟进时间', modelValue: [], 'onUpdate:modelValue': choose })
  await tap('跟进时间')
  await tap('近一周')
  beginNextDay()
  await nextTick()
  await tap('确定')
  // The week has moved by one day at both ends, from 11–17 to 12–18 March, without another tap on
  // the chip.
  expect(choose).toHaveBeenCalledWith(['2024-03-12', '2024-03-18'])
})
