import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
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

const radio = (label: string) => document.querySelector<HTMLElement>(`[role=radio][aria-label="${label}"]`)
const confirm = () =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === '确定')!

it('starts a condition without a date with the last day', async () => {
  expect(radio('过去')!.getAttribute('aria-checked')).toBe('true')
  await tap('确定')
  expect(chosen.mock.lastCall![0].item).toMatchObject({ timeType: 'LAST', variable: 1 })
})

it('confirms no earlier choice while the days of the new one are on their way', async () => {
  await vi.waitFor(() => expect(confirm().disabled).toBe(false))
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
  await tap('指定时间')
  expect(radio('过去')).toBeNull()
  await tap('关闭')
  await tap('日期')
  await vi.waitFor(() => expect(radio('过去')).toBeTruthy())
})
