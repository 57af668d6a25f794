/*
 * Turns the chart definitions of a report into chart settings and cuts the report's markdown at
 * its chart placeholders. reportBlocks collects the definitions by key and returns texts and
 * definitions in reading order; buildReportChart then turns one definition into sizes, series and
 * options. Label count and label width decide how much room a chart gets.
 */
import { cutByWidth } from '@/utils/cutByWidth'
import { isRecord, recordOf, type LooseRecord } from '@/utils/looseFields'

export interface ReportChartDefinition {
  chart_type?: string
  /** Values by category label. */
  data?: Record<string, unknown> | null
  title?: string
  xlabel?: string
  ylabel?: string
  chart_key?: string
  placeholder_key?: string
}

export interface ReportChartConfig {
  type: 'pie' | 'column' | 'bar' | 'radar'
  chartHeight: string
  chartData: { categories?: string[]; series: { name?: string; data: any[] }[] }
  opts: LooseRecord
  scrollWidth?: number
  scrollHeight?: number
}

const standardHeight = '320rpx'
const tallHeight = '360rpx'

/**
 * Characters outside printable ASCII count twice, as they are about twice as wide: '类1' has a
 * width of 3.
 */
const displayWidth = (text: string) => text.length + text.replace(/[ -~]/g, '').length

function columnLayout(count: number, widest: number) {
  // Up to three categories are never crowded. Four or five are when a label reaches a width of 8,
  // and from six on the count alone decides.
  const crowded = count >= 4 && (widest >= 8 || count >= 6)
  if (!crowded) {
    const isFew = count <= 3
    return {
      crowded,
      limit: 14,
      itemWidth: 180,
      height: isFew ? '260rpx' : standardHeight,
      bottom: isFew ? 12 : 10,
    }
  }
  return {
    crowded,
    limit: count >= 8 ? 8 : 10,
    itemWidth: count >= 8 ? 72 : count >= 6 ? 80 : 88,
    height: count >= 6 ? '380rpx' : widest >= 12 ? tallHeight : '280rpx',
    bottom: widest >= 12 ? 18 : 14,
  }
}

export function buildReportChart(definition?: ReportChartDefinition): ReportChartConfig | undefined {
  const { chart_type, data, title, xlabel, ylabel } = definition ?? {}
  const entries = Object.entries(recordOf(data))
  // A zero is worth drawing, but empty data or nothing except null and empty texts gives no chart.
  // It also ensures that Math.max below has at least one label.
  if (!entries.some(([, value]) => value || value === 0)) return undefined
  const categories = entries.map(([label]) => label)
  // Values that aren't numbers are drawn as 0, which keeps values and categories at the same
  // positions.
  const values = entries.map(([, value]) => Number(value) || 0)
  const count = categories.length
  const widest = Math.max(...categories.map(displayWidth))
  const seriesOf = (name: string) => ({ categories, series: [{ name: title || name, data: values }] })
  const legend = { show: false }

  // An unknown or absent chart type matches no case, and the result is undefined.
  switch (chart_type) {
    case 'pie':
      return {
        type: 'pie',
        chartHeight: standardHeight,
        chartData: { series: [{ data: categories.map((name, at) => ({ name, value: values[at] })) }] },
        opts: {
          ...(title && { title: { name: title, fontSize: 14 } }),
          legend: { position: 'bottom', lineHeight: 16, fontSize: 11 },
        },
      }
    // The names differ from the chart component's: 'bar' here means upright columns, and
    // 'horizontal_bar' becomes its 'bar'.
    case 'bar': {
      const { crowded, limit, itemWidth, height, bottom } = columnLayout(count, widest)
      const xAxis = {
        name: xlabel,
        fontSize: crowded ? 10 : 11,
        lineHeight: crowded ? 14 : 16,
        marginTop: 2,
        rotate: crowded ? 30 : 0,
        labels: categories.map(label =>
          displayWidth(label) > limit ? `${cutByWidth(label, limit)}...` : label,
        ),
      }
      // Three short labels give 3 * 180 = 540 of scroll width. Eight give 8 * 80 = 640, because
      // the item width of 72 is raised to 80.
      return {
        type: 'column',
        chartHeight: height,
        chartData: seriesOf('指标值'),
        opts: { padding: [22, 14, bottom, 8], xAxis, yAxis: { name: ylabel, fontSize: 11, min: 0 }, legend },
        scrollWidth: Math.max(320, count * Math.max(80, itemWidth)),
      }
    }
    // Each row takes 56: five rows make 280, which fits and gives 0 for no scrolling, while six
    // make 336.
    case 'horizontal_bar':
      return {
        type: 'bar',
        chartHeight: standardHeight,
        chartData: seriesOf('指标值'),
        opts: {
          padding: [20, 24, 20, 24],
          xAxis: { name: xlabel, fontSize: 11 },
          yAxis: { name: ylabel, fontSize: 11 },
          legend,
        },
        scrollHeight: 56 * count > 320 ? 56 * count : 0,
      }
    // The scale reaches at least 100, so low scores look low, and grows when a value is higher.
    case 'radar':
      return {
        type: 'radar',
        chartHeight: widest >= 10 || count >= 6 ? tallHeight : standardHeight,
        chartData: seriesOf('评分'),
        opts: {
          padding: [16, 16, 16, 16],
          legend,
          radar: { gridType: 'circle', gridColor: '#E8ECF3', max: Math.max(100, ...values) },
        },
      }
  }
}

function chartMap(chartData: unknown): Map<string, ReportChartDefinition> {
  const charts = new Map<string, ReportChartDefinition>()
  // A chart's own key replaces the one derived from its place, which then finds nothing. A later
  // chart with the same key replaces the earlier one.
  const register = (chart: unknown, key: string) =>
    isRecord(chart) && charts.set(chart.chart_key || chart.placeholder_key || key, chart)
  for (const [key, section] of Object.entries(recordOf(chartData))) {
    // Entries of a list are keyed by position, counting invalid ones too: in a: { charts: [null,
    // x] } the chart x is 'a_1'.
    if (Array.isArray(section?.charts))
      section.charts.forEach((chart: unknown, at: number) => register(chart, `${key}_${at}`))
    else register(section?.chart ?? section?.definition ?? section?.chart_definition ?? section, key)
  }
  return charts
}

/**
 * The single capture group matters: split puts captured keys at the odd positions, which
 * reportBlocks relies on. A second group would shift them.
 */
export const chartPlaceholder = /\[CHART:([\w-]+)\]/g

/** The markdown cut at its placeholders: texts, and the definitions of the charts that exist. */
export function reportBlocks(markdown: string, chartData: unknown): (string | ReportChartDefinition)[] {
  // '前[CHART:k]后' splits into '前', 'k', '后'. Unknown keys and blank texts turn into an empty list,
  // which flatMap removes.
  const charts = chartMap(chartData)
  return markdown
    .split(chartPlaceholder)
    .flatMap((piece, at) => (at % 2 ? charts.get(piece) : piece.trim() && piece) || [])
}
