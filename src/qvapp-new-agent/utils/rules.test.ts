/*
 * Pins the parsing and wording rules of the agent chat, mostly as tables of input and expected
 * result, by calling the functions directly without mocks. Many rows use toMatchObject, which
 * ignores extra fields of an object but still requires arrays to have the expected length. A row
 * therefore fixes how many blocks, messages or cards come out, and just the named fields of them.
 */
import { describe, expect, it } from 'vitest'
import { extractActiveRunId } from '../chat/conflict'
import { createMessage } from '../chat/message'
import { mergePresetQuestions } from '../customer-assistant/presets'
import { parseFinalMessage } from './blocks'
import { commentPublishErrorText } from './comment'
import { agentConversationId } from './conversationId'
import { normalizeAgentEvent } from './events'
import { mergeHistoryMessages, parseHistoryTurns, visibleHistoryMessages } from './history'
import {
  buildEmployeeAssistantContext,
  matchScopeOption,
  parseScopeSelection,
  scopeDisplayName,
} from './scope'
import { summarizeToolResult } from './steps'

const owner = { tenantId: 11, estateId: 22, userId: 33 }

// The ids are fixed literals, so a changed derivation fails here even if it is still consistent
// with itself. A space and a slash in the customer id both come out as underscores, and an empty
// scope still yields an id.
it.each([
  [{ ...owner, agentId: 'employee_growth', bizId: 33 }, 'na_eg_33_00xvurj'],
  [{ ...owner, agentId: 'customer-assistant', customerId: 'c 8/9' }, 'na_ca_c_8_9_1irpeb6'],
  [{}, 'na_a_biz_0q3ages'],
])('names the conversation of %j', (scope, id) => expect(agentConversationId(scope)).toBe(id))

// Replies that happen to be valid JSON, such as 3.50, true or [1], must remain text; as a number,
// 3.50 would lose its last digit. An explicit event beats the type, and the outer sequence 0 beats
// the nested 4, so zero must not pass for missing.
it.each([
  ['{"type":"message","data":"你"}', { event: 'message.delta', data: '你' }],
  ['{"type":"end","name":"x","data":{"task_id":"t"}}', { event: 'run.completed', runId: 't' }],
  [
    '{"type":"end","event":"ping","thread_event_seq":0,"data":{"threadEventSeq":4}}',
    { event: 'ping', threadEventSeq: 0 },
  ],
  ...['你好', '3.50', '1.0', 'true', '"改善"', '[1]'].map(
    text => [text, { event: 'message', data: text }] as [string, object],
  ),
  ['null', { event: 'message', data: { data: null } }],
])('reads the event %s', (rawData, event) => expect(normalizeAgentEvent({ rawData })).toMatchObject(event))

// The first row joins the bracketed title with the count of another line. A list given as text is
// counted by its elements, and a stock phrase for completion gives an empty summary.
it.each([
  ['【客户】\n记录数：12', '客户，12条'],
  ['[1,2,3]', '已获取 3 条结果'],
  [{ code: 0, data: { summary: '两位  客户' } }, '两位 客户'],
  [{ metadata: { hit: false } }, '未查询到相关数据'],
  ['工具执行完成', ''],
])('summarises the tool result %j', (value, summary) => expect(summarizeToolResult(value)).toBe(summary))

const fence = (kind: string, body: string) => `\`\`\`${kind}\n${body}\n\`\`\``
const pie = (...data: number[]) => ({ type: 'echarts', option: { series: [{ type: 'pie', data }] } })

// Two pies with the same figures in a different order must collapse into one block. The formatter
// function in the js fence turns into null, while a json fence with an empty series stays
// markdown.
it.each<[string, unknown, object[]]>([
  [
    'a chart between lines',
    `前\n${fence('js', "option = {series: [{type: 'bar', label: {formatter: v => alert(v)}}]};")}\n后`,
    [{ text: '前\n' }, { option: { series: [{ label: { formatter: null } }] } }, { text: '\n后' }],
  ],
  ['a json fence', fence('json', '{"series":[{}]}'), [{ type: 'markdown' }]],
  ['a pie twice', { content: [pie(1, 2), pie(2, 1)] }, [{ type: 'echarts' }]],
  [
    'diagrams',
    `流程图\n${fence('mermaid', 'A')}\ngraph TD\nA-->B\n\n|甲<br>乙|\n丙<BR/>丁`,
    [{ text: '|甲 / 乙|\n丙\n丁' }],
  ],
  ['a cut picture', '![图](data:image/png;base64,AA...)', [{ type: 'markdown' }]],
  [
    'untyped items',
    { content: [{ content: ' ' }, { a: 1 }, '[1]'] },
    [{ type: 'markdown' }, { data: { a: 1 } }, { data: [1] }],
  ],
  ['an empty envelope', { role: 'assistant', run_id: 'r' }, [{ type: 'markdown', text: '' }]],
])('splits a final message with %s', (_, message, blocks) =>
  expect(parseFinalMessage(message).blocks).toMatchObject(blocks),
)

describe('history', () => {
  const comment = { component_type: 'employee_comment', props: { draft: '不错' } }

  // A blank question with a finished but empty answer yields no message. A canceled turn leaves
  // its comment pending, while a failed one turns it into an error and loses the second comment,
  // which has no draft. An interrupt makes even a failed turn paused.
  it.each<[object, object[]]>([
    [{ user_message: { content: ' ' }, assistant_message: { status: 'done' } }, []],
    [
      { status: 'canceled', components: [comment] },
      [
        {
          error: '本次分析未完成，请稍后重试。',
          components: [
            {
              clientStatus: 'pending_confirmation',
              action: { payload: { target_employee_id: '9', draft: '不错' } },
            },
          ],
        },
      ],
    ],
    [
      { status: 'failed', components: [comment, { ...comment, props: {} }] },
      [{ components: [{ errorMessage: '评论发布失败，请稍后重试。' }] }],
    ],
    [{ status: 'failed', interrupt: { interrupt_id: 'i' } }, [{ status: 'paused' }]],
    [{ run: { error: { detail: '超时' } } }, [{ status: 'error', error: '超时' }]],
    [
      { final_message: { content: ['答', { data: comment }] } },
      [{ text: '答', blocks: [{ text: '答' }], components: [{ draft: '不错' }] }],
    ],
  ])('reads the turn %j', (turn, messages) =>
    expect(parseHistoryTurns([turn], { targetEmployeeId: '9' })).toMatchObject(messages),
  )

  // Prepending a and b to b and c gives a, b and c, with two messages per turn. Turn c shares its
  // run id with the live message and is hidden, which leaves aabb.
  it('shows overlapping pages once and hides a turn that is also live', () => {
    const page = (...ids: string[]) =>
      parseHistoryTurns(ids.map(id => ({ id, run_id: id, user_message: { content: id } })))
    const merged = mergeHistoryMessages(page('b', 'c'), page('a', 'b'), 'prepend')
    const shown = visibleHistoryMessages(merged, [createMessage({ id: 'live', runId: 'c' })])
    expect(shown.map(({ turnId }) => turnId).join('')).toBe('aabb')
  })

  // The first turn merely names an active run, which counts only on assumption. The second has a
  // version marked as running and wins although it comes later. Without the option, a bare active
  // id gives an empty string.
  it('prefers a running turn to the assumed one', () => {
    const turns = [
      { active_run_id: 'done' },
      { active_run_id: 'on', versions: [{ run_id: 'on', status: 'RUNNING' }] },
    ]
    expect(extractActiveRunId({ data: { turns } }, { assumeActiveRunId: true })).toBe('on')
    expect(extractActiveRunId({ data: turns.slice(0, 1) })).toBe('')
  })
})

describe('scopes', () => {
  // The first label still equals the team id once its prefix is removed, and the second name
  // consists of digits, so both fall back to a general text.
  it.each([
    [{ type: 'team', team_id: 'x', label: '团队 x' }, '全部团队'],
    [{ scope: { scopeType: 'employee', employeeId: 7 }, name: '7' }, '员工名称暂不可用'],
  ])('never shows an id as the name of %j', (option, name) => expect(scopeDisplayName(option)).toBe(name))

  // Both teams share a label, so the name cannot decide and the size 5 picks the second. With the
  // unknown id 9 the size is not consulted, although it would fit.
  it('matches a team without ids by its size, and an unknown id never', () => {
    const teams = [3, 5].map(size => ({ type: 'team', team_id: size, label: '一组', employee_count: size }))
    expect(matchScopeOption(teams, { type: 'team', label: '一组', staffCount: 5 })).toBe(teams[1])
    expect(matchScopeOption(teams, { type: 'team', team_id: 9, staffCount: 5 })).toBeUndefined()
  })

  // The selected name 7 equals the employee id and is therefore passed over. The numeric id also
  // has to come out as text.
  it("takes the option's label when the selection names only an id", () => {
    const option = { label: '许诺', scope: { type: 'employee', employeeId: 7 } }
    expect(buildEmployeeAssistantContext({}, { target_employee_name: '7' }, option)).toMatchObject({
      target_employee_name: '许诺',
      active_scope: { employee_ids: ['7'] },
    })
  })

  // The code arrives as text here, so "0" must count as success just like the number.
  it('takes the message as an error only when the check failed', () => {
    expect(parseScopeSelection({ code: '0', msg: '成功', data: { status: 'ready' } }).error).toBe('')
    expect(parseScopeSelection({ code: '500', msg: '繁忙' }).error).toBe('繁忙')
  })
})

// The status 403 decides before the message is looked at. A message of 81 characters gives way to
// the general text, while a short Chinese one is shown as it is.
it.each([
  [{ statusCode: 403, msg: '稍后再试' }, '当前权限已变化，暂时不能发布该评论，请刷新权限后重试。'],
  [{ msg: 'Already exists' }, '评论可能已经发布，请刷新评论列表确认。'],
  [{ msg: '长'.repeat(81) }, '评论发布失败，请稍后重试。'],
  [{ msg: '内容含敏感词' }, '内容含敏感词'],
])('words the comment failure %j', (error, text) => expect(commentPublishErrorText(error)).toBe(text))

// Repeated and blank labels disappear before numbering: the third label becomes preset_1, not
// preset_2. A label without a matching prompt serves as its own text.
it('pairs preset questions with their prompts', () => {
  expect(
    mergePresetQuestions(
      ['画像', '画像', '跟进', ''],
      [{ promptId: 'p', alias: '画像', message: '请总结画像' }],
    ),
  ).toEqual([
    { id: 'p', label: '画像', text: '请总结画像' },
    { id: 'preset_1', label: '跟进', text: '跟进' },
  ])
})
