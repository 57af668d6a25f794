/*
 * Turns a report chart's configuration into an ECharts option object. The function at the end
 * picks a builder by `config.type`; columns and bars share one, which swaps the roles of the two
 * axes. The builders draw the first series only, and they all refer to the same tooltip object.
 */
import type { ReportChartConfig } from './buildReportChart'

const tooltip = { trigger: 'item', confine: true }
const labelColor = '#565f6c'

function pieOption({ chartData, opts: { legend } }: ReportChartConfig) {
  return {
    tooltip,
    legend: {
      type: 'scroll',
      bottom: 0,
      itemWidth: 10,
      itemHeight: 8,
      textStyle: { fontSize: legend.fontSize, lineHeight: legend.lineHeight },
    },
    series: [
      {
        type: 'pie',
        radius: ['32%', '56%'],
        center: ['50%', '45%'],
        percentPrecision: 0,
        label: { formatter: '{d}%', fontSize: 11 },
        labelLine: { length: 8, length2: 8 },
        data: chartData.series[0].data,
      },
    ],
  }
}

/**
 * Without categories the radar gets an empty indicator list instead of failing at `map`. The
 * values belong to the indicators by position, so both lists need the same order.
 */
function radarOption({ chartData: { categories = [], series }, opts: { radar } }: ReportChartConfig) {
  const lineStyle = { color: radar.gridColor }
  return {
    tooltip,
    radar: {
      shape: radar.gridType,
      radius: '52%',
      indicator: categories.map(name => ({ name, max: radar.max })),
      axisName: { color: labelColor, fontSize: 11, width: 56, overflow: 'break' },
      axisNameGap: 6,
      axisLine: { lineStyle },
      splitLine: { lineStyle },
      splitArea: { show: false },
    },
    series: [
      {
        type: 'radar',
        symbolSize: 4,
        areaStyle: { opacity: 0.15 },
        data: [{ name: series[0].name, value: series[0].data }],
      },
    ],
  }
}

function barOption({ type, chartData, opts: { padding, xAxis, yAxis } }: ReportChartConfig) {
  // A bar chart puts the categories on the y axis, inverted so that the first one stands at the
  // top.
  const isColumn = type === 'column'
  // Padding comes in the order of CSS. With [10, 12, 8, 12] the grid gets top 18 and bottom 8, or
  // bottom 24 when the x axis has a name.
  const [top, right, bottom, left] = padding
  const category = { type: 'category', data: chartData.categories, axisTick: { show: false } }
  const nameTextStyle = { color: labelColor, fontSize: 11 }
  return {
    tooltip,
    grid: { top: top + 8, right, bottom: bottom + (xAxis.name ? 16 : 0), left, containLabel: true },
    xAxis: {
      ...(isColumn ? category : { type: 'value', splitNumber: 3 }),
      name: xAxis.name,
      nameLocation: 'middle',
      nameGap: xAxis.rotate ? 42 : 26,
      nameTextStyle,
      axisLabel: {
        fontSize: xAxis.fontSize,
        ...(isColumn && {
          interval: 0,
          rotate: xAxis.rotate,
          lineHeight: xAxis.lineHeight,
          // The label is looked up by position, not by the category text, so `xAxis.labels` must
          // run parallel to the categories. The interval of 0 keeps ECharts from skipping labels.
          formatter: (_: string, at: number) => xAxis.labels[at],
        }),
      },
    },
    yAxis: {
      ...(isColumn
        ? { type: 'value', min: yAxis.min, splitNumber: 3 }
        : { ...category, inverse: true, nameLocation: 'start' }),
      name: yAxis.name,
      nameTextStyle,
      axisLabel: { fontSize: yAxis.fontSize, width: 84, overflow: 'truncate' },
    },
    series: [
      {
        ...chartData.series[0],
        type: 'bar',
        barMaxWidth: isColumn ? 28 : 16,
        label: { show: true, position: isColumn ? 'top' : 'right', fontSize: 11 },
      },
    ],
  }
}

/** A report's chart configuration as an option of the app's chart view. */
export const reportChartOption = (config: ReportChartConfig) =>
  ({ pie: pieOption, radar: radarOption, column: barOption, bar: barOption })[config.type](config)
