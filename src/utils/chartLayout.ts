import { screenInfo } from '@/platform/screen'
import { deepClone } from './deepClone'
import { isRecord } from './looseFields'

/** Room and readable labels for charts on a phone; what the option itself sets comes first. */

export type ChartRecord = Record<string, any>

/** Charts take one record or a list of them; a model may put other things beside them. */
export const asList = (value: any): ChartRecord[] => [value].flat().filter(isRecord)

const pointsOf = (series: ChartRecord): unknown[] => [series.data ?? []].flat()

const text = (color: string, fontSize: number, lineHeight = 14) => ({ color, fontSize, lineHeight })

/** An axis with data needs no type. */
const isCategoryAxis = ({ type, data }: ChartRecord) => (type ? type === 'category' : Boolean(data))

const namesOn = ({ data }: ChartRecord) => [data ?? []].flat().map((name: any) => String(name?.value ?? name))
const widestOf = (names: string[]) =>
  5.5 * Math.max(0, ...names.map(name => name.replace(/[^ -~]/g, 'xx').length))

/** Long names beside bars take the left margin, and are cut before the bars become too short. */
export function shortenNames(option: ChartRecord): ChartRecord {
  const [axis, ...others] = asList(option.yAxis)
  if (!axis || widestOf(namesOn(axis)) < 77) return option
  const named = { ...axis, axisLabel: { ...axis.axisLabel, width: 120, overflow: 'truncate' } }
  return {
    ...option,
    grid: { ...option.grid, left: 8 },
    yAxis: Array.isArray(option.yAxis) ? [named, ...others] : named,
  }
}

/** Bars below each other need a line each for their names. */
export const heightWithNames = (option: ChartRecord | undefined, least: number) =>
  Math.max(least, 140 + 18 * namesOn(asList(option?.yAxis)[0] ?? {}).length)

/**
 * Names every bar above `axis`. Names that don't fit beside each other are slanted.
 * `margins` is how much narrower than the screen the axis is.
 */
export function nameBars(axis: ChartRecord, margins: number): ChartRecord {
  if (!isCategoryAxis(axis)) return axis
  const { axisLabel } = axis
  const names = namesOn(axis)
  const share = (screenInfo().windowWidth - margins) / names.length
  const widest = widestOf(names)
  // From this angle on, slanted lines of text don't touch.
  const steepness = (Math.asin(Math.min(1, 15 / share)) * 180) / Math.PI
  const fits =
    widest + 8 <= share || steepness <= axisLabel?.rotate || names.some(name => name.includes('\n'))
  const slanted = {
    interval: 0,
    rotate: Math.max(45, Math.ceil(steepness)),
    hideOverlap: share < 10,
    width: widest > 120 ? 120 : undefined,
    overflow: 'truncate',
  }
  return { ...axis, axisLabel: { interval: 0, hideOverlap: true, ...axisLabel, ...(!fits && slanted) } }
}

function styleAxes(axes: any, axisName: 'xAxis' | 'yAxis', horizontal: boolean): ChartRecord[] {
  return asList(axes).map((axis, index) => {
    const isCategory = isCategoryAxis(axis)
    return {
      ...axis,
      axisLabel: {
        ...text('#667085', 11),
        hideOverlap: true,
        ...(isCategory && { interval: 0 }),
        ...axis.axisLabel,
      },
      ...(axis.type === 'value' && {
        // The lines of a second scale would run beside those of the first.
        splitLine: { show: !index, lineStyle: { color: '#e5e7eb', type: 'solid' }, ...axis.splitLine },
      }),
      ...(axisName === 'xAxis' &&
        !horizontal &&
        isCategory && { axisTick: { alignWithLabel: true, ...axis.axisTick } }),
    }
  })
}

const lengthOf = (point: any, axisName: string): number => {
  const given = isRecord(point) ? point.value : point
  const value = Number(Array.isArray(given) ? given[axisName === 'xAxis' ? 0 : 1] : given)
  return Number.isFinite(value) ? Math.max(0, value) : 0
}

/** The longest bar or highest point, stacked ones as a whole, and the farthest mark line. */
function farthest(drawn: ChartRecord[], axisName: string) {
  const stacks = new Map<unknown, number[]>()
  for (const series of drawn) {
    const key = series.stack || series
    const heights = stacks.get(key) ?? []
    pointsOf(series).forEach(
      (point, index) => (heights[index] = (heights[index] ?? 0) + lengthOf(point, axisName)),
    )
    stacks.set(key, heights)
  }
  const marks = drawn.flatMap(({ markLine }) =>
    asList(markLine?.data).map(mark => lengthOf(mark[axisName], axisName)),
  )
  return [...stacks.values()]
    .flat()
    .concat(marks)
    .reduce((most, one) => Math.max(most, one), 0)
}

function ceilingOf(most: number) {
  const wanted = 1.24 * most
  const step = 10 ** (Math.floor(Math.log10(wanted)) - 1)
  return Number((Math.ceil(Number((wanted / step).toPrecision(12))) * step).toPrecision(12))
}

/** Room beyond the longest bar for its label, on every axis that has bars. */
function scaleValueAxis(option: ChartRecord, horizontal: boolean): ChartRecord[] {
  const name = horizontal ? 'xAxis' : 'yAxis'
  const axes = styleAxes(option[name], name, horizontal)
  return axes.map((axis, index) => {
    const drawn = asList(option.series).filter(
      series => axes.length === 1 || (series[`${name}Index`] ?? 0) === index,
    )
    const most = drawn.some(({ type }) => type === 'bar') ? farthest(drawn, name) : 0
    return axis.type === 'value' && most
      ? { ...axis, max: Math.max(Number(axis.max) || 0, ceilingOf(most)) }
      : axis
  })
}

function layoutBar(series: ChartRecord, horizontal: boolean, barCount: number): ChartRecord {
  const { label, markLine } = series
  return {
    ...series,
    barMaxWidth: series.barMaxWidth ?? (horizontal ? 18 : 34),
    clip: false,
    label: label?.show
      ? {
          position: horizontal ? 'right' : 'top',
          ...text('#344054', 11),
          distance: 4,
          // From three bars on, such boxes would hide each other's values.
          ...((horizontal || barCount < 3) && {
            width: horizontal ? 64 : 52,
            overflow: 'truncate',
          }),
          ...label,
        }
      : label,
    labelLayout: { hideOverlap: true, ...series.labelLayout },
    ...(markLine && {
      markLine: {
        ...markLine,
        symbol: markLine.symbol ?? ['none', 'none'],
        label: {
          ...markLine.label,
          show: true,
          position: 'insideEndTop',
          color: '#475467',
          fontSize: 10,
          width: 76,
          overflow: 'truncate',
        },
        lineStyle: { color: '#475467', type: 'dashed', width: 1, ...markLine.lineStyle },
      },
    }),
  }
}

export function layoutAxisChart(given: ChartRecord): ChartRecord {
  const option: ChartRecord = deepClone(given)
  const horizontal = asList(option.xAxis)[0]?.type === 'value' && asList(option.yAxis)[0]?.type === 'category'
  const title = asList(option.title)[0]
  const titled = Boolean(title?.text || title?.subtext)
  const room = {
    top: titled ? 86 : 42,
    bottom: horizontal ? 28 : 56,
    left: horizontal ? 84 : 44,
    right: horizontal ? 52 : 46,
  }
  const grid = asList(option.grid)[0] ?? {}
  const margins = Object.entries(room).map(([side, least]) => [
    side,
    typeof grid[side] === 'number' ? Math.max(grid[side], least) : least,
  ])

  const valueAxes = scaleValueAxis(option, horizontal)
  const bars = asList(option.series).filter(({ type }) => type === 'bar')
  const barCount = bars.flatMap(pointsOf).length
  // What the page, the grid and the labels of the value axes take of the screen's width.
  const besideBars = 136 + 26 * valueAxes.length
  const nameAxis = (axis: ChartRecord) => (bars.length ? nameBars(axis, besideBars) : axis)
  const [xAxis, yAxis] = horizontal
    ? [valueAxes, styleAxes(option.yAxis, 'yAxis', horizontal)]
    : [styleAxes(option.xAxis, 'xAxis', horizontal).map(nameAxis), valueAxes]
  return shortenNames({
    ...option,
    grid: { ...grid, ...Object.fromEntries(margins), containLabel: true },
    ...(titled && {
      title: {
        left: 'center',
        top: 8,
        ...title,
        textStyle: {
          ...text('#111827', 14, 18),
          fontWeight: 600,
          width: 260,
          overflow: 'truncate',
          ...title.textStyle,
        },
        subtextStyle: { ...text('#667085', 11), width: 260, overflow: 'break', ...title.subtextStyle },
      },
    }),
    tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' }, ...option.tooltip },
    series: asList(option.series).map(series =>
      series.type === 'bar' ? layoutBar(series, horizontal, barCount) : series,
    ),
    xAxis: Array.isArray(option.xAxis) ? xAxis : xAxis[0],
    yAxis: Array.isArray(option.yAxis) ? yAxis : yAxis[0],
  })
}
