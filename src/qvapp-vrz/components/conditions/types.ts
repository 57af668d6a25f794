import type { Id, TreeNode } from '../../util/api/records'

export interface SortOption {
  label: string
  value: number
  field?: string
}

export interface ChooserTree {
  /** False hides the group column of the two-column chooser. */
  showGroup?: boolean
  list?: TreeNode[] | null
}

export interface FilterOption {
  /** Unique within the cell. */
  id: string
  name: string
  /** What the page puts into its query, and under which key. */
  value: any
  field?: string
  startTime?: number
  endTime?: number
}

export interface FilterGroup {
  id: string
  name: string
  type?: string
  value?: string
  /** `radioTime`: one time kind with a start and an end date. `input`: a number instead of chips. */
  actionType: 'multi' | 'radio' | 'radioTime' | 'input'
  children?: FilterOption[] | null
  field?: string
  placeholder?: string
  suffix?: string
}

export interface FiltrateSelection {
  selectId?: string[]
  timeData?: { timeId?: string; startTime?: number; endTime?: number }
  inputData?: Record<string, string>
}

export interface FiltrateResult {
  select: FilterOption[]
  timeList: FilterOption[]
}

export interface TimeRangePick {
  /** Empty text while unset. */
  startTime: number | string
  endTime: number | string
  startTimeFormatted: string
  endTimeFormatted: string
}

/** One cell of the filter bar. */
export interface ConditionTab {
  id: Id
  /** "filter" on the last tab makes it the fixed "筛选" button; "time" opens no panel. */
  type: string
  text: string
  componentType: 'sort' | 'choose' | 'source' | 'filtrate' | 'fastTime' | 'timePicker'
  /** The key of this cell's value in the result. */
  field: string
  /** `SortOption`s, one `ChooserTree`, or `FilterGroup`s. */
  data?: any[] | null
  /** [sort value], chosen ids, a `FiltrateSelection`, [chip index] or [start, end]. */
  defaultValue?: any
}

export interface PanelResult {
  ids: Id[]
  filter: FiltrateResult
  filterSelIds: FiltrateSelection
  filterType: string
}
