/*
 * Runs the role-play practice: the app lists courses and past sessions, obtains a code for a
 * course, and opens a web page with it. Opening the page spends that code and hands the page a new
 * one, which the reply spends in turn. The reply is scored by `judge` and put at the front of
 * `sessions`, where the task list finds its latest score. Both `codes` and `sessions` are shared
 * between requests.
 */
import { randomUUID } from 'node:crypto'
import { coachEndPage, coachPage, htmlResponse } from '#backend/assets/webPages'
import type { PracticeSession, PracticeTask } from '@/pages/ai-coach/api'
import { keep } from '#backend/server/kept'
import { defineService, paged, refuse } from '#backend/server/service'
import { estateOf } from '#backend/world/organisation'
import { dayAt, stamp } from '#backend/world/time'

/**
 * The mark itself passes, since `judge` compares with >=.
 */
const passMark = 60

/**
 * `question` and `points` stay outside `task`, so the task list doesn't give away the words that a
 * reply is scored on. `more` comes last in order to replace defaults such as `scriptStatus`.
 */
const course = (
  at: number,
  scriptName: string,
  scriptDialogueType: string,
  question: string,
  points: string[],
  more: Partial<PracticeTask> = {},
) => ({
  question,
  points,
  task: {
    id: `49800${at}`,
    aiCoachTaskId: `49810${at}`,
    scriptRecordId: `49820${at}`,
    scriptName,
    scriptDialogueType,
    description: `客户问：${question}`,
    scriptStatus: 10,
    ...more,
  },
})
const courses = [
  course(1, '价格异议应对', 'free', '隔壁楼盘比你们便宜十二万，我为什么要买这里？', [
    '理解',
    '精装',
    '地铁',
    '首付',
  ]),
  course(2, '区位沙盘讲解', 'fixed', '这里上班方便吗？周边有什么？', ['地铁', '分钟', '公园', '商业']),
  course(3, '学区问题合规回答', 'fixed', '买了这里，孩子一定能上实验小学吗？', ['教育局', '公布', '不能']),
  course(4, '电话邀约复访', 'free', '我最近比较忙，再说吧。', ['理解', '周末', '样板间'], {
    status: 'GENERATING',
  }),
  course(5, '老人同住需求挖掘', 'free', '我妈妈以后要一起住，合适吗？', ['朝南', '防滑', '扶手'], {
    status: 'FAILED',
  }),
  course(6, '开盘优惠讲解', 'fixed', '开盘当天有什么优惠？', ['优惠', '定金'], { scriptStatus: 20 }),
]
type Course = (typeof courses)[number]
/** Written by 云栖置业 for the staff of its projects. */
const coursesOf = (estateId: string) => (estateOf(estateId)?.tenantId === '11' ? courses : [])
/**
 * The id is turned into a string first, so a numeric id in a request body matches too.
 */
const requireCourse = (id: unknown) =>
  courses.find(({ task }) => task.id === String(id)) ?? refuse('404', '陪练课程不存在')

function judge({ points }: Course, reply: string) {
  const missed = points.filter(point => !reply.includes(point))
  // Missing points cost up to 70, so the lowest score is 30. The first sample reply misses one
  // point of four: 100 - 17.5 rounds to 83 and passes. Missing three of four gives 47.5, rounded
  // to 48, which fails.
  const score = Math.round(100 - (70 * missed.length) / points.length)
  return {
    status: 'FINISHED',
    score,
    passed: Number(score >= passMark),
    comment: missed.length ? `还可以讲到：${missed.join('、')}。` : '要点都讲到了。',
  }
}

/** Newest first. */
const sessions = keep('practice sessions', () => {
  // `daysAgo` makes up both the id and the date, so each sample needs a different value.
  const past = (at: number, reply: string, daysAgo: number) => ({
    id: `4990${daysAgo}`,
    userId: '9001',
    taskId: courses[at].task.id,
    createTime: dayAt(-daysAgo, '20:10'),
    ...judge(courses[at], reply),
  })
  return [
    past(0, '我理解您，我们是精装，离地铁也近', 1),
    past(1, '门口就有地铁', 2),
    past(0, '我们是精装交付', 4),
  ]
})
const sessionsOf = (userId: string, taskId: string): PracticeSession[] =>
  sessions.filter(session => session.userId === userId && session.taskId === taskId)

/** Each code serves once: opening the page uses it up, and the page gets another for its reply. */
const codes = keep('practice codes', () => new Map<string, { userId: string; taskId: string }>())
function issue(grant: { userId: string; taskId: string }) {
  const code = randomUUID()
  codes.set(code, grant)
  return code
}
/**
 * The grant is read before the code is deleted, and an unknown or spent code gives undefined.
 * Callers must handle that case.
 */
function redeem(code: string) {
  const grant = codes.get(code)
  codes.delete(code)
  return grant
}

export default defineService({
  'POST /ai-voice-practice/api/practice/tasks/page': ({ body, user, session }) =>
    paged(
      coursesOf(session.estateId).map(({ task }) => {
        // Sessions are newest first, so the first match is the latest attempt; without one, `last`
        // is undefined. In that case 'CREATED' stands before the spread, letting a course's own
        // GENERATING or FAILED win.
        const [last] = sessionsOf(user.id, task.id)
        return last
          ? { ...task, status: last.status, sessionLastScore: last.score, passed: last.passed }
          : { status: 'CREATED', ...task }
      }),
      body,
    ),
  'POST /ai-voice-practice/api/practice/session/page': ({ body, user }) =>
    paged(sessionsOf(user.id, requireCourse(body.taskId).task.id), body),
  'POST /ai-voice-practice/api/practice/code': ({ body, user }) =>
    issue({ userId: user.id, taskId: requireCourse(body.taskId).task.id }),

  'GET /web/ai-coach': ({ query }) => {
    const grant = redeem(query.code)
    // The same grant moves to a fresh code for the reply. Reloading the page with the old code
    // therefore shows the end page.
    const html = grant ? coachPage(requireCourse(grant.taskId).question, issue(grant)) : coachEndPage()
    return htmlResponse(html)
  },
  'POST /web/ai-coach': ({ body }) => {
    // This check comes before `redeem`, so an empty reply doesn't use up the code and the user can
    // answer again.
    if (!String(body.reply ?? '').trim()) refuse('400', '请先回答客户的问题')
    const grant = redeem(body.code) ?? refuse('403', '本次陪练已结束，请返回重新开始')
    const result = judge(requireCourse(grant.taskId), String(body.reply ?? ''))
    // `unshift` keeps the newest-first order that `sessionsOf` passes on. Ids grow with the list,
    // starting at 499103 after the three samples, and `grant` supplies the user and task.
    sessions.unshift({ id: String(499100 + sessions.length), ...grant, createTime: stamp(), ...result })
    return result
  },
})
