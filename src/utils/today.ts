import dayjs from 'dayjs'
import { computed, ref, shallowRef } from 'vue'

const startOfDay = () => new Date().setHours(0, 0, 0, 0)
const noted = shallowRef(startOfDay())

/**
 * The first millisecond of today. What a template, `computed` or `watch` derives from it follows at midnight, and when
 * the app comes back to the front on another day.
 */
export function today(): number {
  void noted.value
  return startOfDay()
}

/** "YYYY-MM-DD" */
export const todayText = () => dayjs(today()).format('YYYY-MM-DD')

/** A day for a calendar to choose, today at first. While it is today, it stays today past midnight. */
export function chosenDay() {
  const other = ref('')
  return computed({
    get: () => other.value || todayText(),
    set: day => (other.value = day === todayText() ? '' : day),
  })
}

export const noteDay = () => void (noted.value = startOfDay())

export function watchMidnight() {
  noteDay()
  setTimeout(watchMidnight, new Date().setHours(24, 0, 0, 0) - Date.now())
}
