import { asList, nameBars } from '@/utils/chartLayout'
import { isRecord, type LooseRecord } from '@/utils/looseFields'
import { type AnswerBlock } from '../answerBlocks'

export const palette = [
  '#4A87FF',
  '#33D1C9',
  '#6B7481',
  '#C5CCD5',
  '#86E8DD',
  '#60C48A',
  '#9EE1B6',
  '#B7CFFF',
  '#8D4EDA',
  '#C396ED',
  '#F9CC45',
  '#FCE996',
]

const colorAt = (index: number) => palette[index % palette.length]

type Pair = { name: string; value: unknown }

const cellText = (value: unknown) => (Array.isArray(value) ? value.join('，') : String(value ?? ''))

function optionOf(kind: string, pairs: Pair[], radius: string[]) {
  const axis = { type: 'category', data: pairs.map(({ name }) => name), axisLabel: { rotate: 20 } }
  const data = pairs.map(({ value }) => value)
  if (kind === 'bar')
    return {
      xAxis: axis,
      // The label above the highest bar needs room.
      yAxis: { type: 'value', boundaryGap: [0, '10%'] },
      grid: { top: 8, bottom: 20, containLabel: true },
      series: [{ type: 'bar', data, barWidth: '20%', label: { show: true, position: 'top' } }],
    }
  if (kind === 'line')
    return {
      xAxis: {
        ...axis,
        boundaryGap: false,
        // A week's dates just fit on a narrow phone.
        axisLabel: {
          rotate: 20,
          interval: Math.floor(pairs.length / 15),
          hideOverlap: pairs.length > 7,
        },
      },
      yAxis: { type: 'value' },
      grid: { top: 8, left: 50, right: 10, bottom: '25%', containLabel: true },
      series: [{ type: 'line', data, label: { show: true, position: 'bottom' } }],
    }
  if (kind !== 'pie') return undefined
  return {
    tooltip: { trigger: 'item', formatter: '{b} <br/>{c}' },
    // Short lines up to the edge: otherwise names at the sides shrink to "…".
    series: [
      {
        type: 'pie',
        radius,
        label: { show: true, bleedMargin: 0 },
        labelLine: { length: 7, length2: 7 },
        // By name, slices that share one would also share their colour.
        data: pairs.map((pair, at) => ({ ...pair, itemStyle: { color: colorAt(at) } })),
      },
    ],
  }
}

/** Names every bar; the rest of an option is drawn as it was written. */
const withBarNames = (option: LooseRecord) =>
  isRecord(option.xAxis) && asList(option.series).some(({ type }) => type === 'bar')
    ? { ...option, xAxis: nameBars(option.xAxis, 112) }
    : option

/** What a chart block shows: a chart option, a table, a legend, or nothing. */
export function biView({ type, subType, data }: AnswerBlock, radius = ['45%', '55%']) {
  if (isRecord(data) && data.series)
    return { option: { ...withBarNames(data), color: data.color ?? palette } }
  const kind = subType || type
  const records = Array.isArray(data) ? data.filter(isRecord) : []
  const members = records.flatMap(record => Object.entries(record).slice(0, kind === 'line' ? 1 : undefined))
  const pairs = members.map(([name, value]) => ({ name, value }))
  if (!pairs.length) return { isEmpty: true }
  if (kind === 'table') {
    // A record may lack members that others have.
    const head = [...new Set(pairs.map(({ name }) => name))]
    return { table: { head, rows: records.map(record => head.map(name => cellText(record[name]))) } }
  }
  const option = optionOf(kind, pairs, radius)
  const legend = pairs.map(({ name, value }, index) => ({
    text: kind === 'pie' ? `${name}(${cellText(value)})` : name,
    color: colorAt(index),
  }))
  return {
    option: option && { ...withBarNames(option), color: palette },
    legend: kind === 'line' || kind === 'bar' ? [] : legend,
  }
}
