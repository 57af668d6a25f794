/** The settings of the line, paired-bar, ring and hour charts of the content and channel figures. */
import { numberOf } from '@/utils/looseFields'
import { linePointer, margins } from './options'
import type { ChartOption, RingSlice } from './types'

/**
 * One line of a chart. `values` follow the labels by position and may be of any type, as
 * `numberOf` converts them when the settings are built.
 */
export interface Series {
  name: string
  color: string
  values: unknown[]
}

/**
 * A missing label becomes empty text but keeps its place, so the values after it still stand above
 * their own labels.
 */
const slantedAxis = (labels: (string | undefined)[]) => ({
  type: 'category',
  data: labels.map(label => label ?? ''),
  boundaryGap: true,
  axisLabel: { margin: 12, rotate: 320, fontSize: 8, color: 'rgba(0, 0, 0, 0.45)' },
  axisTick: { show: true, alignWithLabel: true },
})
const shadowTooltip = { trigger: 'axis', axisPointer: { type: 'shadow' } }

/**
 * The labels decide whether the chart shows: without them the height is 0, even if the lines have
 * values. Echarts hands out `color` by position, so it is listed in the order of `lines`.
 * `minInterval: 1` keeps fractions off an axis that shows counts.
 */
export const lineOption = (labels: (string | undefined)[], lines: Series[]): ChartOption => ({
  height: labels.length ? 200 : 0,
  color: lines.map(line => line.color),
  tooltip: { trigger: 'axis', axisPointer: linePointer },
  grid: { ...margins, top: '4%' },
  xAxis: [slantedAxis(labels)],
  yAxis: [{ type: 'value', minInterval: 1 }],
  series: lines.map(({ name, values }) => ({
    type: 'line',
    name,
    smooth: true,
    // A single point has no line to show.
    showSymbol: labels.length === 1,
    lineStyle: { width: 1 },
    data: values.map(numberOf),
  })),
})

/**
 * The first colour belongs to `pv` and the second to `uv`. The bars and `pairLegend` both read
 * this list, which keeps the legend in step with the chart.
 */
const pairColors = ['#0D59D2', '#5AD8A6']

/** Visits and visitors side by side, one pair for each name. */
export const pairedBarsOption = (
  rows: { name: string; pv?: number; uv?: number }[],
  names: string[],
  height = 48 * rows.length,
): ChartOption => ({
  height: rows.length ? height : 0,
  color: pairColors,
  tooltip: shadowTooltip,
  // Long numbers need more room beside the longest bar.
  grid: {
    left: '17%',
    right: rows.some(row => numberOf(row.pv) > 99) ? 44 : '7%',
    top: 0,
    bottom: 0,
    containLabel: false,
  },
  xAxis: [{ type: 'value', boundaryGap: [0, 0.01], axisLabel: { show: false } }],
  yAxis: [{ type: 'category', inverse: true, axisTick: { show: false }, data: rows.map(row => row.name) }],
  series: (['pv', 'uv'] as const).map((key, at) => ({
    type: 'bar',
    name: names[at],
    barWidth: 13,
    label: { show: true, position: 'right', fontSize: 12, color: '#595959' },
    data: rows.map(row => numberOf(row[key])),
  })),
})

/**
 * Slice names are left out of the data, so a legend has to be drawn outside this chart from the
 * same slices. A centre text of up to five characters has size 20; from six on it shrinks to 14 to
 * fit the hole. Unlike the other charts here, the ring keeps its height when it has no slices.
 */
export const ringOption = (slices: RingSlice[], text: string, subtext: string): ChartOption => ({
  height: 132,
  title: {
    text,
    subtext,
    left: '45%',
    top: '35%',
    textAlign: 'center',
    itemGap: 4,
    textStyle: { fontSize: text.length > 5 ? 14 : 20, fontWeight: 'bold', color: '#333333' },
    subtextStyle: { fontSize: 12, color: '#999999' },
  },
  series: [
    {
      type: 'pie',
      radius: ['60%', '100%'],
      label: { show: false, position: 'center' },
      labelLine: { show: false },
      emphasis: { scale: false, label: { show: true, fontSize: 40, fontWeight: 'bold' } },
      itemStyle: { borderColor: '#FFFFFF', borderWidth: 1 },
      data: slices.map(({ value, color }) => ({ value, itemStyle: { color } })),
    },
  ],
})

/**
 * Labels and values are matched by position alone, so both lists must have the same order and
 * length. An empty list of labels gives a height of 0.
 */
export const hourColumnsOption = (labels: (string | undefined)[], values: unknown[]): ChartOption => ({
  height: labels.length ? 200 : 0,
  color: ['#3A74F2'],
  tooltip: shadowTooltip,
  grid: { top: '10%', left: 0, right: '2%', bottom: 0, containLabel: true },
  xAxis: [slantedAxis(labels)],
  yAxis: [{ type: 'value', minInterval: 1 }],
  series: [
    {
      type: 'bar',
      name: '访问量',
      label: { show: true, position: 'top', fontSize: 8, color: '#1D2541' },
      data: values.map(numberOf),
    },
  ],
})

/** The four figures of shared content, with the colours of their lines. */
export const visitLines = [
  { name: '总访问量', key: 'visitPv', color: '#6AD038' },
  { name: '总访问人数', key: 'totalVisitors', color: '#FFA827' },
  { name: '总分享量', key: 'sharePv', color: '#18D0CC' },
  { name: '总分享人数', key: 'totalSharers', color: '#3A74F2' },
] as const

/**
 * Names must come in the order given to `pairedBarsOption`, visits first. There are two colours,
 * so a third name would have none.
 */
export const pairLegend = (names: string[]) => names.map((name, at) => ({ name, color: pairColors[at] }))
