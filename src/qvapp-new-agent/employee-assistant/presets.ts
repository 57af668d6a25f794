/*
 * Writes the greeting and the preset questions for an entry mode. The questions come from tables
 * of templates whose placeholders are filled from the entry and the current context, so they have
 * to be built again when the scope changes.
 */
import { firstText, type LooseRecord } from '@/utils/looseFields'
import type { PresetQuestion } from '../chat/message'
import { scopeDisplayName, scopeType } from '../utils/scope'
import type { Entry } from './context'

export function welcomeText({ mode, targetName }: Entry): string {
  const texts = {
    self: '你好，我是员工成长助手。我会结合你近期的业绩表现、客户跟进和接待沟通数据，帮助你复盘近期表现、发现提升方向，并制定下一步行动。你想先了解哪一方面？',
    manager_employee_detail: `你好，我是员工成长助手。我会结合「${targetName || '当前员工'}」近期的业绩表现、客户跟进和接待沟通数据，帮助你分析表现、识别风险并制定辅导建议。你想先了解哪一方面？`,
    manager_standalone:
      '你好，我是员工成长助手。我可以在你有权限查看的员工范围内，分析团队整体表现、识别需要重点关注的员工、比较人员差异，并发现客户跟进风险。你想先了解哪一方面？',
  }
  return texts[mode]
}

/** Pairs of label and prompt. */
const oneEmployee = [
  ['{name}近期表现如何？', '请分析{name}在{time}的整体表现。'],
  ['有哪些客户跟进风险？', '请找出{name}在{time}的客户跟进风险。'],
  ['制定一份辅导计划', '请为{name}制定一份辅导计划。'],
  ['帮我写一条评论', '请根据{time}的表现，给{name}写一条评论。'],
]
/**
 * Each mode needs a table here, since it is looked up by mode without a fallback.
 */
const tables = {
  self: [
    ['复盘我{time}的表现', '请复盘我在{time}的整体表现。'],
    ['我的接待沟通哪里可以提升？', '请分析我在{time}的接待沟通，指出需要提升的地方。'],
    ['哪些客户需要优先跟进？', '我有哪些客户存在跟进风险？'],
    ['制定下一步行动计划', '请为我制定下一步行动计划。'],
  ],
  manager_employee_detail: oneEmployee,
  manager_standalone: [
    ['{time}整体表现如何？', '请分析{scope}在{time}的整体表现。'],
    ['哪些员工需要重点关注？', '{scope}中有哪些员工需要重点关注？'],
    ['比较员工之间的差异', '请比较{scope}中员工之间的差异。'],
    ['有哪些客户跟进风险？', '请找出{scope}在{time}的客户跟进风险。'],
  ],
}

export function getPresetQuestions({ mode, targetName }: Entry, context: LooseRecord): PresetQuestion[] {
  const type = scopeType(context.active_scope)
  // Other scope types give an empty label, and the wording falls back to general terms.
  const label = type === 'employee' || type === 'team' ? scopeDisplayName(context.active_scope) : ''
  const employee = type === 'employee' && (firstText(context, 'target_employee_name') || label)
  // A label such as 'team-12' or a run of ten digits reads like an id, so the general words for a
  // team replace it.
  const isTeam = type === 'team' || /^\d{10,}$|^(?:team|group)[-_]/i.test(label)
  // In manager_standalone the employee chosen now goes before the one named on entry; the other
  // modes use only the latter.
  const values: Record<string, string> = {
    name: (mode === 'manager_standalone' ? employee || targetName : targetName) || '当前员工',
    time: firstText(context, 'time_range.label', 'time_range') || '当前时间范围',
    scope: isTeam ? '当前已选团队' : label || '当前授权范围',
  }
  // A placeholder has to be a key of values, or the word 'undefined' would appear in the text.
  const fill = (text: string) => text.replace(/\{(\w+)\}/g, (_, key) => values[key])
  // A manager who has narrowed the scope to one employee gets the questions about one person. Ids
  // still start with the mode, so both tables yield 'manager_standalone-1'.
  const table = mode === 'manager_standalone' && type === 'employee' ? oneEmployee : tables[mode]
  return table.map(([title, prompt], at) => ({
    id: `${mode}-${at + 1}`,
    label: fill(title),
    text: fill(prompt),
  }))
}
