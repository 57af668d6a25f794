/*
 * Checks how an answer's markdown becomes HTML, from marks and braces in plain text to streamed
 * pieces and files looked up by id. Most cases draw into a detached element and compare its text
 * or elements. Streaming cases call one drawing function again with longer texts, or change a
 * mounted message, and compare counts or the elements themselves. The file services are mocks, but
 * the cache of addresses lives as long as the module, so the file cases use ids of their own.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { h, nextTick, ref, withDirectives } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { vDrawnBlock } from './drawnBlock'
import { growingBlocks } from './growingBlocks'
import { answerMarkdownRenderer, fileUrlCache, prepareAnswerMarkdown } from './mdConfig'
import RenderMarkdown from './RenderMarkdown.vue'

/**
 * Vitest moves the mock below above the imports, so the object that it hands out has to be hoisted
 * as well.
 */
const files = vi.hoisted(() => ({ getFileUrlsByIds: vi.fn(), getFileUrlsByResourceFileIds: vi.fn() }))
vi.mock('@/api/resourceFilesApi', () => files)

// A mark is the item's info, its markup and a space: "3" and "." give "3. ", while a bullet has no
// info and gives "- ". The blank line in the second list wraps its items in paragraphs, whose line
// breaks the trim removes.
it('writes the marks of lists as their writer did', () => {
  const text = (markdown: string) => {
    const element = document.createElement('div')
    element.innerHTML = answerMarkdownRenderer.render(markdown)
    return Array.from(element.querySelectorAll('li'), item => item.textContent!.trim())
  }
  expect(text('3. 三房\n4. **四房**')).toEqual(['3. 三房', '4. 四房'])
  expect(text('- 学区\n\n- 地铁')).toEqual(['- 学区', '- 地铁'])
})

// Braces vanish only if everything in them is a kept attribute. One foreign entry such as
// "onclick" leaves the whole group as text, even beside a title, and a quoted value may hold
// braces itself.
it.each([
  ['面积段 {90-120}', '面积段 {90-120}'],
  ['| 总价 |\n|-|\n| {800万} |', '总价{800万}'],
  ['**首付**{三成}起', '首付{三成}起'],
  ['**首付**{style="color:red"}起 {.a}', '首付起 {.a}'],
  ['首付 {onclick=alert(1) title=a}', '首付 {onclick=alert(1) title=a}'],
  ['首付 {title="{三成}"}', '首付'],
])('shows the text in braces of %j, but no attributes', (markdown, shown) => {
  const element = document.createElement('div')
  element.innerHTML = answerMarkdownRenderer.render(markdown)
  expect(element.textContent!.replace(/\n/g, '')).toBe(shown)
})

/**
 * Each call starts a new stream with nothing finished, and its cleaning step returns the HTML as
 * it came.
 */
const draw = (markdown: string) => {
  const element = document.createElement('div')
  element.innerHTML = growingBlocks(html => html)(markdown).join('')
  return element
}

describe('words and figures', () => {
  const shown = (markdown: string) => draw(markdown).textContent!.replace(/\s/g, '')

  it.each([
    '卧室 3.6*4.2*2.9 米，4.2米*3.6米*2.9米',
    '总价 300*1.2*1.1=396 万，(100+20)*1.2*(1-5%)',
    '138****0001、139****0002，尾号****0003、****0004，138 **** 6620',
    '张**、李**，均需回访',
    '张**和李**（138****0001）、王**（139****0002）来访，陈*、赵*明',
    '客户张**关注学区，配偶邓**关注价格\n业主王**女士与李**先生同来',
    '总价：**万，单价：**元/㎡',
    '预算 **万（首付**万，月供 **元），总价（**万），预算：**万-**万',
    'w**g@a.cn、l**i@b.cn',
    '[客户]: 周末带先生来\n[顾问]: 好的',
    '[A户型](118㎡)，[单价](12,800元/㎡)',
    '1. 三房\n2. 5万\n07) 四房\n-\n+ 5万\n3. 15. 周末',
    '3~5万、7~~9万、8~~10万，好的~~周末见~~\n~~~谢谢',
    'A_1、B_2，姓名：____，电话：____',
    '预算<3万>，<VIP>客户，<A>级',
    '选(c)，(tm)，+-5%，2024--2025，"太贵"，"好。"',
  ])('show as written, finished or half streamed: %j', text => {
    // A stream can pause after any character, so each beginning is drawn by itself: "张**和李**" also
    // passes through "张**和李*". Whitespace is left out because blocks and line breaks bring their
    // own.
    for (let end = 1; end <= text.length; end++)
      expect(shown(text.slice(0, end))).toBe(text.slice(0, end).replace(/\s/g, ''))
  })

  // Drawn whole only, since some beginnings are real markdown: a lone "#" is an empty heading and
  // "***" a rule.
  it.each(['#3栋\n3#楼', '>_<太贵，下次^_^再约^_^', '预算\n>300万\n- >=3 组', '**** 6620', '张三\n===\n--'])(
    'show as written at the start of a line: %j',
    text => expect(shown(text)).toBe(text.replace(/\s/g, '')),
  )

  // Standard markdown would not close the bold in "**优势：**需求挖掘", as the stars follow punctuation
  // and touch a letter. In "**138****0001**" the inner four stars have to stay text.
  it.each([
    ['**优势：**需求挖掘', ['优势：']],
    ['提升**30%**以上，均价**12,800元/㎡**起', ['30%', '12,800元/㎡']],
    ['增长**12.5%**A类，面积**118**m²', ['12.5%', '118']],
    ['- 客户说**“太贵”**后**【待跟进】**', ['“太贵”', '【待跟进】']],
    ['| 项 |\n|-|\n| **总价：**八百万 |', ['总价：']],
    ['上周**已到访**，如何**跟进**，总价**300**万，**万科**旁', ['已到访', '跟进', '300', '万科']],
    ['**张总**，**李总**、**138****0001**', ['张总', '李总', '138****0001']],
    ['首次到访\n---\n    **三房**', ['三房']],
  ])('are bold where %j marks them', (markdown, bold) => {
    const element = draw(markdown)
    expect(Array.from(element.querySelectorAll('strong'), ({ textContent }) => textContent)).toEqual(bold)
    // The sample with "---" and an indented line would bring these elements if underlined headings
    // and indented code were enabled.
    expect(element.querySelector('h2, pre')).toBeNull()
  })
})

describe('a growing text', () => {
  const answer =
    '# 总结\n\n客户关注**采光**，\n老人怕冷。\n\n- 学区\n- 地铁\n\n  三号线\n\n| 户型 | 面积 |\n|---|---|\n| 三房 | 118 |\n\n' +
    '```js\nconst a = 1\n\nrun(a)\n```\n\n> 建议三天内复访\n\n结束\n==='

  // The answer has a list that a later blank line loosens, a fence with a blank line inside and a
  // closing "===". A block finished too early would differ from the text drawn at once.
  it('ends as it would be drawn at once, whatever the pieces', () => {
    const render = (size: number) => {
      const draw = growingBlocks(html => html)
      let blocks: string[] = []
      // Running on to less than length plus size makes the last slice hold the whole answer, also
      // where the size does not divide it. Pieces of 1000 take a single call.
      for (let at = size; at < answer.length + size; at += size) blocks = draw(answer.slice(0, at))
      return blocks.join('')
    }
    const whole = answerMarkdownRenderer.render(answer)
    for (const size of [1, 2, 3, 7, 40, 1000]) expect(render(size), `pieces of ${size}`).toBe(whole)
  })

  it('cleans the last block only, and only what brings markup along', () => {
    const clean = vi.fn((html: string) => html)
    const draw = growingBlocks(clean)
    const marked = '<b>一</b>\n\n'.repeat(20)
    draw(marked + '二')
    // The twenty paragraphs with raw tags are cleaned once and then count as finished; the plain
    // last one is never passed on.
    expect(clean).toHaveBeenCalledTimes(20)
    draw(marked + '二 `<b>` &lt;b>')
    // Tags in inline code or written as entities are escaped by the renderer, so the count stays
    // at 20.
    expect(clean).toHaveBeenCalledTimes(20)
    for (const [index, end] of [
      '<i>三',
      '[三](https://a.cn)',
      '![三](x.png)',
      '三{title=a}',
      '| 三{title=b} |\n|-|',
    ].entries()) {
      draw(`${marked}${end}`)
      // The count runs on over the loop: the first ending makes it 21, the fifth 25. One more call
      // for each shows that none of the twenty finished blocks was cleaned again.
      expect(clean, end).toHaveBeenCalledTimes(21 + index)
    }
  })

  it('keeps the finished rows of a table as drawn', async () => {
    const message = ref('| 户型 | 面积 |\n|-|-|\n| 三房 | 118 |\n| 四')
    const { root } = mount(() => h(RenderMarkdown, { message: message.value }))
    const rows = () => [...root.querySelectorAll('tbody tr')]
    const [first] = rows()
    for (const [end, shown] of [
      ['房 | 139 |\n| 五房 | 168 |', ['三房118', '四房139', '五房168']],
      ['房 |', ['三房118', '四房']],
    ] as const) {
      message.value = `| 户型 | 面积 |\n|-|-|\n| 三房 | 118 |\n| 四${end}`
      await expect.poll(() => rows().map(row => row.textContent!.replace(/\s/g, ''))).toEqual(shown)
      // Compares the element itself, not its text, so a row that was replaced by an equal one
      // fails. The second ending is shorter than the first and has to remove the third row.
      expect(rows()[0]).toBe(first)
    }
    message.value = '| 楼栋 | 面积 |\n|-|-|\n| 三房 | 118 |'
    await expect.poll(() => root.querySelector('th')!.textContent).toBe('楼栋')
    expect(rows()).toHaveLength(1)
  })

  // Two rows share one line here, so lines and rows do not match one to one. The full list of
  // matches would reveal a lost, doubled or misplaced row.
  it('keeps rows that HTML in a cell has made', async () => {
    const rows = ref('<tr><td>三房</td></tr><tr><td>四房</td></tr>\n<tr><td>五房</td></tr>\n')
    const table = () => `<table>\n<tbody>\n${rows.value}</tbody>\n</table>\n`
    const { root } = mount(() => withDirectives(h('div'), [[vDrawnBlock, table()]]))
    rows.value += '<tr><td>六房</td></tr>\n'
    await nextTick()
    expect(root.textContent!.match(/.房/g)).toEqual(['三房', '四房', '五房', '六房'])
  })

  // "四" does not begin with the finished "一" and "二", so both have to be dropped instead of
  // staying in front.
  it('starts anew with another text', () => {
    const draw = growingBlocks(html => html)
    draw('一\n\n二\n\n三')
    expect(draw('四')).toEqual(['<p>四</p>\n'])
  })
})

describe('files in answers', () => {
  beforeEach(() => {
    // Every id but "lost" has an address, and its quotes show where escaping happens. The reset
    // also clears the call counts that a later case relies on.
    files.getFileUrlsByIds.mockReset().mockImplementation(async ([id]) => ({
      data: id === 'lost' ? [] : [{ id, url: `https://f.cn/${id}?a="b"` }],
    }))
    // A failed request has to leave the link as written and must not reject the preparation.
    files.getFileUrlsByResourceFileIds.mockReset().mockRejectedValue(new Error('offline'))
  })

  it('become pictures and players, or stay as they are', async () => {
    const text = await prepareAnswerMarkdown(
      '![户型](hlv_file://p1.png) [样板间](hlv_file://v1.mp4)后 ![](hlv_file://lost) ![](resource_file://r1)',
    )
    expect(text).toContain('![户型](https://f.cn/p1?a="b")')
    // The address is escaped inside the tag but not in the picture's markdown above. The blank
    // line lets the words after the player start a block of their own.
    expect(text).toMatch(
      /<source src="https:\/\/f\.cn\/v1\?a=&quot;b&quot;" type="video\/mp4"><\/video>\n\n后/,
    )
    expect(text).toContain('![](hlv_file://lost) ![](resource_file://r1)')
  })

  // The first is known by the ending of its address, in capitals too, the second by its link text.
  it('turns film addresses into players', async () => {
    const text = await prepareAnswerMarkdown('![](https://a.cn/x.MP4) [看.mp4](https://a.cn/y)')
    expect(text.match(/<video/g)).toHaveLength(2)
  })

  // A blank line after a player would end the table in the middle of a row, so none may be added
  // here.
  it('keep a table together', async () => {
    const table =
      '| 户型 | 影像 |\n|-|-|\n| 三房 | [看.mp4](https://a.cn/y) [看.mp4](hlv_file://v2) |\n| 四房 | 无 |'
    const rows = [...draw(await prepareAnswerMarkdown(table)).querySelectorAll('tbody tr')]
    const films = (row: Element) =>
      Array.from(row.querySelectorAll<HTMLSourceElement>('td:last-child source'), film => film.src)
    expect(rows.map(films)).toEqual([['https://a.cn/y', expect.stringContaining('https://f.cn/v2')], []])
  })

  it('asks for an address once, and keeps 200', async () => {
    await prepareAnswerMarkdown('![](hlv_file://once)')
    await prepareAnswerMarkdown('![](hlv_file://once) 更多')
    expect(files.getFileUrlsByIds).toHaveBeenCalledTimes(1)
    // "once" is older than these 200 entries, so filling the cache pushes it out, while "n0" is
    // now the oldest one kept.
    for (let id = 0; id < 200; id++) fileUrlCache.set({ kind: 'hlv', id: `n${id}` }, 'x')
    expect(fileUrlCache.get({ kind: 'hlv', id: 'once' })).toBeUndefined()
    expect(fileUrlCache.get({ kind: 'hlv', id: 'n0' })).toBe('x')
  })
})
