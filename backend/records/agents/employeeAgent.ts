/*
 * Answers questions about staff performance and drafts the follow-up work on it. employeeScript
 * resolves the people in scope, may hand a manager a card to confirm a comparison or a change of
 * scope, and then picks a branch by the words in the question. The review, the plan and the
 * comment all draw on analyse, so they name the same strengths and weaknesses for the same people.
 * Nothing is stored here: the comment and scope cards return proposals for the user to confirm.
 */
import { cardTypes } from '../../../src/qvapp-new-agent/protocol'
import { windowOf } from '#backend/records/staff/access'
import { dimensionMax, dimensions, figuresOf, scoresOf, visitsOf } from '#backend/records/staff/figures'
import type { Call } from '#backend/server/service'
import type { Person } from '#backend/world/people'
import type { Fields, Script } from './conversations'
import { followUpRisks } from './customerAgent'
import { allowedScopes, employeeScope, staffInScope, visibleStaff } from './scopes'

/**
 * Pools the visits of all given people before computing, so a group's rates come from its combined
 * visits and are not averages of personal rates. Scores match dimensions by position, and a
 * missing one counts as 0.
 */
function analyse({ session }: Call, staff: Person[]) {
  const visits = staff.flatMap(({ id }) => visitsOf(id, session.estateId, windowOf({})))
  const scores = scoresOf(visits)
  const ranked = dimensions
    .map(({ name }, at) => ({ name, score: scores.values[at] ?? 0 }))
    .sort((one, other) => other.score - one.score)
  // The sort is stable, so ties keep the order of dimensions: with three of them scored 4, 2 and
  // 2, best is the first and weakest the third.
  return { figures: figuresOf(visits), scores, best: ranked[0].name, weakest: ranked.at(-1)!.name }
}

/**
 * Null means there is no rate to show, which differs from a real 0%.
 */
const percent = (value: number | null) => (value === null ? '-' : `${value}%`)

/**
 * Needs at least one person, because the subject reads staff[0]; employeeScript returns a failure
 * for an empty scope before coming here.
 */
function review(call: Call, staff: Person[]): Script {
  const { figures, scores, best, weakest } = analyse(call, staff)
  const subject =
    staff.length > 1 ? `这 ${staff.length} 名员工` : staff[0].id === call.user.id ? '你' : staff[0].name
  const rows = staff.map(person => {
    // Each row analyses one person alone, so its weak point can differ from the group's. Without
    // scored receptions the cell shows a dash.
    const own = analyse(call, [person])
    return [
      person.name,
      `${own.figures.visits}次`,
      `${own.figures.deals}位`,
      percent(own.figures.revisitRate),
      own.scores.count ? own.weakest : '-',
    ]
  })
  // Keeps the order of staff, which lines the bars up with the names on the x axis.
  const staffFigures = staff.map(person => analyse(call, [person]).figures)
  // Deals use the second y axis, so they are drawn on their own scale beside the reception counts.
  const receptions = {
    title: { text: '各员工的接待与成交' },
    legend: { bottom: 16 },
    xAxis: { type: 'category', data: staff.map(({ name }) => name) },
    yAxis: [
      { type: 'value', name: '接待（次）' },
      { type: 'value', name: '成交（位）' },
    ],
    series: [
      { name: '接待', type: 'bar', data: staffFigures.map(({ visits }) => visits), label: { show: true } },
      { name: '成交', type: 'bar', yAxisIndex: 1, data: staffFigures.map(({ deals }) => deals) },
    ],
  }
  // ECharts matches radar values to indicators by position, so the indicators must follow the same
  // order as scores.values.
  const option = {
    title: { text: `接待能力得分（满分 ${dimensionMax}）`, left: 'center', textStyle: { fontSize: 14 } },
    radar: {
      radius: '46%',
      axisName: { fontSize: 11, color: '#565f6c' },
      axisNameGap: 6,
      indicator: dimensions.map(({ name }) => ({ name, max: dimensionMax })),
    },
    series: [{ type: 'radar', areaStyle: { opacity: 0.15 }, data: [{ value: scores.values }] }],
  }
  const talk = scores.count
    ? `- **优势：**${best}得分最高，可以继续保持。\n- **短板：**${weakest}在 ${scores.count} 次有录音的接待中覆盖最少，建议作为下周的练习重点。`
    : '这段时间没有可分析的接待录音，暂时无法评价沟通能力。'
  return {
    reasoning: '先核对接待和成交数据，再结合录音评分找出强项和短板。',
    steps: [
      {
        title: '查询业绩数据',
        tool: '业绩查询',
        input: '近30天',
        result: `【接待】\n记录数：${figures.visits}`,
      },
      {
        title: '分析接待沟通',
        tool: '能力评分',
        input: '五个能力维度',
        result: `已分析 ${scores.count} 次接待`,
      },
    ],
    text: `### 近30天表现\n\n${subject}共接待 **${figures.visits}** 次、客户 ${figures.customers} 位，成交 **${figures.deals}** 位，复访率 ${percent(figures.revisitRate)}。\n\n${talk}`,
    items: [
      ...(staff.length > 1
        ? [
            { type: 'table', columns: ['员工', '接待', '成交', '复访率', '短板'], rows },
            { type: 'echarts', option: receptions },
          ]
        : []),
      ...(scores.count ? [{ type: 'echarts', option }] : []),
    ],
  }
}

function plan(call: Call, staff: Person[], answer?: string): Script {
  const { weakest } = analyse(call, staff)
  // The first pass pauses the run with a question. The reply comes back as answer, the analysis is
  // done again, and the reply is put into the heading as it stands.
  if (!answer)
    return {
      reasoning: '计划的节奏取决于周期，需要先确认。',
      ask: { question: '这份计划按多长时间来安排？', options: ['一周', '两周', '一个月'] },
    }
  return {
    text: `### 行动计划（${answer}）\n\n1. 回听两段优秀接待，记下其中${weakest}的说法。\n2. 每次接待后对照录音，检查${weakest}是否讲到。\n3. 当天回访高意向客户，并约定下一次到访时间。\n4. 期末复盘复访率的变化。`,
  }
}

/**
 * A comment belongs to one employee, so a scope with several people gets a request to switch
 * instead of a draft. The card carries the target's id along with the text.
 */
function draftComment(call: Call, [person, ...others]: Person[]): Script {
  if (others.length) return { text: '评论只能写给一名员工，请先切换到具体员工。' }
  const { figures, best, weakest } = analyse(call, [person])
  const draft = `近30天接待 ${figures.visits} 次，${best}做得扎实。接下来重点补上${weakest}，每次接待后对照录音复盘一遍。`
  return {
    text: '我根据近期表现起草了一条评论，确认后会发布到该员工的详情页。',
    card: {
      type: cardTypes.comment,
      props: { target_employee_id: person.id, target_employee_name: person.name, draft },
    },
  }
}

/** `answer` is the user's reply to the question that paused the run. */
export function employeeScript(call: Call, question: string, context: Fields, answer?: string): Script {
  const staff = staffInScope(call, context)
  if (!staff.length) return { failure: '无权查看该范围的员工数据' }

  if (context.entry_mode === 'manager_standalone') {
    // A scope counts as named when its team or employee name occurs literally in the question.
    const named = allowedScopes(call).filter(scope =>
      question.includes(scope.team_name ?? scope.employee_name),
    )
    if (/比较|对比/.test(question) && context.active_scope.type !== 'comparison') {
      const employees = named.filter(({ type }) => type === 'employee')
      // Candidates fall back in steps: two or more named employees, else the current scope if it
      // has several people, else everyone visible. Naming one employee while the scope holds one
      // person therefore offers the full visible list.
      const scopes =
        employees.length > 1 ? employees : (staff.length > 1 ? staff : visibleStaff(call)).map(employeeScope)
      return {
        text: '请确认要比较的员工，至少选择两名。',
        card: { type: cardTypes.comparison, props: { scopes } },
      }
    }
    // Joining the ids to text makes the lists comparable, so ['1', '2'] becomes '1,2'. Order
    // matters: the same people listed differently count as another scope.
    const others = named.filter(
      scope => String(scope.employee_ids) !== String(context.active_scope.employee_ids),
    )
    // Comparison words skip this card, so a question within a confirmed comparison goes on to the
    // branches below.
    if (others.length && !/比较|对比/.test(question))
      return {
        text: '这个问题需要切换分析范围，请确认。',
        card: { type: cardTypes.scopeSwitch, props: { target_text: question, scopes: others } },
      }
  }
  // The first matching word decides, so a question with both 计划 and 跟进 gets a plan and not the
  // risk list.
  if (/评论|评语/.test(question)) return draftComment(call, staff)
  if (/计划/.test(question)) return plan(call, staff, answer)
  if (/跟进|风险/.test(question)) {
    const customers = call.world.customers.seenBy(call.user.id, call.session.estateId)
    // Two limits apply together: the asker must be able to see the customer, and the customer's
    // consultant must be in scope.
    return followUpRisks(customers.filter(one => staff.some(({ id }) => id === one.consultantId)))
  }
  return review(call, staff)
}
