/*
 * Keeps the state behind the filter bar in two places: cells for display, and a plain record of
 * values for the page. Building copies the tabs into cells and turns each default into a value,
 * without reporting. A panel is opened with `toggle`, and confirming it closes it, updates the
 * value and the cell together and reports all values. A date chip takes the same path without a
 * panel.
 */
import { computed, ref, watch } from 'vue'
import type { DateChipRange } from '@/components/picker/periodChips'
import { formatDate } from '@/utils/date'
import { deepClone } from '@/utils/deepClone'
import { resolveFilter, startSelection } from './filterSelection'
import type { ConditionTab, FiltrateResult, PanelResult, SortOption, TimeRangePick } from './types'

/** The bar's working copy of a tab. */
export interface ConditionCell extends ConditionTab {
  hasActive: boolean
  /** How many values are chosen. */
  num: number
}

/** One value for each tab, under the tab's `field`. */
export type ConditionValues = Record<string, any>

const dayText = (time: number | string) => (time ? formatDate(time, 'YYYY-MM-DD') : '')

export const timeRangePick = (startTime: number | string, endTime: number | string): TimeRangePick => ({
  startTime,
  endTime,
  startTimeFormatted: dayText(startTime),
  endTimeFormatted: dayText(endTime),
})

const countOf = ({ select, timeList }: FiltrateResult) => select.length + timeList.length

/** A tab's starting value, and what that changes on its cell. */
function startOf({ componentType, data, defaultValue }: ConditionTab): [unknown, Partial<ConditionCell>] {
  const counted = (num: number) => ({ num, hasActive: num > 0 })
  switch (componentType) {
    case 'sort': {
      // Compared as text, so a default of '1' finds the option with the value 1. Without a match
      // the value is an empty object and the tab keeps its caption.
      const option: SortOption | undefined = data?.find(
        one => String(one.value) === String(defaultValue?.[0]),
      )
      return option ? [option, { text: option.label, hasActive: true }] : [{}, {}]
    }
    case 'filtrate': {
      // `inputData` is emptied, so a typed number in the default adds neither a record nor to the
      // count.
      const filter = resolveFilter(data ?? [], { ...startSelection(defaultValue), inputData: {} })
      return [filter, counted(countOf(filter))]
    }
    case 'fastTime':
      return [{ index: defaultValue?.[0] ?? 0 }, {}]
    case 'timePicker': {
      const pick = timeRangePick(defaultValue?.[0] || '', defaultValue?.[1] || '')
      return [pick, pick.startTime || pick.endTime ? { text: '选择时间', hasActive: true } : {}]
    }
    // Reached by 'choose' and 'source'. A default that is not a list counts as no ids.
    default: {
      const ids = Array.isArray(defaultValue) ? [...defaultValue] : []
      return [ids, counted(ids.length)]
    }
  }
}

/** The state of the filter bar. `report` gets a copy of all values after every change by the user. */
export function useConditions(
  tabs: () => readonly ConditionTab[],
  report: (values: ConditionValues) => void,
) {
  const cells = ref<ConditionCell[]>([])
  const openIndex = ref(-1)
  // Undefined while the index is -1, that is, while no panel is open.
  const openCell = computed<ConditionCell | undefined>(() => cells.value[openIndex.value])
  const dateChip = ref<{ index: number; data?: DateChipRange }>({ index: 0 })
  let returnData: ConditionValues = {}
  const close = () => void (openIndex.value = -1)

  function build() {
    close()
    returnData = {}
    // Works on a copy, because confirming writes new defaults into the cells while the page's tabs
    // must keep theirs for the next build. `state` is spread last so that it can replace the
    // caption and the zero count.
    cells.value = deepClone([...tabs()]).map(tab => {
      const [value, state] = startOf(tab)
      returnData[tab.field] = value
      if (tab.componentType === 'fastTime') dateChip.value = value as { index: number }
      return { ...tab, hasActive: false, num: 0, ...state }
    })
  }

  // New option data alone, such as a refreshed list of consultants, keeps the user's choices.
  const signature = () => JSON.stringify(tabs().map(({ data, ...tab }) => tab))
  // The signature at the last run of the watcher. JSON text of a list is at least '[]', so the
  // empty start makes the first run build.
  let built = ''
  watch(
    tabs,
    () => {
      // An equal signature means the same tabs in the same order, so cells and tabs can be matched
      // by position.
      if (signature() !== built) build()
      else cells.value.forEach((cell, at) => (cell.data = deepClone(tabs()[at].data ?? [])))
      built = signature()
    },
    { deep: true, immediate: true },
  )

  // The page gets a copy, so changing a report cannot alter the stored values or later reports.
  function store(cell: ConditionCell, value: unknown, state: Partial<ConditionCell>) {
    returnData[cell.field] = value
    Object.assign(cell, state)
    report(deepClone(returnData))
  }

  function confirm(value: unknown, state: Partial<ConditionCell>) {
    // Must be read before `close`, which makes `openCell` undefined. A panel therefore has to be
    // open whenever something is confirmed.
    const cell = openCell.value!
    close()
    store(cell, value, state)
  }

  return {
    cells,
    openCell,
    openIndex,
    dateChip,
    close,
    toggle(index: number) {
      // A tap on the open cell closes it, and a tap on another moves the panel there directly.
      if (cells.value[index].type !== 'time') openIndex.value = openIndex.value === index ? -1 : index
    },
    /** Captions and remembered choices stay, and nothing is reported. */
    reset() {
      close()
      returnData = {}
      for (const cell of cells.value) Object.assign(cell, { hasActive: false, num: 0 })
    },
    chooseSort: (option: SortOption) =>
      confirm(option, { defaultValue: [option.value], text: option.label, hasActive: true }),
    confirmPanel({ ids, filter, filterSelIds }: PanelResult) {
      const isFiltrate = openCell.value!.componentType === 'filtrate'
      // Two chips and a time chip count as 3; in the other panels each id counts as one.
      const num = isFiltrate ? countOf(filter) : ids.length
      confirm(isFiltrate ? filter : ids, {
        defaultValue: isFiltrate ? filterSelIds : ids,
        num,
        hasActive: num > 0,
      })
    },
    confirmTimes(pick: TimeRangePick) {
      const { startTime, endTime } = pick
      confirm(pick, {
        defaultValue: [startTime, endTime],
        text: '选择时间',
        hasActive: !!(startTime || endTime),
      })
    },
    // Takes the cell as an argument, since no panel needs to be open. The empty state leaves its
    // caption and mark alone.
    chooseDateChip(cell: ConditionCell, choice: { index: number; data: DateChipRange }) {
      dateChip.value = choice
      store(cell, choice, {})
    },
  }
}
