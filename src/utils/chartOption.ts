/*
 * Turns a chart option, given as an object or as loosely written JSON text, into a record laid out
 * for a narrow screen. Text is unwrapped and parsed first; the record is then cloned and any axes
 * inside its series are moved up to the chart. After that the series types choose the path: a word
 * cloud becomes bars, a pie gets its own layout, and an option with an axis goes to the axis
 * layout. Text that gives no record is reported and yields undefined.
 */
import { reportError } from '@/platform/log'
import { asList, layoutAxisChart, shortenNames, type ChartRecord } from './chartLayout'
import { deepClone } from './deepClone'
import { isRecord } from './looseFields'
import { readLooseJson, stripFunctionValues } from './looseJson'

const mostWords = 20
/**
 * In percent: the outermost radius `pieRadius` lets through.
 */
const widestPie = 58

function readRecord(text: string): ChartRecord | undefined {
  // Each pattern is anchored to an end of the text, so the fence has to go before `option =` and
  // the closing semicolon can match.
  const whole = text
    .trim()
    .replace(/^```(?:echarts|chart|javascript|json|js)?\s*/i, '')
    .replace(/```$/, '')
    .trim()
    .replace(/^(?:(?:const|let|var)\s+)?option\s*=\s*/i, '')
    .replace(/;\s*$/, '')
    .trim()
  // Prose around the object is cut off on a second try: `Here: {"a":1} done` fails as a whole,
  // then its slice from 6 to 12 parses.
  const [start, end] = [whole.indexOf('{'), whole.lastIndexOf('}')]
  let failure: unknown
  for (const candidate of end > start && start >= 0 ? [whole, whole.slice(start, end + 1)] : [whole]) {
    const plain = stripFunctionValues(candidate)
    // Strict JSON goes first. A value that parses but is no record, such as a number, is passed
    // over and the next reader tries.
    for (const read of [JSON.parse, readLooseJson]) {
      try {
        const value = read(plain)
        if (isRecord(value)) return value
      } catch (error) {
        failure = error
      }
    }
  }
  reportError('chart option that cannot be read', failure)
  return undefined
}

/** A word cloud as a list of its heaviest words. */
function wordsAsBars({ title }: ChartRecord, cloud: ChartRecord): ChartRecord {
  // Sorting before the cut drops the lightest words; a value that is not a number weighs 0.
  const words = asList(cloud.data)
    .filter(({ name }) => name)
    .map(({ name, value }) => ({ name, value: Number(value) || 0 }))
    .sort((one, other) => other.value - one.value)
    .slice(0, mostWords)
  return {
    title,
    tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
    grid: { top: 48, left: 88, right: 20, bottom: 20, containLabel: true },
    xAxis: { type: 'value' },
    yAxis: { type: 'category', inverse: true, data: words.map(({ name }) => name) },
    series: [
      { name: cloud.name || '词频', type: 'bar', barMaxWidth: 16, data: words.map(({ value }) => value) },
    ],
  }
}

/** Radii were chosen for a wide screen: labels need their room beside the pie. */
function pieRadius(radius: unknown = ['34%', '54%']) {
  // Strings count as percentages, numbers are divided by 1.5 first: 75 becomes 50. Unreadable
  // strings become 0.
  const radii = [radius]
    .flat()
    .map(one => (typeof one === 'number' ? one / 1.5 : parseFloat(String(one)) || 0))
  // One factor for all radii keeps the ring's proportions, and it never enlarges: 40% and 75%
  // become 31% and 58%.
  const scale = Math.min(1, widestPie / Math.max(...radii, 1))
  const fitting = radii.map(one => `${Math.round(one * scale)}%`)
  return fitting.length > 1 ? fitting : fitting[0]
}

function layoutPie(option: ChartRecord): ChartRecord {
  // Only the first title and the first legend are kept. The option's own settings are spread over
  // the defaults one level deep, so its `textStyle` replaces the default one whole.
  const title = asList(option.title)[0]
  return {
    ...option,
    title: {
      left: 'center',
      top: 8,
      textStyle: { color: '#111827', fontSize: 14, fontWeight: 600 },
      ...title,
    },
    tooltip: { trigger: 'item', ...option.tooltip },
    legend: {
      type: 'scroll',
      orient: 'horizontal',
      left: 'center',
      bottom: 4,
      itemWidth: 10,
      itemHeight: 8,
      textStyle: { color: '#475467', fontSize: 11 },
      ...asList(option.legend)[0],
    },
    series: asList(option.series).map(series =>
      series.type !== 'pie'
        ? series
        : {
            ...series,
            radius: pieRadius(series.radius),
            center: series.center ?? ['50%', '51%'],
            avoidLabelOverlap: true,
            label: {
              show: true,
              color: '#344054',
              fontSize: 11,
              lineHeight: 14,
              overflow: 'break',
              width: 78,
              formatter: '{b}',
              ...series.label,
            },
            labelLine: { length: 7, length2: 7, maxSurfaceAngle: 80, ...series.labelLine },
          },
    ),
  }
}

/** Axes that a model wrote into a series belong to the chart. */
function liftAxes(option: ChartRecord) {
  // The chart's own axis wins, then the first one found in a series; the others are dropped.
  // `series` ends up an array, which `parseChartOption` searches.
  const lifted = { ...option }
  lifted.series = asList(option.series).map(({ xAxis, yAxis, ...series }) => {
    lifted.xAxis ??= xAxis
    lifted.yAxis ??= yAxis
    return series
  })
  return lifted
}

/**
 * A chart option as a model writes it, made to read well on a phone; nothing when it is none.
 * `asWritten` changes only what could not be drawn.
 */
export function parseChartOption(source: unknown, { asWritten = false } = {}): ChartRecord | undefined {
  if (!source) return undefined
  const read = typeof source === 'object' ? (source as ChartRecord) : readRecord(String(source))
  if (!read) return undefined
  const option = liftAxes(deepClone(read))
  const cloud = option.series.find(({ type }: ChartRecord) => type === 'wordCloud')
  // This comes before `asWritten` is looked at, and the cloud's bars replace every other series.
  if (cloud) return shortenNames(wordsAsBars(option, cloud))
  if (asWritten) return option
  if (option.series.some(({ type }: ChartRecord) => type === 'pie')) return layoutPie(option)
  return option.xAxis || option.yAxis ? layoutAxisChart(option) : option
}
