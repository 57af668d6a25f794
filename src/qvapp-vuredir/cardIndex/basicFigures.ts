/** The two-axis column chart of the basic data: visits on the first axis, percentages on the second. */
import type { BasicFigure, BasicOrgRow } from '@/api/vureDir'
import { listOf } from '@/qv-base/http/dataOf'
import { cutText, shorten } from '@/utils/cutText'
import { figureLabel, figureUnit } from './enum'

const WINDOW = 4
const figuresOf = (row: BasicOrgRow) => listOf(row.basicDataStatDTOList)

/** Keeps the figures that `marks` shows, or all when it shows none. */
export function withShownFigures(rows: BasicOrgRow[], marks?: BasicFigure[] | null) {
  const keys = new Set(listOf(marks).flatMap(({ key, hasHide }) => (hasHide === 1 ? key : [])))
  if (!keys.size) return rows
  return rows.map(row => ({
    ...row,
    basicDataStatDTOList: figuresOf(row).filter(({ key }) => keys.has(key)),
  }))
}

function shortName(name: string, categories: number) {
  const most = categories > 3 ? 2 : categories === 3 ? 3 : 5
  return shorten(name, most)
}

const slidingWindow = {
  type: 'slider',
  startValue: 0,
  endValue: WINDOW - 1,
  minValueSpan: WINDOW - 1,
  maxValueSpan: WINDOW - 1,
  zoomLock: true,
  height: 15,
  bottom: 35,
  showDetail: false,
  showDataShadow: false,
  handleSize: 0,
  brushSelect: false,
}

export function columnOption(rows: BasicOrgRow[], screenWidth: number) {
  const width = screenWidth ? Math.max(160, screenWidth - 54) : 320
  const visible = Math.max(1, Math.min(WINDOW, rows.length))
  const hasZoom = rows.length > WINDOW
  // Any unit may lack figures, also the first one.
  const keys = new Set(rows.flatMap(figuresOf).map(({ key }) => key))
  const series = [...keys].map(key => ({
    type: 'bar',
    name: figureLabel(key) + (figureUnit(key) && '(%)'),
    data: rows.map(row => figuresOf(row).find(figure => figure.key === key)?.statValue ?? 0),
    yAxisIndex: key === 'visit' ? 0 : 1,
    barGap: '5%',
    barCategoryGap: 10,
    label: { show: true, position: 'top', fontSize: 10 },
    labelLayout: { hideOverlap: true },
    tooltip: { valueFormatter: (value: number) => `${value}${figureUnit(key) || ' '}` },
  }))
  const hiddenAxis = { type: 'value', show: false, splitLine: { show: false }, min: 0 }
  return {
    backgroundColor: 'transparent',
    color: ['#0C5EFF', '#0FC6C2', '#F7BA1E', '#A871E3'],
    grid: { left: 10, right: 10, top: 30, bottom: hasZoom ? 75 : 60, containLabel: false },
    legend: {
      type: 'scroll',
      pageIconSize: 10,
      bottom: 0,
      icon: 'roundRect',
      itemWidth: 8,
      itemHeight: 8,
      data: series.map(({ name }) => name),
    },
    tooltip: { trigger: 'axis', triggerOn: 'click', hideDelay: 0, axisPointer: { type: 'shadow' } },
    dataZoom: hasZoom ? [slidingWindow] : [],
    xAxis: {
      type: 'category',
      data: rows.map(row => cutText(row.name, 20)),
      axisTick: { show: false },
      axisLabel: {
        interval: 0,
        align: 'center',
        lineHeight: 16,
        margin: 12,
        width: Math.max(48, Math.floor(width / visible) - 12),
        overflow: 'truncate',
        ellipsis: '...',
        formatter: (name: string) => shortName(name, rows.length),
      },
    },
    yAxis: [
      { ...hiddenAxis, max: ({ max }: { max: number }) => max * 1.1 || 1 },
      { ...hiddenAxis, max: 100 },
    ],
    series,
  }
}
