/*
 * Checks what becomes of an answer: its blocks, its resolved links, its copied text and its
 * charts. Each test gets a fresh fake backend that knows a single file, "7". The chart tests
 * mostly compare the view data that `biView` returns; those about labels render a real chart to
 * SVG and search the drawing for the names.
 */
import { init } from 'echarts'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { videoTag } from '@/components/ai/markdown/mdConfig'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { applyPictureUrls, chartBlock, createMarkdownContent, MarkdownBlockParser } from './answerBlocks'
import { calculateShowMore, copyAnswer, processResourceLink } from './answerOperations'
import { biView, palette } from './components/biChart'
import { extractChartConfig } from '../utils/chartFence'
import { videoPlaceholders } from './videoPlaceholders'

let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  // Any id but "7" gets an empty list, which is how a failed lookup is played.
  backend = useBackend({
    'POST /file/query': ({ data }) => ({ data: data[0] === '7' ? [{ id: '7', url: 'https://f/7' }] : [] }),
  })
})
afterEach(() => backend.end())

const answerOf = (...texts: string[]) => ({ contextData: texts.map(createMarkdownContent) })
const links = (json: string) => '```hlv-inner-chain\n' + json + '\n```'

/**
 * Picture and film both sit in a table cell, so the table must come back as one uncut block.
 */
const table = '| 户型 | 影像 |\n|-|-|\n| 三房 | ![图](hlv_file://7) [片.mp4](hlv_file://7) |\n| 四房 | 无 |'

it.each<[string, unknown[]]>([
  ['前\n> 一\n中\n> 二\n后', ['前', ['一', '二'], '中', '后']],
  [links('[{"data":[{"avatar":null}]},{"data":[]},{"subType":"visit"}]'), ['customer', 'default', 'visit']],
  [links('[{"data":[{"visitId":1}]},3]'), ['visit', links('[{"data":[{"visitId":1}]},3]')]],
  [links('{oops'), [links('{oops')]],
  ['见[官网](https://a)[片.mp4](hlv_file://7)完', ['见[官网](https://a)', 'video', '完']],
  [table, [table]],
])('cuts the stored answer %j', async (text, expected) => {
  // Only films have a resolver here, and it gives the same word each time, so a cut film link
  // shows up as "video".
  const blocks = await new MarkdownBlockParser({ onVideoFound: async () => 'video' }).parse(text)
  // Each block is reduced to the first of subtype, thoughts and content that it has, which lets
  // one list describe blocks of different types.
  expect(blocks.map(({ subType, data }) => subType ?? data.thoughts ?? data.content)).toEqual(expected)
})

it('replaces a picture id without touching a longer one', () => {
  // "1" is also the beginning of "12", so a plain prefix test would damage the second link.
  expect(applyPictureUrls('![](hlv_file://1) ![](hlv_file://12)', [{ id: '1', url: 'u' }])).toBe(
    '![](u) ![](hlv_file://12)',
  )
})

it('shows the pictures and films of a stored answer, and leaves unknown films to the view', () => {
  const answer =
    '![图](resource_file://1.jpg) [片.mp4](resource_file://2.mp4) [片.mp4](resource_file://3.mp4)'
  // File 3 is left out on purpose: its link has to survive unchanged.
  const known = [1, 2].map(id => ({ id: `${id}`, url: `https://f/${id}?sign=a` }))
  expect(applyPictureUrls(answer, known)).toBe(
    `![图](https://f/1?sign=a) ${videoTag('https://f/2?sign=a')} [片.mp4](resource_file://3.mp4)`,
  )
})

// File 8 is unknown, so its address turns empty while the picture markup remains. The film with a
// web address needs no lookup.
it.each([
  ['![图](hlv_file://7.png)', 'image', '![图](https://f/7)'],
  ['![图](hlv_file://8)', 'image', '![图]()'],
  ['[片](hlv_file://7.mp4)', 'video', videoTag('https://f/7')],
  ['[片](https://v/a.mp4)', 'video', videoTag('https://v/a.mp4')],
] as const)('resolves %s', async (link, kind, expected) => {
  expect(await processResourceLink(link, kind)).toBe(expected)
})

// The cases cover an address used twice, one in bare parentheses, a bracketed word ahead of the
// link, and parentheses without any address. In the expected text, V stands for the finished video
// tag.
it.each([
  ['看[片](https://v/a.mp4)\n再看[片](https://v/a.mp4)', '看V\n再看V'],
  ['航拍(https://v/a.mp4)值得一看', '航拍V值得一看'],
  ['[重要] 请先看 [样板间.mp4](https://v/a.mp4)', '[重要] 请先看 V'],
  ['a.mp4 (约三分钟)', 'a.mp4 (约三分钟)'],
])('holds the videos of %j back and then shows them', async (text, expected) => {
  const videos = videoPlaceholders()
  const answer = answerOf(videos.detectAndReplaceVideos(text))
  // While the videos are held back, no part of their address may be left in the text.
  expect(answer.contextData[0].data.content).not.toContain('https:')
  await videos.replaceVideoPlaceholders(answer)
  expect(answer.contextData[0].data.content).toBe(expected.replace(/V/g, videoTag('https://v/a.mp4')))
})

// The limit is exclusive: 100 characters offer nothing and 101 do. The last case shows that media
// counts at any length and that the case of the extension doesn't matter.
it.each([
  ['字'.repeat(100), false],
  ['字'.repeat(101), true],
  ['![](a.PNG)', true],
])('offers show-more, case %#', (text, expected) => expect(calculateShowMore(answerOf(text))).toBe(expected))

// "42" is valid JSON but no block list, so it is copied as it stands. The block list in the second
// case has a raw line break, which has to go before parsing. Without any text nothing is copied
// and another toast appears.
it.each<[string[], string | undefined]>([
  [[`看![](a)${videoTag('b')}`, '图表之后'], '看【图片】【视频】\n\n图表之后'],
  [['[{"data":\n{"content":"正文"}}]'], '正文'],
  [['### 价格\n**总价**：90万'], '价格\n总价：90万'],
  [['42'], '42'],
  [[], undefined],
])('copies %j', async (texts, expected) => {
  let copied
  const putBack = standIn('share', { copyText: async (text: string) => (copied = text) })
  await copyAnswer(answerOf(...texts))
  // Restores the platform before the comparison, so a failing case can't leave the replacement
  // behind for the next one.
  putBack()
  expect([copied, backend.toasts]).toEqual([expected, [expected ? '复制成功' : '没有可复制文案']])
})

describe('chart blocks', () => {
  // Neither record has all the keys, and 乙 holds a list instead of a number. The line leaves 乙
  // out, the bars keep its place, and the table joins its entries and fills the gaps with empty
  // cells. In the pie, 丙 keeps the third colour.
  const data = [{ 甲: 1, 乙: ['a', 'b'] }, { 丙: 3 }]
  it.each<[string, object]>([
    ['line', { option: { xAxis: { data: ['甲', '丙'] } }, legend: [] }],
    ['bar', { option: { xAxis: { data: ['甲', '乙', '丙'] } }, legend: [] }],
    ['pie', { legend: [{ text: '甲(1)', color: palette[0] }, {}, { text: '丙(3)', color: palette[2] }] }],
    [
      'table',
      {
        table: {
          head: ['甲', '乙', '丙'],
          rows: [
            ['1', 'a，b', ''],
            ['', '', '3'],
          ],
        },
      },
    ],
  ])('draws a %s', (subType, view) => expect(biView({ type: 'bi', subType, data })).toMatchObject(view))

  const axes = { xAxis: { type: 'category', data: ['一月', '二月'] }, yAxis: { type: 'value' } }
  // What the answer wrote, such as the grid or the radius, must come through unchanged beside the
  // added palette.
  it.each([
    { ...axes, grid: { left: 4 }, series: [{ type: 'bar', data: [3, 900] }] },
    { legend: { top: 0 }, series: [{ type: 'pie', radius: '80%', data: [{ name: '甲', value: 1 }] }] },
  ])('draws the option of an answer as it was written: %j', option => {
    const data = extractChartConfig(JSON.stringify(option))
    expect(biView({ type: 'chart', data })).toMatchObject({ option: { ...option, color: palette } })
  })

  it('draws a list of records as bars', () => {
    const bars = chartBlock(extractChartConfig('[{"甲": 3, "乙": 5}]'))
    expect(biView(bars)).toMatchObject({ option: { series: [{ type: 'bar', data: [3, 5] }] } })
  })

  const levels = { A级: 19, B级: 27, C级: 38, D级: 24, E级: 14 }
  // The values run from 0 to 11, so the first month has a bar without height that still needs its
  // name.
  const months = Object.fromEntries(Array.from({ length: 12 }, (_, at) => [`${at + 1}月`, at]))
  const written = {
    xAxis: { type: 'category', data: Object.keys(months) },
    yAxis: { type: 'value' },
    series: [{ type: 'bar', data: Object.values(months) }],
  }
  it.each([
    ['slice of a pie', { type: 'pie', data: [levels] }, 267, levels],
    ['bar', { type: 'bar', data: [months] }, 378, months],
    ['bar of an option', { type: 'chart', data: written }, 378, months],
  ])('names every %s', (_, block, width, named) => {
    // Server-side rendering needs no DOM element, so the size is given here. The widths are narrow
    // enough to make room for the labels scarce.
    const chart = init(null, null, { renderer: 'svg', ssr: true, width, height: 300 })
    // Without animation the string shows the finished chart, not its first frame.
    chart.setOption({ ...biView(block).option, animation: false })
    const drawing = chart.renderToSVGString()
    chart.dispose()
    // Lists the missing names, so a failure tells which they are. The angle brackets demand a
    // whole label: "1月" isn't satisfied by "11月", nor a name by its shortened form.
    expect(Object.keys(named).filter(name => !drawing.includes(`>${name}<`))).toEqual([])
  })

  it('draws slices that share a name in the colours of the legend', () => {
    // The name can't tell these slices apart, so each must carry the colour of its position.
    const { option } = biView({ type: 'pie', data: [{ 其他: 1 }, { 其他: 2 }] })
    const slices: { itemStyle: object }[] = (option as any).series[0].data
    expect(slices.map(slice => slice.itemStyle)).toEqual([{ color: palette[0] }, { color: palette[1] }])
  })

  it('has nothing to draw without data', () =>
    expect(biView({ type: 'pie', data: null })).toEqual({ isEmpty: true }))
})
