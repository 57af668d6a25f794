/*
 * Registers the chart types and components that the app draws with and creates charts in its own
 * look. Each new chart reads the style sheet's variables afresh and gets them as a theme, which an
 * option can still override. Charts are drawn on a canvas.
 */
import {
  BarChart,
  BoxplotChart,
  CandlestickChart,
  FunnelChart,
  GaugeChart,
  HeatmapChart,
  LineChart,
  PieChart,
  RadarChart,
  ScatterChart,
  TreemapChart,
} from 'echarts/charts'
import {
  AriaComponent,
  AxisPointerComponent,
  DataZoomComponent,
  DatasetComponent,
  GraphicComponent,
  GridComponent,
  LegendComponent,
  MarkAreaComponent,
  MarkLineComponent,
  MarkPointComponent,
  PolarComponent,
  RadarComponent,
  TitleComponent,
  TooltipComponent,
  VisualMapComponent,
} from 'echarts/components'
import { init, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { CanvasRenderer } from 'echarts/renderers'

// The core of ECharts knows only what is registered here. An option that uses another series type
// or component needs it imported and added to this list first.
use([
  BarChart,
  BoxplotChart,
  CandlestickChart,
  FunnelChart,
  GaugeChart,
  HeatmapChart,
  LineChart,
  PieChart,
  RadarChart,
  ScatterChart,
  TreemapChart,
  AriaComponent,
  AxisPointerComponent,
  DataZoomComponent,
  DatasetComponent,
  GraphicComponent,
  GridComponent,
  LegendComponent,
  MarkAreaComponent,
  MarkLineComponent,
  MarkPointComponent,
  PolarComponent,
  RadarComponent,
  TitleComponent,
  TooltipComponent,
  VisualMapComponent,
  LabelLayout,
  CanvasRenderer,
])

/** The app's look, from the variables of its style sheet. */
function theme() {
  // Read from the root element at the time of the call, so a chart keeps the colours it was
  // created with when the variables change later.
  const style = getComputedStyle(document.documentElement)
  // A canvas cannot resolve CSS variables, so their values are passed as text. The trim removes
  // the space that may follow the colon in the style sheet, and an unset variable gives an empty
  // string.
  const token = (name: string) => style.getPropertyValue(`--${name}`).trim()
  const [ink, label, line] = [token('ink'), token('ink-3'), token('line')]
  // Shared by both axis kinds below. Their spreads replace a whole entry, so category axes lose
  // the split lines and value axes the axis line, while the rest stays common.
  const axis = {
    axisLine: { lineStyle: { color: line } },
    axisTick: { show: false },
    axisLabel: { color: label, fontSize: 11 },
    splitLine: { lineStyle: { color: line } },
    nameTextStyle: { color: label },
  }
  return {
    color: [
      token('accent'),
      '#33d1c9',
      token('warn'),
      token('ai'),
      token('good'),
      '#6f9bff',
      '#f9cc45',
      token('bad'),
    ],
    backgroundColor: 'transparent',
    textStyle: { fontFamily: token('font') },
    title: {
      textStyle: { color: ink, fontSize: 14, fontWeight: 600 },
      subtextStyle: { color: label, fontSize: 11 },
    },
    grid: { top: 36, right: 16, bottom: 12, left: 12, containLabel: true },
    legend: { textStyle: { color: label, fontSize: 11 }, itemWidth: 10, itemHeight: 8 },
    tooltip: {
      backgroundColor: token('card'),
      borderColor: line,
      textStyle: { color: ink, fontSize: 12 },
      axisPointer: { lineStyle: { color: line }, shadowStyle: { color: 'rgb(12 94 255 / 6%)' } },
    },
    categoryAxis: { ...axis, splitLine: { show: false } },
    valueAxis: { ...axis, axisLine: { show: false } },
    bar: { itemStyle: { borderRadius: 3 }, barMaxWidth: 28 },
    line: { symbol: 'circle', symbolSize: 5, smooth: false, lineStyle: { width: 2 } },
    pie: { itemStyle: { borderColor: token('card'), borderWidth: 1 } },
    radar: {
      axisName: { color: label },
      axisLine: { lineStyle: { color: line } },
      splitLine: { lineStyle: { color: line } },
      splitArea: { show: false },
    },
  }
}

/**
 * The caller owns the chart and has to dispose of it. The element needs its size by now, because
 * the canvas is measured from it.
 */
export const createChart = (element: HTMLElement) =>
  init(element, theme(), { locale: 'ZH', renderer: 'canvas' })
