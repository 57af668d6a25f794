/*
 * Follows a model's chart answer from loose script text to an option that ECharts can draw. The
 * first group covers the text stage, where functions become null and the rest is read as a value.
 * The second passes text or objects to parseChartOption and checks the axis limits, labels and
 * defaults that the layout adds. Two of its tests render the result to an SVG string, because only
 * a real drawing shows whether a label was hidden or cut.
 */
import { init } from 'echarts'
import { describe, expect, it } from 'vitest'
import { heightWithNames } from './chartLayout'
import { parseChartOption } from './chartOption'
import { stripFunctionValues } from './looseJson'
import { readLooseJson } from './looseJson'

describe('scripts instead of JSON', () => {
  // Brackets inside strings, default arguments and comments must not end a function early. Only a
  // function that is the value of a key is replaced: the arrow function in a list stays, and so
  // does one inside a string or comment.
  it.each([
    ['{a: function (p) { return "}" }, b: 1}', '{a: null, b: 1}'],
    ['{a: async function named(p) { return {x: [1]} }}', '{a: null}'],
    ['{"a": p => p.value + "%,", "b": 1}', '{"a": null, "b": 1}'],
    ['{a: (p, q) => ({x: [1, 2]}), b: [value => value]}', '{a: null, b: [value => value]}'],
    ['{a: async (p = ")") => { /* } */ return 1 }}', '{a: null}'],
    ['{"a": "x: y => z", // b: c => d\n b: 1}', '{"a": "x: y => z", // b: c => d\n b: 1}'],
    ['{functional: 1, "function": 2}', '{functional: 1, "function": 2}'],
  ])('%s', (script, stripped) => {
    expect(stripFunctionValues(script)).toBe(stripped)
  })

  it.each([
    [
      `{name: 'it\\'s', "b": [1, -2.5, .5,], /* c */ c: undefined, d: true,}`,
      { name: "it's", b: [1, -2.5, 0.5], c: null, d: true },
    ],
    ['{a: [1 // 一月\n, 2 /* 二月 */], b: true // 合计\n}', { a: [1, 2], b: true }],
    [
      '{color: new echarts.graphic.LinearGradient(0, 0, 0, 1, [{offset: 0}]), a: "\\u4e09房"}',
      { color: null, a: '三房' },
    ],
  ])('%s', (script, value) => {
    expect(readLooseJson(script)).toEqual(value)
  })

  // A comma is accepted after an entry, as in the lists above, but not alone, and nothing may
  // follow the closing brace.
  it.each(['run(a)', '{a: 1', '{a 1}', '{a: 1} b', '{,}', ''])('refuses %j', script => {
    expect(() => readLooseJson(script)).toThrow(SyntaxError)
  })
})

describe('chart options of a model', () => {
  const bar = (data: unknown[], more = {}) => ({
    xAxis: { type: 'category', data: ['一', '二'] },
    yAxis: { type: 'value' },
    series: [{ type: 'bar', data, ...more }],
  })

  // The last wrapping has a statement after the option, which has to be dropped first, since
  // readLooseJson refuses trailing text.
  it.each([
    ['```echarts\n%s\n```'],
    ['```json\n%s```'],
    ['const option = %s;'],
    ['var option = %s;\nmyChart.setOption(option);'],
  ])('reads %s', wrapping => {
    const option = parseChartOption(wrapping.replace('%s', JSON.stringify(bar([1, 2]))))
    expect(option?.series[0].data).toEqual([1, 2])
  })

  it('answers nothing for what is none', () => {
    for (const source of ['', null, 'console.log(1)', '[1, 2]', '```echarts\n{"series": [\n```'])
      expect(parseChartOption(source)).toBeUndefined()
  })

  // The limit is 1.24 times the farthest value, rounded up to two significant digits: 7 gives 8.68
  // and so 8.7, 2345 gives 2907.8 and so 3000. A mark line at 150 outreaches the bar of 100 and
  // gives 190. Without a positive value no limit is set.
  it.each([
    [[7, 2], {}, 8.7],
    [[100, 40], {}, 130],
    [[{ value: 2345 }], {}, 3000],
    [[100], { markLine: { data: [{ yAxis: 150 }] } }, 190],
    [[0, -5], {}, undefined],
  ])('leaves room above %j', (data, more, max) => {
    expect(parseChartOption(bar(data, more))?.yAxis.max).toBe(max)
  })

  // The stack reaches 60 + 40 = 100, hence 130. The second axis carries no bar, so its limit is
  // left to ECharts.
  it('counts stacked bars as one, and leaves the axis of a line alone', () => {
    const option = parseChartOption({
      xAxis: { type: 'category' },
      yAxis: [{ type: 'value' }, { type: 'value' }],
      series: [
        { type: 'bar', stack: 'a', data: [60] },
        { type: 'bar', stack: 'a', data: [40] },
        { type: 'line', yAxisIndex: 1, data: [9000] },
      ],
    })
    expect(option?.yAxis.map(({ max }: any) => max)).toEqual([130, undefined])
  })

  // A line counts as well when it shares the axis with bars: its point of 182 gives 225.68,
  // rounded up to 230. On separate axes each series is measured alone, so 55 gives 69 and 7 gives
  // 8.7.
  it.each<[object, (number | undefined)[]]>([
    [{ type: 'line', data: [55, ['二', 182]] }, [230, undefined]],
    [{ type: 'bar', yAxisIndex: 1, data: [7, 4] }, [69, 8.7]],
  ])('draws bars up to 55 and %j each on an axis that reaches far enough', (series, most) => {
    const option = parseChartOption({
      xAxis: { type: 'category', data: ['一', '二'] },
      yAxis: [{ type: 'value' }, { type: 'value' }],
      series: [{ type: 'bar', data: [55, 30] }, series],
    })
    expect(option?.yAxis.map(({ max }: any) => max)).toEqual(most)
  })

  it.each([
    [['自然到访', '老带新', '中介渠道', '线上推广', '户外广告', '朋友推荐', '电话邀约'], true],
    [Array.from({ length: 12 }, (_, month) => `${month + 1}月`), true],
    [['自然到访', '老带新'], false],
  ])('names every bar of %j, slanted: %s', (names, isSlanted) => {
    // The axis has data but no type and still counts as a category axis. Its own rotate of 0 has
    // to give way when names don't fit: "自然到访" is reckoned as 8 × 5.5 = 44 wide and needs 52 with
    // its gap.
    const option = parseChartOption({
      xAxis: { data: names, axisLabel: { rotate: 0 } },
      yAxis: { type: 'value' },
      series: [{ type: 'bar', data: names.map(() => 3) }],
    })!
    expect(Boolean(option.xAxis.axisLabel.rotate)).toBe(isSlanted)
    const chart = init(null, null, { renderer: 'svg', ssr: true, width: 378, height: 300 })
    chart.setOption({ ...option, animation: false })
    const drawing = chart.renderToSVGString()
    chart.dispose()
    // A shortened or hidden label would not appear as a complete text node, so this finds each
    // name that is not fully drawn.
    expect(names.filter(name => !drawing.includes(`>${name}<`))).toEqual([])
  })

  it.each<[string, (names: string[]) => object]>([
    [
      'bars',
      names => ({
        xAxis: { type: 'value' },
        yAxis: { type: 'category', data: names },
        series: [{ type: 'bar', data: names.map(() => 3) }],
      }),
    ],
    ['words', names => ({ series: [{ type: 'wordCloud', data: names.map(name => ({ name, value: 3 })) }] })],
  ])('names each of twenty %s below each other, and leaves them room', (_, chartOf) => {
    const names = Array.from({ length: 20 }, (_, at) => `${at + 1}号渠道`)
    // The long name takes the place of the first one. At 16 wide characters it is reckoned as 176,
    // far over the 77 from which names are truncated, so only the other 19 are expected in full.
    const option = parseChartOption(chartOf([...names.slice(1), '某某房产经纪有限公司城西第一分店']))!
    const height = heightWithNames(option, 300)
    const chart = init(null, null, { renderer: 'svg', ssr: true, width: 329, height })
    chart.setOption({ ...option, animation: false })
    const drawing = chart.renderToSVGString()
    // All values are 3, so the distance from 0 to 3 is the length of a bar in pixels.
    const [start, end] = [0, 3].map(value => chart.convertToPixel({ xAxisIndex: 0 }, value))
    chart.dispose()
    expect(names.slice(1).filter(name => !drawing.includes(`>${name}<`))).toEqual([])
    expect(end - start).toBeGreaterThan(80)
  })

  it('takes the axes out of a series and keeps what the option sets', () => {
    const { series, ...axes } = bar([1])
    const given = { series: [{ ...series[0], ...axes, barMaxWidth: 9 }], tooltip: { trigger: 'item' } }
    const option = parseChartOption(given)!
    expect(option.xAxis).toMatchObject({
      data: ['一', '二'],
      axisLabel: { interval: 0 },
      axisTick: { alignWithLabel: true },
    })
    expect(option.series[0]).toMatchObject({ barMaxWidth: 9, clip: false })
    expect(option.series[0]).not.toHaveProperty('xAxis')
    expect(option.tooltip.trigger).toBe('item')
    // The caller's object must stay as it was, although the axes were moved out of the series in
    // the result.
    expect(given.series[0]).toHaveProperty('xAxis')
  })

  it('leaves out empty entries, so that one of them does not cost the whole answer', () => {
    const markLine = { data: [null, { yAxis: 150 }] }
    const option = parseChartOption({ ...bar([null, 100], { markLine }), title: [null] })!
    // Parsing a finished option again must give the same limit: the 190 already set is compared
    // with a fresh 190, not enlarged. The null point keeps its place in the data, as its index
    // ties it to a category.
    option.series.unshift(null)
    expect(parseChartOption(option)).toMatchObject({ series: [{ data: [null, 100] }], yAxis: { max: 190 } })
    const words = { type: 'wordCloud', data: [null, { name: '学区', value: 3 }] }
    expect(parseChartOption({ series: [words] })?.yAxis.data).toEqual(['学区'])
  })

  it('draws a word cloud as its 20 heaviest words', () => {
    // The word without a name is the heaviest, yet must not use up one of the 20 places; otherwise
    // "词10", the twentieth by weight, would drop out.
    const data = Array.from({ length: 30 }, (_, value) => ({ name: `词${value}`, value }))
    const option = parseChartOption({ series: [{ type: 'wordCloud', data: [...data, { value: 99 }] }] })!
    expect(option.yAxis.data).toHaveLength(20)
    expect(option.yAxis).toMatchObject({ inverse: true, data: expect.arrayContaining(['词29', '词10']) })
    expect(option.series[0]).toMatchObject({ name: '词频', type: 'bar' })
  })

  it('makes room for the labels of a pie', () => {
    const option = parseChartOption({
      series: [{ type: 'pie', radius: ['50%', '90%'], label: { fontSize: 20 } }],
    })!
    // The given radii are replaced by smaller ones, while the label's own font size is kept.
    expect(option.series[0].radius).toEqual(['32%', '58%'])
    expect(option.series[0].label).toMatchObject({ fontSize: 20, formatter: '{b}' })
  })
})
