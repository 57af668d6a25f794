import { h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import QvDatetimePicker from './QvDatetimePicker.vue'

it('keeps the day just tapped when the page renders again with the same value', async () => {
  const renders = ref(0)
  const picker = ref<InstanceType<typeof QvDatetimePicker>>()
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
  expect(['2026-03-04', '2026-03-10'].map(name => day(name).getAttribute('aria-pressed'))).toEqual([
    'false',
    'true',
  ])
})
