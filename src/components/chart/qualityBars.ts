/*
 * Turns scores into the option of a column chart, along with the texts of its value axis and the
 * space below the plot. Values, texts and labels are lists in the order of the items, so one index
 * finds all that belongs to a column. The chart's own axis labels are off; the caller can draw the
 * returned texts beside it.
 */
import { shorten } from '@/utils/cutText'

export interface QualityItem {
  name?: string
  value?: number | string
  /** Shown for the value. */
  metricText?: string
}
export interface QualitySettings {
  /** Top of the value axis; 0: as the values need it. */
  max?: number
  metricLabel?: string
  valueSuffix?: string
  /**
   * Slants the labels when there are more items than this; 0 or nothing means 6.
   */
  labelRotateThreshold?: number
}

export const plotTop = 28
const labelLine = 16
const steps = 5

/** Columns of scores; the highest stands out. */
export function qualityBars(
  items: readonly QualityItem[],
  { max = 0, metricLabel, valueSuffix = '', labelRotateThreshold }: QualitySettings = {},
) {
  // Missing or unreadable values count as 0, and numbers in strings are read: "85" gives 85.
  const values = items.map(({ value }) => Number(value) || 0)
  // Only the text is rounded: 86.6 with the suffix "%" reads "87%", while its column keeps the
  // exact height.
  const texts = items.map(({ metricText }, at) => metricText || `${Math.round(values[at])}${valueSuffix}`)
  const longest = items.length > 6 ? 5 : 6
  const labels = items.map(({ name }) => shorten(name, longest, longest, '…'))
  // Seven items slant by default, and so does a single label of more than four characters.
  const isSlanted = items.length > (labelRotateThreshold || 6) || labels.some(label => label.length > 4)
  // The 0 keeps an empty list from giving minus infinity, and negative values from lowering the
  // top below 0.
  const highest = Math.max(0, ...values)
  // Without a given top, the highest value is rounded up to a full ten: 83 gives 90, with axis
  // texts 18 apart. If all are 0, the top is 10, as the axis needs a height.
  const top = max > 0 ? max : Math.ceil(highest / 10) * 10 || 10
  // Slanted labels need more room: 28 + 16 = 44 instead of 12 + 16 = 28.
  const plotBottom = (isSlanted ? 28 : 12) + labelLine
  return {
    /** From the top down, for an axis that stays while the columns scroll. */
    axisTexts: Array.from(
      { length: steps + 1 },
      (_, at) => `${Number(((top * (steps - at)) / steps).toFixed(2))}${valueSuffix}`,
    ),
    plotBottom,
    option: {
      grid: { left: 0, right: 16, top: plotTop, bottom: plotBottom, containLabel: false },
      tooltip: {
        trigger: 'axis',
        axisPointer: { type: 'shadow' },
        formatter: ([{ dataIndex }]: { dataIndex: number }[]) =>
          `${items[dataIndex].name ?? ''}\n${metricLabel || '执行率'} ${texts[dataIndex]}`,
      },
      xAxis: {
        type: 'category',
        data: labels,
        axisTick: { show: false },
        axisLabel: { interval: 0, rotate: isSlanted ? 25 : 0, fontSize: 10 },
      },
      yAxis: {
        type: 'value',
        min: 0,
        max: top,
        interval: top / steps,
        axisLabel: { show: false },
        splitLine: { lineStyle: { type: 'dashed' } },
      },
      series: [
        {
          type: 'bar',
          barMaxWidth: 28,
          barCategoryGap: '40%',
          data: values.map(value => ({
            value,
            itemStyle: {
              color: value > 0 && value === highest ? '#ff9f2e' : '#0c5eff',
              borderRadius: 6,
            },
          })),
          label: {
            show: true,
            position: 'top',
            fontSize: 10,
            formatter: ({ dataIndex }: { dataIndex: number }) => texts[dataIndex],
          },
        },
      ],
    },
  }
}
