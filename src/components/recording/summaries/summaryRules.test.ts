/*
 * Tables of inputs and results for the pure rules behind the summary tabs: reading stream
 * messages, cleaning markdown, choosing a tab, counting likes, placing the menu and making the
 * download text.
 */
import { expect, it } from 'vitest'
import type { SummaryTab } from '@/api/summaryApi'
import {
  changeLike,
  chunkText,
  getDownloadSummaryData,
  shownText,
  tabAfterLoad,
  tabMenuPlace,
} from './summaryRules'

// A NODE_MESSAGE is read from `content` alone, so its `text` gives nothing. In other objects an
// empty `payload.text` gives way to `content`, and that to `text`.
it.each([
  ['三房', '三房'],
  ['[DONE]', ''],
  [{ event: 'NODE_MESSAGE', content: '三房' }, '三房'],
  [{ event: 'NODE_MESSAGE', text: '三房' }, ''],
  [{ payload: { text: '' }, content: '三房' }, '三房'],
  [{ payload: { text: '两房' }, content: '三房' }, '两房'],
  [{ text: '三房' }, '三房'],
  [{ event: 'COMPLETE' }, ''],
  [undefined, ''],
])('takes the text of a message %j', (chunk, text) => expect(chunkText(chunk)).toBe(text))

// While a reply is still being written its fence has no end. Then the marks are just cut out,
// which leaves the line break that followed them.
it.each([
  ['```markdown\n# 总结\n三房\n```', '# 总结\n三房'],
  ['```MD\n# 总结\n```\n', '# 总结'],
  ['```markdown\n# 还在写', '\n# 还在写'],
  ['前\n```\n中\n```\n后', '前\n\n中\n\n后'],
  [
    `<b dataset="{"fieldId":"3","name":"it's"}">三房</b>`,
    `<b dataset='{"fieldId":"3","name":"it&#39;s"}'>三房</b>`,
  ],
  ['<b dataset="3">三房</b>', '<b dataset="3">三房</b>'],
])('draws %j without its wrapping', (reply, text) => expect(shownText({ reply })).toBe(text))

it('likes one way at a time, and takes it back', () => {
  // Starts from uneven data: 'x' counts as 0, and `noLikeCount` is 0 although `noLike` is set.
  // Taking the dislike back must stop at 0 and not reach -1.
  const tab = { like: 0, noLike: 1, likeCount: 'x', noLikeCount: 0 } as unknown as SummaryTab
  const state = () => [tab.like, tab.likeCount, tab.noLike, tab.noLikeCount]
  changeLike(tab, 1)
  expect(state()).toEqual([1, 1, 0, 0])
  changeLike(tab, -1)
  expect(state()).toEqual([0, 0, 1, 1])
  changeLike(tab, -1)
  expect(state()).toEqual([0, 0, 0, 0])
})

const tabs = ['1', '2', '3'].map(id => ({ id, templateId: `t${id}` })) as SummaryTab[]
// A wanted template that is missing leaves `index` as it is, and `before` is not consulted. An
// index past the end is clamped: 7 becomes 2 with three tabs.
it.each([
  ['the wanted template', { wanted: { templateId: 't3' }, before: { id: '1' }, index: 0 }, 2],
  ['the wanted template by its id', { wanted: { id: 't2' }, index: 0 }, 1],
  ['what stands, when the wanted one is missing', { wanted: { id: 't9' }, before: { id: '1' }, index: 2 }, 2],
  ['the same summary at another place', { before: { id: '3', templateId: 't1' }, index: 0 }, 2],
  ['the same template under a new id', { before: { id: '', templateId: 't2' }, index: 0 }, 1],
  ['what the route names, at first', { target: '2', index: 0 }, 1],
  ['what a person has chosen since', { target: '2', before: { id: '3' }, index: 2 }, 2],
  ['the last one, when there are fewer now', { before: { id: '9' }, index: 7 }, 2],
])('shows %s after a load', (_, at, place) => expect(tabAfterLoad(tabs, at)).toBe(place))

// The menu is 132 wide and centred under its tab: 300 + 35 - 66 = 269 is held at 227, 4 + 20 - 66
// = -42 is raised to 16, and 120 + 30 - 66 = 84 fits. The top is 240 - 200 + 8 = 48.
it.each([
  [{ left: 300, width: 70, bottom: 240 }, 375 - 16 - 132],
  [{ left: 4, width: 40, bottom: 240 }, 16],
  [{ left: 120, width: 60, bottom: 240 }, 84],
])('keeps the menu of a tab at %j within the window', (tab, left) =>
  expect(tabMenuPlace(tab, { left: 0, top: 200 }, 375)).toEqual({ left, top: 48 }),
)

it('becomes a text file without marks', () =>
  expect(
    getDownloadSummaryData({ question: '', reply: '```md\n## 结论\n**三房**\n```' } as SummaryTab),
  ).toEqual({
    title: '总结',
    content: '结论\n三房',
  }))
