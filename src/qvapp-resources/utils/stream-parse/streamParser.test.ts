/*
 * Checks that an answer gives the same blocks however the stream cuts it, and that the parser
 * reports the expected callbacks. The first table runs each text through the live answer in many
 * divisions and once through the parser for stored answers, against one shared expectation. The
 * second feeds raw pieces to StreamParser and compares the sequence of calls.
 */
import { describe, expect, it } from 'vitest'
import { MarkdownBlockParser, type AnswerBlock } from '../../ai/answerBlocks'
import { liveAnswer } from '../../ai/chat/liveAnswer'
import { createBaseAiMessage } from '../../ai/chat/messages'
import { StreamParser } from '.'

const message = (content: string) => JSON.stringify({ type: 'message', data: { content } })
/**
 * Makes the parser release what it still holds, such as a trailing backtick or an open fence.
 */
const end = JSON.stringify({ type: 'end', data: { content: '' } })
const fence = (word: string, body: string) => '```' + `${word}\n${body}\n` + '```'
const list = fence('hlv-inner-chain', '{"data":[{"audioId":"7"}]}')
const chart = fence('echarts', '{"series":[{"type":"line","data":[1]}]}')

/**
 * Reduces a block to what the tables compare: "chart:line" for one with a subtype, otherwise its
 * thoughts or its text.
 */
const outline = (blocks: AnswerBlock[]) =>
  blocks.map(({ type, subType, data }) => (subType ? `${type}:${subType}` : (data.thoughts ?? data.content)))

function live(pieces: string[]) {
  const answer = liveAnswer(createBaseAiMessage(), () => {})
  for (const piece of [...pieces.map(message), end]) answer.parse(piece)
  return outline(answer.message.contextData)
}

// The expected text comes without the line breaks around a fence: "前\n" before a list is expected
// as "前".
describe.each<[string, string, unknown[]]>([
  ['thoughts, then text', '> 想一\r\n>\n> 想二\n\n回答\r\n第二行', [['想一', '想二'], '回答\n第二行']],
  ['text that ends in backticks', '用 `a`', ['用 `a`']],
  ['an ordinary code block', fence('java', 'x'), [fence('java', 'x')]],
  ['text around a link list', `前${list}后`, ['前', 'list:audio', '后']],
  ['a link list at the end', `前\n${list}`, ['前', 'list:audio']],
  ['a chart that the end leaves open', `前\n${chart.slice(0, -3)}`, ['前', 'chart:line']],
  ['a link list that the end leaves open', `前\n${list.slice(0, -2)}`, ['前', 'list:audio']],
  ['half a chart', `前\n${chart.slice(0, 20)}`, ['前', chart.slice(0, 20)]],
  ['half a link list', `前\n${list.slice(0, 30)}`, ['前', list.slice(0, 30)]],
  [
    'a chart that cannot be read',
    `前\n${fence('echarts', '???')}\n后`,
    ['前', fence('echarts', '???'), '后'],
  ],
  [
    'a chart before a link list',
    `一${chart}二${list}三${chart}`,
    ['一', 'chart:line', '二', 'list:audio', '三', 'chart:line'],
  ],
  ['a chart of records', fence('echarts', '[{"甲": 3, "乙": 5}, {"甲": 4}]'), ['chart:bar']],
  [
    'a bare member list in a capitalised fence',
    fence(' ECharts', '"series": [\n{"type": "pie",},\n],'),
    ['chart:pie'],
  ],
])('%s', (_, text, blocks) => {
  it('gives the same blocks wherever it is cut', () => {
    // One character per piece, so an opening such as that of a chart arrives in many parts.
    expect(live([...text])).toEqual(blocks)
    // Tries each position for the first cut and every seventh after it for the second, which
    // limits the number of runs. Empty slices occur as well and must change nothing.
    for (let one = 0; one <= text.length; one++)
      for (let other = one; other <= text.length; other += 7)
        expect(live([text.slice(0, one), text.slice(one, other), text.slice(other)])).toEqual(blocks)
  })

  it('looks the same when stored', async () => {
    expect(outline(await new MarkdownBlockParser().parse(text))).toEqual(blocks)
  })
})

/**
 * The event sits in the data field of an outer message, one of the forms that decodePiece accepts.
 */
const node = (type: string, nodeId: string) => ({ data: { type, data: { nodeId, status: 'succeeded' } } })

// Keep-alives don't even start the stream, whereas a piece that is dropped as unusable still does.
it.each<[string, unknown[], string[]]>([
  ['keep-alives', ['{}', 'data:{}'], []],
  ['a data line', [`data: ${message('好')}`], ['onStreamStart', 'onContentUpdate 好']],
  ['a data line with a break', [`data:${message('好')}\n`], ['onStreamStart']],
  ['an event as text in a message', [{ data: message('好') }], ['onStreamStart', 'onContentUpdate 好']],
  ['an end without data', ['{"type":"end"}'], ['onStreamStart']],
  [
    'the finish of another node',
    [node('node_started', 'a'), node('node_finished', 'b'), node('node_finished', 'a')],
    ['onStreamStart', 'onNodeStatusChange a started', 'onNodeStatusChange a succeeded'],
  ],
  [
    'an unreadable chart',
    [message(`前${fence('echarts', '???')}后`)],
    [
      'onStreamStart',
      'onSpecialContentStart echarts',
      'onContentUpdate 前',
      `onUnreadableFence ${fence('echarts', '???')}`,
      'onSpecialContentEnd',
      'onContentUpdate 后',
    ],
  ],
])('reports %s', (_, pieces, expected) => {
  const calls: string[] = []
  // Answers to any callback name with a recorder, so an unexpected call shows up in the list as
  // well.
  const callbacks = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...args: unknown[]) =>
          calls.push([String(name), ...args].join(' ')),
    },
  )
  const parser = new StreamParser({ callbacks })
  pieces.forEach(piece => parser.parse(piece))
  // Compared after parsing, because parse catches errors and would swallow an assertion that
  // failed inside a callback.
  expect(calls).toEqual(expected)
})
