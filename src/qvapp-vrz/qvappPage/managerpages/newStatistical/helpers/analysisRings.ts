import { firstList, firstPresent, firstText, recordsOf, numberOf } from '@/utils/looseFields'

export interface RingChart {
  id: string
  title: string
  totalText: string
  totalLabel: string
  colors: string[]
  items: { name: string; value: number | string; percent: string }[]
}

const palette = '#0c5eff #60c48a #ffaf40 #786bc8 #0aa5a8 #f2697c #9fd4fd #cc9213 #cb1e83 #8c92a7'.split(' ')

/** One ring for each dimension that has items. */
export const mapAnalysisRings = (answer: unknown, unit = ''): RingChart[] =>
  recordsOf(firstList(answer, 'list', 'data') ?? answer).flatMap(dimension => {
    const rows = recordsOf(firstList(dimension, 'items', 'list', 'data'))
    const values = rows.map(row => numberOf(firstPresent(row, 'value', 'count', 'total')))
    const total = values.reduce((sum, value) => sum + value, 0)
    if (!rows.length) return []
    return {
      id: firstText(dimension, 'id'),
      title: firstText(dimension, 'title', 'name'),
      totalText: `${total}${unit}`,
      totalLabel: '总计',
      colors: rows.map((_, at) => palette[at % palette.length]),
      items: rows.map((row, at) => ({
        name: firstText(row, 'name', 'title') || '未知',
        value: values[at],
        percent: `${((values[at] / (total || 1)) * 100).toFixed(1)}%`,
      })),
    }
  })

export function conicBackground({ items, colors }: Pick<RingChart, 'items' | 'colors'>): string {
  const sum = items.reduce((total, item) => total + numberOf(item.value), 0)
  if (!sum) return '#f0f2f6'
  let end = 0
  const segments = items.map((item, at) => {
    const start = end
    end += (numberOf(item.value) / sum) * 100
    return `${colors[at] ?? '#0d59d2'} ${start}% ${end}%`
  })
  return `conic-gradient(${segments.join(', ')})`
}
