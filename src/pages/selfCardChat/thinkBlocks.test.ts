/*
 * Checks how a streamed answer is split and how its thinking time is worded.
 */
import { expect, it } from 'vitest'
import { newThinkState, splitThinkBlocks, thinkingTitle } from './thinkBlocks'

it('splits an answer alike wherever it is cut', () => {
  const text = '前<think>1 < 2</think>后<b>'
  // Some cuts fall inside a marker, as in `<th` and `ink>`. The lone `<` and `<b>` only begin like
  // markers and must survive as text.
  for (let cut = 0; cut <= text.length; cut++) {
    const state = newThinkState()
    const [a, b] = [text.slice(0, cut), text.slice(cut)].map(chunk => splitThinkBlocks(chunk, state))
    expect([a.thought + b.thought, a.content + b.content]).toEqual(['1 < 2', '前后<b>'])
  }
})

it.each([
  [500, '已深度思考（用时 1 秒）'],
  [61_000, '已深度思考（用时 1 分 1 秒）'],
  [0, '已深度思考'],
])('words a thinking time of %i ms', (duration, title) => expect(thinkingTitle(false, duration)).toBe(title))
