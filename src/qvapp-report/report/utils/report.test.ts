/*
 * Covers the report helpers without mounting a page: stream reduction, chart layout, placeholder
 * replacement, record parsing, the stream address and link shortening. Most cases are tables of
 * input and expected part, and toMatchObject leaves the fields not named unchecked.
 */
import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { buildReportRunStreamUrl } from '../runStream'
import { buildReportChart, reportBlocks } from './buildReportChart'
import { builtInStages, findThreadId, parseReportList, parseStages } from './records'
import { noProgress, reduceReport } from './reportStream'
import { shorten } from './share'

it.each<[unknown[], object]>([
  [
    [{ content: '甲' }, { type: 'AI', content: [{ text: '乙\r\n丙' }] }, { type: 'human', content: '问' }],
    { markdown: '甲乙\n丙', isDone: false },
  ],
  [[{ content: ' [DONE] ' }, { content: '[DONE]' }], { markdown: ' [DONE] ', isDone: true }],
  [
    [
      { type: 'tool', content: `to [{'content': "Read Tom's notes", 'status': 'pending'}, {'content': ''}]` },
      { type: 'tool', content: '完成' },
    ],
    { markdown: '', todos: [{ content: "Read Tom's notes", status: 'pending', displayIndex: 1 }] },
  ],
])('follows the stream %j', (payloads, progress) =>
  expect(reduceReport(noProgress, payloads)).toMatchObject(progress),
)

it.each([
  ['bar', 3, { chartHeight: '260rpx', scrollWidth: 540, opts: { xAxis: { rotate: 0 } } }],
  ['bar', 8, { chartHeight: '380rpx', scrollWidth: 640, opts: { xAxis: { rotate: 30 } } }],
  ['horizontal_bar', 5, { scrollHeight: 0 }],
  ['horizontal_bar', 6, { scrollHeight: 336 }],
  ['radar', 3, { opts: { radar: { max: 100 } } }],
  ['radar', 6, { opts: { radar: { max: 150 } } }],
])('lays out a %s chart with %i categories', (chart_type, length, config) => {
  // Labels such as '类0' are 3 wide, so the count alone decides the layout. Values rise by 30: six
  // categories reach 150 and lift the radar's limit above 100.
  const data = Object.fromEntries(Array.from({ length }, (_, at) => [`类${at}`, at * 30]))
  expect(buildReportChart({ chart_type, data })).toMatchObject(config)
})

it('puts charts at their placeholders and drops unknown ones', () => {
  // The null still takes position 0, so the chart after it is a_1. The chart in b has its own key
  // k, so [CHART:b] finds nothing.
  const chartData = {
    a: { charts: [null, { title: '一' }] },
    b: { definition: { title: '二', chart_key: 'k' } },
  }
  expect(reportBlocks('前[CHART:a_1][CHART:b]\n[CHART:k]后', chartData)).toMatchObject([
    '前',
    { title: '一' },
    { title: '二' },
    '后',
  ])
})

it('keeps a generated row key out of the ids', () => {
  // The thread id isn't copied into the empty id, and the null entry gives no row.
  const [item] = parseReportList({ data: { records: [{ threadId: 't', reportStatus: 'COMPLETED' }, null] } })
  expect(item).toMatchObject({
    id: '',
    threadId: 't',
    title: '未知案场 报告',
    time: '',
    key: expect.stringMatching(/^\d+-/),
  })
})

it('sorts the stages, keeps disabled ones and falls back to its own', () => {
  // The entries arrive out of order, one has a status given as text, and the last has no code or
  // label to show.
  const data = [
    { dictCode: 'B', sortOrder: 2 },
    { dictCode: 'A', sortOrder: 1, status: '0' },
    { dictName: '' },
  ]
  expect(parseStages({ data })).toMatchObject([
    { value: 'A', disabled: true },
    { value: 'B', disabled: false },
  ])
  expect(parseStages(undefined)).toBe(builtInStages)
})

it('finds a nested thread id and keeps it inside its path segment', () => {
  expect(findThreadId({ id: '', data: { thread_id: 123 } })).toBe('123')
  // The number is skipped because it isn't text, the next address wins over the last, and its
  // trailing slash is removed.
  const config = { reportAgent: 1, 'report-agent': 'https://a/', vorane: 'https://b' }
  expect(buildReportRunStreamUrl('../x', config)).toBe('https://a/report-agent/threads/..%2Fx/runs/stream')
})

const short = { shortUrl: 'https://s/1' }
// A code of 0 is accepted as number or text. Another code, missing data or a failed request gives
// back the long link.
it.each([
  [{ code: 0, data: short }, short.shortUrl],
  [{ code: '0', data: short }, short.shortUrl],
  [{ code: '500', data: short }, 'https://long'],
  [{ code: 0, data: null }, 'https://long'],
  [new Error('offline'), 'https://long'],
])('shortens a shared link when the service answers %o', async (answer, link) => {
  const backend = useBackend({ 'POST /shorturl/create': answer })
  const shared = await shorten('https://long')
  // Ends the fake backend before the expectation, so a mismatch doesn't leave it in place for the
  // next case.
  backend.end()
  // The count of 1 shows that a failure isn't tried again.
  expect([backend.requests.length, shared]).toEqual([1, link])
})
