import { computed, onMounted, reactive, shallowRef } from 'vue'
import { wholeDays } from '@/qvapp-quantum/utils/condition'
import { alignPeriod, dateText, type DateRangeChange } from '@/qvapp-quantum/utils/period'
import { getTimeSelection, setTimeSelection, type TimeSelection } from '@/services/vureDirStorage'
import { defaultTimeSelection } from './defaults'

const store = (time: TimeSelection) => setTimeSelection({ ...time, storedOn: dateText() })

function storedPeriod(): TimeSelection {
  const { pdate, ptabIndex, storedOn } = getTimeSelection()
  if (Array.isArray(pdate) && pdate.length >= 2) {
    const { tab, range } = alignPeriod(ptabIndex || '0', pdate, dateText(), storedOn)
    return { pdate: wholeDays(range), ptabIndex: tab }
  }
  const today = defaultTimeSelection()
  store(today)
  return today
}

/** The period that the board and its detail pages share through storage. */
export function usePeriod(onChange: (change: DateRangeChange) => unknown) {
  const time = shallowRef(storedPeriod())

  // The date selector repeats the restored period while it starts.
  let hasInitLevel = true
  onMounted(() => (hasInitLevel = false))

  function timeChange(change: DateRangeChange) {
    if (hasInitLevel) return
    const { date, type } = change
    time.value = { pdate: wholeDays(date), ptabIndex: type.id }
    store(time.value)
    onChange(change)
  }

  /** Takes over a period that another page has stored. Returns whether it differed. */
  function restore() {
    const stored = storedPeriod()
    if (JSON.stringify(stored) === JSON.stringify(time.value)) return false
    time.value = stored
    return true
  }

  const range = computed(() => ({ startTime: time.value.pdate[0], endTime: time.value.pdate[1] }))
  return reactive({ time, range, timeChange, restore })
}

export type Period = ReturnType<typeof usePeriod>
