/** The settings of the column, bar and pie charts of the dashboards. */
import { listOf } from '@/qv-base/http/dataOf'
import { shorten } from '@/utils/cutText'
import { numberOf } from '@/utils/looseFields'
import type { StatisticalParams } from '../../util/statisticalParams'
import type { Split } from '../../util/statisticsRecords'
import type { ChartOption, ChartParams, PieSlice } from './types'

export type ColumnLayout = 'horizontal' | 'horizontalDefault' | 'verticalDefault'

/**
 * Builds a single series. Names and values come from the same rows in the same order, so a
 * position in `axis` and in the series stands for one row, and `data` keeps that row for later
 * use.
 */
export function barParams(
  split: Split | null | undefined,
  color: string[],
  param?: StatisticalParams,
  seriesName = '',
): ChartParams {
  const data = listOf(split?.data)
  return {
    total: numberOf(split?.total),
    data,
    axis: data.map(row => row.name ?? ''),
    seriesData: [data.map(row => numberOf(row.value))],
    seriesName: [seriesName],
    color,
    param,
  }
}

export const linePointer = { type: 'line', lineStyle: { type: 'solid', color: 'rgba(0, 0, 0, 0.3)' } }
export const margins = { left: '3%', right: '10%', bottom: '3%', containLabel: true }
const bare = { axisLine: { show: false }, axisTick: { show: false } }
const hiddenAxis = [{ type: 'value', show: false }]
const valueLabel = (position: string) => ({ show: true, position, color: '#8E97B1', fontSize: 10 })
/**
 * `more` is spread last, so a caller can replace any of these defaults.
 */
const bar = (borderRadius: number | number[], more: object) => ({
  type: 'bar',
  barWidth: 12,
  itemStyle: { borderRadius },
  ...more,
})

/**
 * Prefers the name inside the item's data to the one on the item itself. A missing item gives
 * empty text, and a missing value is shown as 0.
 */
export const tooltipText = (item?: { name?: string; value?: unknown; data?: { name?: string } | null }) => {
  if (!item) return ''
  const name = String(item.data?.name ?? item.name ?? '')
  return `${shorten(name, 8)}  ${item.value ?? 0}`
}

/**
 * Adds white once when there are more series than colours: two colours for three series become
 * three. A list that is long enough comes back unchanged.
 */
const colorsFor = (count: number, colors: string[]) =>
  count > colors.length ? [...colors, '#FFFFFF'] : colors

/**
 * `seriesName` decides how many series are drawn: values at a position without a name are left
 * out.
 */
function vertical({ axis = [], seriesData = [], seriesName = [], color }: ChartParams): ChartOption {
  const axisLabel = { margin: 12, rotate: 0, fontSize: 8, color: 'rgba(0, 0, 0, 0.45)' }
  return {
    height: 192,
    color: colorsFor(seriesName.length, color ?? ['#3A74F2']),
    tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
    grid: { ...margins, height: 162, top: 30 },
    xAxis: [{ type: 'category', data: axis, axisLabel, ...bare }],
    yAxis: hiddenAxis,
    series: seriesName.map((name, at) => bar(2, { name, data: seriesData[at], label: valueLabel('top') })),
  }
}

function horizontal({ axis = [], seriesData = [], seriesName = [], color }: ChartParams, isStacked: boolean) {
  // Echarts draws the first category of an upright axis at the bottom, so values and labels are
  // both reversed to put the first row on top. Reversing just one of them would pair values with
  // the wrong labels. The spread makes a copy first, as `reverse` changes a list in place.
  const seriesAt = (at: number) => ({
    name: seriesName[at],
    ...(isStacked && { stack: '总量' }),
    data: [...(seriesData[at] ?? [])].reverse(),
  })
  // The third stacked bar repeats the second one's values, with a label at its left edge, just
  // beyond the coloured parts. Corner radii run clockwise from the top left, so the first part is
  // rounded on the left and the second on the right.
  const series = isStacked
    ? [
        bar([2, 0, 0, 2], seriesAt(0)),
        bar([0, 2, 2, 0], seriesAt(1)),
        bar([2, 0, 0, 2], { ...seriesAt(1), name: '百分比', label: valueLabel('insideLeft') }),
      ]
    : [bar(2, { ...seriesAt(0), label: valueLabel('right') })]
  // With a `lineHeight`, short names would take the whole width, too.
  const twoLines = { width: 96, height: 28, overflow: 'break', lineOverflow: 'truncate' }
  const axisLabel = { fontSize: 12, color: 'rgba(25, 34, 61, 1)', ...twoLines }
  // The length is read without a check, because `columnOption` has already turned away a missing
  // or empty first series.
  return {
    height: 32 * seriesData[0].length + 32,
    color: colorsFor(series.length, color ?? (isStacked ? ['#0B8EFD', '#3BDC9A', '#FFFFFF'] : ['#0B8EFD'])),
    tooltip: { trigger: 'item', axisPointer: linePointer },
    ...(isStacked && { legend: { bottom: -3, align: 'auto', data: seriesName } }),
    grid: { ...margins, top: 0 },
    xAxis: hiddenAxis,
    yAxis: [{ type: 'category', data: [...axis].reverse(), axisLabel, ...bare }],
    series,
  }
}

/**
 * The first series alone decides whether there is something to draw. Both horizontal layouts share
 * one function, and just 'horizontal' stacks its bars.
 */
export function columnOption(params: ChartParams, type: ColumnLayout): ChartOption {
  if (!params.seriesData?.[0]?.length) return { height: 0 }
  return type === 'verticalDefault' ? vertical(params) : horizontal(params, type === 'horizontal')
}

const barsInWindow = 5

/** Vertical bars in a scroll window that opens one bar before the active one; the others are paler. */
export function timelineOption(params: ChartParams): ChartOption {
  const count = params.seriesData?.[0]?.length
  if (!count) return { height: 0 }
  // Without `activeObj` the first bar counts as active. The index also places the window: for
  // point 3 of eight, 37 less 12.5 gives a start of 24.5 percent.
  const { index = 0, activeColor = [] } = params.activeObj ?? {}
  const base = vertical(params)
  // The distance from the first to the last bar in the window: ten points give 4, three give 2. It
  // serves as both the smallest and the largest span, so the window keeps its size.
  const span = Math.min(barsInWindow, count) - 1
  // `vertical` makes this axis anew for each call, so it can be changed here. `yAxis` is one
  // object shared between charts and must not be changed this way.
  base.xAxis[0].axisLabel = { margin: 12, fontSize: 10, interval: 0, hideOverlap: true }
  return {
    ...base,
    grid: { ...base.grid, right: '3%' },
    tooltip: {
      ...base.tooltip,
      triggerOn: 'mousemove|click',
      enterable: true,
      // An axis tooltip receives a list with one item for each series; the text shows the first.
      formatter: (items: Parameters<typeof tooltipText>[0][]) => tooltipText(items[0]),
    },
    series: base.series.map((series: { data: number[] }, at: number) => ({
      ...series,
      barGap: '60%',
      label: { ...valueLabel('top'), opacity: 1 },
      data: series.data.map((value, point) => ({
        value,
        itemStyle: point === index ? { color: activeColor[at] } : { opacity: 0.45 },
      })),
    })),
    dataZoom: [
      {
        type: 'inside',
        start: Math.max(0, Math.floor((index / count) * 100) - 100 / count),
        end: 100,
        minValueSpan: span,
        maxValueSpan: span,
        zoomLock: true,
        preventDefaultMouseMove: false,
      },
    ],
  }
}

const solidColors = ['#2F60F1', '#3BDC9A', '#1BCAF0', '#8259F6', '#FACD90', '#3AA58A', '#1C3A91', '#C23A30']
/**
 * Reads three pairs of hex digits after the `#`, so it needs the six-digit form: '#2F60F1' becomes
 * 'rgba(47, 96, 241, 0.6)'.
 */
const paler = (hex: string) =>
  `rgba(${[1, 3, 5].map(at => parseInt(hex.slice(at, at + 2), 16)).join(', ')}, 0.6)`
/**
 * Positions 8 to 15 are the paler forms of 0 to 7; position 16 starts over with the first colour.
 */
const sliceColors = [...solidColors, ...solidColors.map(paler)]
export const sliceColor = (index: number) => sliceColors[index % sliceColors.length]

/**
 * The figure in the middle is the given `total`; it is not added up from the slices, so the caller
 * has to keep the two in step.
 */
export function pieOption({ seriesData = [], total = 0 }: ChartParams<PieSlice>): ChartOption {
  if (!seriesData.length) return { height: 0 }
  return {
    height: 258,
    tooltip: { trigger: 'item', formatter: tooltipText },
    title: { text: `${total}组`, subtext: '客户总数', top: '42%', left: 'center', itemGap: 6 },
    series: [
      {
        type: 'pie',
        radius: ['38%', '70%'],
        avoidLabelOverlap: false,
        label: { show: false },
        labelLine: { show: false },
        // By name, slices that share one would also share their colour.
        data: seriesData.map(({ value, name }, at) => ({
          value,
          name,
          itemStyle: { color: sliceColor(at) },
        })),
      },
    ],
  }
}
