import { deepClone } from './deepClone'
import { isRecord } from './looseFields'

/** Room and readable labels for charts on a phone; what the option itself sets comes first. */

export type ChartRecord = Record<string, any>

/** Charts take one record or a list of them; a model may put other things beside them. */
export const asList = (value: any): ChartRecord[] => [value].flat().filter(isRecord)

const pointsOf = (series: ChartRecord): unknown[] => [series.data ?? []].flat()

const text = (color: string, fontSize: number, lineHeight = 14) => ({ color, fontSize, lineHeight })

function styleAxes(axes: any, axisName: 'xAxis' | 'yAxis', horizontal: boolean): ChartRecord[] {
  return asList(axes).map(axis => {
    const isCategory = axis.type === 'category'
    return {
      ...axis,
      axisLabel: {
        ...text('#667085', 11),
        hideOverlap: true,
        ...(isCategory && { interval: 0 }),
        ...axis.axisLabel,
      },
      ...(axis.type === 'value' && {
        splitLine: { lineStyle: { color: '#e5e7eb', type: 'solid' }, ...axis.splitLine },
      }),
      ...(axisName === 'xAxis' &&
        !horizontal &&
        isCategory && { axisTick: { alignWithLabel: true, ...axis.axisTick } }),
    }
  })
}

const lengthOf = (point: any): number => {
  const value = Number(point && typeof point === 'object' && !Array.isArray(point) ? point.value : point)
  return Number.isFinite(value) ? Math.max(0, value) : 0
}

/** The longest bar, stacked ones as a whole, and the farthest mark line. */
function farthest(bars: ChartRecord[], markAxis: string) {
  const stacks = new Map<unknown, number[]>()
  for (const bar of bars) {
    const key = bar.stack || bar
    const heights = stacks.get(key) ?? []
    pointsOf(bar).forEach((point, index) => (heights[index] = (heights[index] ?? 0) + lengthOf(point)))
    stacks.set(key, heights)
  }
  const marks = bars.flatMap(bar => asList(bar.markLine?.data).map(mark => lengthOf(mark[markAxis])))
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

/** Room beyond the longest bar for its label. */
function scaleValueAxis(option: ChartRecord, horizontal: boolean): ChartRecord[] {
  const name = horizontal ? 'xAxis' : 'yAxis'
  const axes = styleAxes(option[name], name, horizontal)
  const bars = asList(option.series).filter(({ type }) => type === 'bar')
  const most = farthest(bars, name)
  if (!most) return axes
  const used = new Set(bars.map(bar => bar[`${name}Index`] ?? 0))
  return axes.map((axis, index) =>
    axis.type === 'value' && (axes.length === 1 || used.has(index))
      ? { ...axis, max: Math.max(Number(axis.max) || 0, ceilingOf(most)) }
      : axis,
  )
}

function layoutBar(series: ChartRecord, horizontal: boolean): ChartRecord {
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
          // A box wider than its bar would hide the neighbours' values.
          ...((horizontal || pointsOf(series).length <= 4) && {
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
  const [xAxis, yAxis] = horizontal
    ? [valueAxes, styleAxes(option.yAxis, 'yAxis', horizontal)]
    : [styleAxes(option.xAxis, 'xAxis', horizontal), valueAxes]
  return {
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
      series.type === 'bar' ? layoutBar(series, horizontal) : series,
    ),
    xAxis: Array.isArray(option.xAxis) ? xAxis : xAxis[0],
    yAxis: Array.isArray(option.yAxis) ? yAxis : yAxis[0],
  }
}
