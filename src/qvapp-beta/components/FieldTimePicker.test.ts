/*
 * Opens the picker on a date decades back and confirms it untouched, expecting the callback to
 * receive the same time to the second.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import FieldTimePicker from './FieldTimePicker.vue'

it('opens on a birthday, and confirms it', async () => {
  const confirmed = vi.fn()
  const { tap, view } = mount(FieldTimePicker)
  ;(view as unknown as InstanceType<typeof FieldTimePicker>).open('1985-05-03 08:30:00', confirmed)
  await tap('确定')
  expect(confirmed).toHaveBeenCalledWith('1985-05-03 08:30:00')
})
