/*
 * Checks chart settings as plain objects, without drawing anything: heights, the order of labels
 * and colours, the start of the scroll window and the shortened tooltip name. The shared builder
 * makes one series whose values equal their positions, so a test picks just a number of points and
 * an active index.
 */
import { expect, it } from 'vitest'
import { columnOption, pieOption, timelineOption, tooltipText } from './options'

const params = (count: number, index = 0) => ({
  axis: Array.from({ length: count }, (_, at) => `组${at}`),
  seriesData: [Array.from({ length: count }, (_, at) => at)],
  seriesName: [''],
  activeObj: { index, activeColor: ['red'] },
})

// Each row takes 32 and the chart another 32, so five rows give 192; without rows the height is 0,
// not 32.
it.each([
  [0, 0],
  [1, 64],
  [5, 192],
])('draws %i horizontal rows %i px high', (rows, height) => {
  expect(columnOption(params(rows), 'horizontalDefault').height).toBe(height)
})

it('puts the first label on top, and labels stacked bars with a white third series', () => {
  const option = columnOption(
    {
      axis: ['甲', '乙'],
      seriesData: [
        [1, 2],
        [3, 4],
      ],
      seriesName: ['新', '老'],
      color: ['red', 'blue'],
    },
    'horizontal',
  )
  expect(option.yAxis[0].data).toEqual(['乙', '甲'])
  expect(option.series[2]).toMatchObject({ name: '百分比', data: [4, 3] })
  expect(option.color).toEqual(['red', 'blue', '#FFFFFF'])
})

// Point 9 of ten starts at 90 less one bar of 10; point 0 would start at -10 and is held at 0.
it.each([
  [0, 0],
  [9, 80],
])('opens the window for point %i of ten at %i percent', (index, start) => {
  expect(timelineOption(params(10, index)).dataZoom[0].start).toBe(start)
})

it('repeats the pie colours after sixteen slices and shortens long names', () => {
  const { series } = pieOption({ seriesData: Array.from({ length: 17 }, () => ({ name: '', value: 1 })) })
  const color = series[0].data.map((slice: any) => slice.itemStyle.color)
  expect([color[8], color[16]]).toEqual(['rgba(47, 96, 241, 0.6)', '#2F60F1'])
  expect(tooltipText({ name: '一二三四五六七八九', value: 3 })).toBe('一二三四五六七八...  3')
})
