import type { Id } from '../../util/api/records'
import type { StatisticalParams } from '../../util/statisticalParams'
import type { BarListRow } from '../../util/statisticsRecords'

export interface PieSlice {
  value: number
  name: string
  fieldId?: Id
  channelId?: Id
  id?: Id
  extKeyId?: Id
  estateIds?: Id[]
  totalRecords?: number
  selectIName?: string
  /** Laid over the stored drill-down record when the slice is opened. */
  realCover?: StatisticalParams
}

/** What a page gives to a chart. A series is a list of numbers along `axis`; a pie takes slices instead. */
export interface ChartParams<Series = number[]> {
  axis?: string[]
  seriesData?: Series[]
  seriesName?: string[]
  color?: string[]
  total?: number
  activeObj?: { index: number; activeColor: string[] }
  data?: BarListRow[]
  maxVal?: number
  /** The request behind the data, for drill-downs. */
  param?: StatisticalParams
}

/** The settings for `Chart`. A height of 0 means that there is nothing to draw. */
export interface ChartOption {
  height: number
  [setting: string]: any
}

export interface RingSlice {
  name: string
  value: number
  color: string
  /** The value as the legend shows it. */
  text: string
}
