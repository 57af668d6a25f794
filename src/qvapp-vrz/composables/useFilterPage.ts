import { reactive } from 'vue'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { formatDate } from '@/utils/date'
import { deepClone } from '@/utils/deepClone'

export interface FilterOption {
  /** The query key that the option sets; "time" for a kind of time. */
  type: string
  value: any
  /** The chip's text, and the option's identity. */
  name: string
  startTime?: number
  endTime?: number
}

export interface FilterOptionGroup {
  name: string
  list: FilterOption[]
}

export interface FilterPageGroups {
  radioSelectList?: FilterOptionGroup[]
  multiSelectList?: FilterOptionGroup[]
  timeSelectList?: FilterOptionGroup[]
}

export type SelectFilterList = Record<'radioList' | 'multiList' | 'timeList', FilterOption[]>

export const emptyFilterList = (): SelectFilterList => ({ radioList: [], multiList: [], timeList: [] })

declare module '@/platform/events' {
  interface Events {
    /** To the filter page, and the choice back. */
    listFilterHeaderDown: SelectFilterList
    listFilterHeaderUp: SelectFilterList
    filterPageDown: SelectFilterList
    filterPageUp: SelectFilterList
  }
}

/** A chosen option is taken back. Outside the multiple choice a new one replaces the one of its type. */
export function toggleOption(chosen: readonly FilterOption[], option: FilterOption, isMultiple: boolean) {
  if (chosen.some(one => one.name === option.name)) return chosen.filter(one => one.name !== option.name)
  return [...chosen.filter(one => isMultiple || one.type !== option.type), { ...option }]
}

export interface FilterPageEvents {
  down: 'listFilterHeaderDown' | 'filterPageDown'
  up: 'listFilterHeaderUp' | 'filterPageUp'
}

/** The selection of a full-page filter. It arrives by the event `down` and returns by the event `up`. */
export function useFilterPage(names: FilterPageEvents) {
  const selection = reactive(emptyFilterList())
  const range = reactive({ startTime: Date.now(), endTime: Date.now() })

  useEvent(names.down, given => {
    Object.assign(selection, emptyFilterList(), deepClone(given))
    const [time] = selection.timeList
    range.startTime = time?.startTime || range.startTime
    range.endTime = time?.endTime || range.endTime
  })

  return {
    selection,
    range,
    toggle(kind: keyof SelectFilterList, option: FilterOption) {
      selection[kind] = toggleOption(selection[kind], option, kind === 'multiList')
    },
    async confirm() {
      const [start, end] = [range.startTime, range.endTime].map(time => formatDate(time, 'YYYY-MM-DD'))
      if (selection.timeList.length && start > end) return showToast('结束时间不能小于开始时间')
      const timeList = selection.timeList.map(option => ({ ...option, ...range }))
      const chosen = deepClone({ ...selection, timeList })
      await goBackOrHome()
      events.emit(names.up, chosen)
    },
  }
}
