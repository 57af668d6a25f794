/*
 * Pins down the exact text that remains once markdown is taken out, so line breaks and the two
 * blanks between table cells count as well. The table of cases goes through markdownToPlainText
 * alone. Two further tests cover answerToPlainText, which rewrites list numbers and links before
 * it calls the same function, and the time spent on long runs of marks that never close.
 */
import { expect, it } from 'vitest'
import { answerToPlainText, markdownToPlainText } from './markdownToPlainText'

it.each([
  ['an enclosing fence', '```markdown\n# 总结\n客户**关注**学区\n```', '总结\n客户关注学区'],
  ['code', '先 `npm` 再\n```js\nrun()\n```\n完', '先 npm 再\nrun()\n\n完'],
  ['links and pictures', '![户型](a.png) 见[详情](https://a.cn/x) 与[注][1]', '户型 见详情 与注'],
  ['lists and quotes', '> 引用\n- 一\n  * 二\n3. 三', '引用\n一\n二\n三'],
  ['a list with dates', '1. 12日首次到访\n2. 关注学区', '12日首次到访\n关注学区'],
  [
    'a table',
    '| 项 | 先生 | 太太 |\n|---|:-:|---|\n| 预算 |  | 500万 |\n| | | |',
    '项  先生  太太\n预算  -  500万',
  ],
  ['line breaks', '| 面积<br> | 89㎡<br>118㎡ |\n3<br/>5<BR />7', '面积  89㎡\n118㎡\n3\n5\n7'],
  ['a loose list', '要点\n\n- 一\n\n2. 二\n\n完', '要点\n一\n二\n\n完'],
  ['rules', '上\n\n---\n\n***\n下', '上\n\n下'],
  [
    'masked amounts',
    '预算：**万-**万\n总价：**万，单价：**元/㎡',
    '预算：**万-**万\n总价：**万，单价：**元/㎡',
  ],
  ['emphasis', '**粗** __粗__ *斜* _斜_ ~~删~~ snake_case_name', '粗 粗 斜 斜 删 snake_case_name'],
  [
    'markup and entities',
    '<font color="red">红</font> 3 < 5 &lt;b&gt; &amp;lt; <A户型>',
    '红 3 < 5 <b> &lt; <A户型>',
  ],
  [
    'a sketch with marked text and comparisons',
    '预算<span md-click dataset="{&quot;fieldId&quot;:&quot;1&quot;}">总价<500万</span>，<b>三房</b>，面积>100㎡<br/>',
    '预算总价<500万，三房，面积>100㎡',
  ],
  ['escapes', '\\*不斜\\* 1\\. 项', '*不斜* 1. 项'],
  [
    'figures and masks',
    '**张**、138****0001 3*4*5\n>300万 [三房](118㎡) [已付][认筹] 学区[1][2]',
    '张、138****0001 3*4*5\n>300万 [三房](118㎡) [已付][认筹] 学区[1][2]',
  ],
  ['nothing', null, ''],
])('turns %s into plain text', (_, markdown, plain) => {
  expect(markdownToPlainText(markdown)).toBe(plain)
})

it('keeps the numbers and addresses of an answer', () => {
  // The link's address stays and the picture's goes, because only links are rewritten to text plus
  // address beforehand. Unless the address is hidden at that point, `_x_` in it could be taken for
  // emphasis.
  const answer =
    '### 1. **首付**：见[政策](https://a.cn/_x_/)\n2. 3*5，![图](https://a.cn/b.png)\n> 3. 月供\n\n- 完'
  expect(answerToPlainText(answer)).toBe('1. 首付：见政策 https://a.cn/_x_/\n2. 3*5，图\n3. 月供\n完')
})

it('copes with long texts that only look like markdown', () => {
  // One time limit covers all nine texts together. A pattern that rescans from every unclosed mark
  // needs quadratic time, some 900 million steps at 30,000 marks.
  const started = performance.now()
  for (const piece of ['[', '*', '`', '<a', '| ', '\n ', '**a ', '```\n', '_a'])
    markdownToPlainText(piece.repeat(30_000))
  expect(performance.now() - started).toBeLessThan(2000)
})
