/*
 * Covers two ways in which a date choice and the page's own value meet: a tap must outlast a new
 * rendering of the page, and a reset must reach the page's models. Both tests mount a parent that
 * owns the value and look at the calendar or at that value afterwards.
 */
import { h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import DateRangeChoice from '../DateRangeChoice.vue'
import type { DynamicTimeChoice } from './dynamicChoice'
import QvDatetimePicker from './QvDatetimePicker.vue'

it('keeps the day just tapped when the page renders again with the same value', async () => {
  const renders = ref(0)
  const picker = ref<InstanceType<typeof QvDatetimePicker>>()
  // The title reads `renders`, so raising it renders the parent again. Each rendering passes a new
  // array with the same two days, which must not count as a new value.
  mount(() =>
    h(QvDatetimePicker, {
      ref: picker,
      type: 'daterange',
      title: String(renders.value),
      modelValue: ['2026-03-02', '2026-03-04'],
    }),
  )
  picker.value!.show()
  const day = (name: string) => document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!
  await nextTick()
  await nextTick()
  day('2026-03-10').click()
  renders.value++
  await nextTick()
  await nextTick()
  // The tap on the 10th began a new range, so the old end on the 4th is no longer pressed.
  expect(['2026-03-04', '2026-03-10'].map(name => day(name).getAttribute('aria-pressed'))).toEqual([
    'false',
    'true',
  ])
})

it('empties a range of days, and a relative time, with "重置"', async () => {
  const days = ref(['2026-03-02', '2026-03-08'])
  const time = ref<DynamicTimeChoice | undefined>({ value: days.value, item: { timeType: 'LASTWEEK' } })
  const { tap } = mount(() =>
    h(DateRangeChoice, {
      label: '日期',
      modelValue: days.value,
      'onUpdate:modelValue': now => (days.value = now),
      dynamicsTime: time.value,
      'onUpdate:dynamicsTime': now => (time.value = now),
    }),
  )
  await tap('日期：')
  const reset = () => [...document.querySelectorAll('button')].find(one => one.textContent.trim() === '重置')
  await expect.poll(reset).toBeTruthy()
  reset()!.click()
  // Both models are emptied by the reset itself, with no tap to confirm it.
  expect([days.value, time.value]).toEqual([[], undefined])
})
