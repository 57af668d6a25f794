/*
 * Tests chart helpers through the plain option objects they return, so nothing is drawn. The radar
 * test runs the option's own formatter and feeds the result back to axisOfName, which closes the
 * loop from axis to tapped name. The others pass small data through harmless and qualityBars and
 * compare what a reader would notice: heights, colours, rotation and labels.
 */
import { expect, it } from 'vitest'
import { harmless } from './harmless'
import { qualityBars, type QualitySettings } from './qualityBars'
import { axisOfName, radarOption } from './radarOption'

it('draws the last of several on axes that may read the same', () => {
  // Two equal names show that the index, not the text, tells axes apart; the red areaStyle shows
  // that an item's own style gives way.
  const { radar, series } = radarOption(
    [{ value: [60] }, { value: [80], areaStyle: { color: 'red' } }],
    [{ name: '需求' }, { name: '需求' }, { name: '讲解项目的区位', subName: '(3/8)', commentCount: 2 }],
  )
  const drawn = radar.indicator.map(one => radar.axisName.formatter(one.name, one))
  expect(drawn.map(axisOfName)).toEqual([0, 1, 2])
  const shown = drawn.map(text => text.replace(/\{__hlv_radar_\d+\|\}/, ''))
  // The seven-character name breaks after six.
  expect(shown).toEqual(['需求', '需求', '讲解项目的区\n位 {comment|}\n{sub|(3/8)} {play|}'])
  expect(series[0].data.map(one => one.lineStyle.color)).toEqual(['#bcc4d3', '#0c5eff'])
  expect(series[0].data[1].areaStyle.color).toBe('#0c5eff')
  expect(axisOfName('需求')).toBe(-1)
})

it('draws a ring whose values are all 0 empty, not as slices of equal size', () => {
  const [empty, filled] = harmless({
    series: [
      { type: 'pie', data: [0, { value: 0 }] },
      { type: 'pie', data: [0, { value: 2 }] },
    ],
  }).series
  // One value above 0 is enough to keep the whole list, its zero included.
  expect([empty.data, filled.data]).toEqual([[], [0, { value: 2 }]])
})

const named = (name: string, values: number[]) => values.map(value => ({ name, value }))
it.each<[string, ReturnType<typeof named>, QualitySettings, object]>([
  ['only zeros', named('讲解', [0, 0]), {}, { top: 10, orange: 0, rotate: 0, label: '讲解' }],
  ['two highest', named('讲解', [0, 37, 37]), {}, { top: 40, orange: 2, rotate: 0, label: '讲解' }],
  ['a given top', named('讲解', [37]), { max: 100 }, { top: 100, orange: 1, rotate: 0, label: '讲解' }],
  ['seven', named('讲解', Array(7).fill(1)), {}, { top: 10, orange: 7, rotate: 25, label: '讲解' }],
  [
    'seven of ten',
    named('讲解项目', Array(7).fill(1)),
    { labelRotateThreshold: 10 },
    { top: 10, orange: 7, rotate: 0, label: '讲解项目' },
  ],
  ['long names', named('讲解项目区位', [1]), {}, { top: 10, orange: 1, rotate: 25, label: '讲解项目区位' }],
  ['longer', named('讲解项目的区位', [1]), {}, { top: 10, orange: 1, rotate: 25, label: '讲解项目的区…' }],
])('columns: %s', (_, items, settings, expected) => {
  const { option } = qualityBars(items, settings)
  // Ties share the colour: 0, 37, 37 expects two orange columns, and zeros alone expect none.
  const orange = option.series[0].data.filter(({ itemStyle }) => itemStyle.color === '#ff9f2e').length
  const { rotate } = option.xAxis.axisLabel
  expect({ top: option.yAxis.max, orange, rotate, label: option.xAxis.data[0] }).toEqual(expected)
})

it('labels the axis and the columns', () => {
  const { axisTexts, option } = qualityBars([{ value: 36.6 }, { value: 1, metricText: '1/3' }], {
    max: 1,
    valueSuffix: '%',
  })
  expect(axisTexts).toEqual(['1%', '0.8%', '0.6%', '0.4%', '0.2%', '0%'])
  // 36.6 is rounded before the suffix, while metricText replaces both figure and suffix.
  expect([0, 1].map(dataIndex => option.series[0].label.formatter({ dataIndex }))).toEqual(['37%', '1/3'])
})
