/*
 * Keeps one workspace per user and project in the store's `workspaces` map and hands it to the
 * request handlers. The first call of `workspaceOf` for a user and project builds the entry; later
 * calls return the same object, so changes made through it stay. Callers who see at least one
 * customer start with sample files, conversations, tasks and channels, whose task runs partly go
 * through the exported `runTask`. The project check and the conversation lookup both build on
 * `workspaceOf`, so they never reach another person's data.
 */
import { refuse, type Call } from '#backend/server/service'
import { day, dayAt, minute, msOf } from '#backend/world/time'
import { addAnsweredTurn } from './replies'
import {
  addConversation,
  addFile,
  isoTime,
  nextId,
  workspaces,
  type Conversation,
  type Task,
  type Workspace,
} from './store'

const risks = '哪些高意向客户需要优先跟进？'
const levels = '分析我的客户意向分布'
const results = '总结近30天的销售表现'

/** Carries out a task's instruction in a conversation of its own. */
export function runTask(call: Call, space: Workspace, task: Task, time: number) {
  const conversation = addConversation(space, task.Name ?? '')
  addAnsweredTurn(call, space, conversation, task.Instruction ?? '', time)
  // Runs are kept newest first, so callers that carry out several must go from the oldest to the
  // latest.
  task.runs.unshift({
    RunId: nextId('run'),
    SessionId: conversation.conversationId,
    Status: 'succeeded',
    FinishedAt: isoTime(time),
  })
}

function addSamples(call: Call, space: Workspace) {
  const now = Date.now()
  function talk(title: string, time: number, questions: string[], more: Partial<Conversation> = {}) {
    const conversation = addConversation(space, title, more)
    // Questions are spaced one minute apart and end a minute before `time`: seven questions with
    // `time` ten minutes ago are dated from 17 to 11 minutes ago.
    questions.forEach((question, at) =>
      addAnsweredTurn(call, space, conversation, question, time - (questions.length - at) * minute),
    )
  }
  function task(
    TaskId: string,
    Name: string,
    Instruction: string,
    Type: string,
    Expr: string,
    more: Partial<Task> = {},
  ) {
    // `more` is spread last, so it can override the defaults above it, such as `Status` or
    // `PushChannels`.
    space.tasks.push({
      TaskId,
      Name,
      Instruction,
      Schedule: { Type, Expr, Timezone: 'Asia/Shanghai' },
      Status: 'active',
      PushChannels: [],
      runs: [],
      checkedAt: now,
      ...more,
    })
    // This is the stored object itself: runs added to it later show up in the workspace.
    return space.tasks.at(-1)!
  }

  addFile(space, '分析报告', { isDirectory: true, updatedAt: isoTime(now - minute) })
  addFile(space, '项目资料', { isDirectory: true, updatedAt: isoTime(now - 2 * day) })
  const customers = call.world.customers
    .seenBy(call.user.id, call.session.estateId)
    .filter(one => one.intentLevel === 'A')
  const rows = [
    ['客户', '到访次数', '关注点'],
    ...customers.map(one => [one.name, one.visitCount, one.profile.focus ?? '']),
  ]
  addFile(space, '高意向客户名单.csv', {
    text: rows.map(row => row.join()).join('\n'),
    updatedAt: isoTime(now - 3 * day),
  })
  addFile(space, '复访邀约话术.md', {
    text: '# 复访邀约话术\n\n1. 先回应客户上次的顾虑。\n2. 给出两个具体时间。\n3. 邀请家人一起看样板间。\n',
    updatedAt: isoTime(now - 6 * day),
  })

  const notes = addFile(space, '往期纪要', { isDirectory: true, updatedAt: isoTime(now - 20 * day) })
  // The folder has to exist first, because each file refers to it by `parentId`. Dates run from 22
  // days ago for the first file to 81 days ago for the sixtieth.
  for (let at = 1; at <= 60; at++)
    addFile(space, `第${at}期案场纪要.md`, {
      parentId: notes.id,
      text: `# 第${at}期案场纪要\n\n1. 本期来访和成交回顾。\n2. 下期的跟进重点。\n`,
      updatedAt: isoTime(now - (21 + at) * day),
    })

  const withSkill = `${risks}\n\n请使用以下技能完成任务：【技能名或别名为：跟进风险预警】。`
  // The id is fixed because the runs of the weekly task below name it as their `SessionId`.
  talk(
    '本周客户盘点',
    now - 10 * minute,
    [levels, results, risks, levels, results, withSkill, '生成一份客户情况报告'],
    { conversationId: 'conv_review' },
  )
  talk('近30天销售表现', now - 2 * day, [results])
  talk('上月客户意向回顾', now - 35 * day, [levels, '导出客户意向报告'], {
    conversationId: 'conv_legacy',
    conversationKind: 'legacy',
  })
  talk('微信会话', now - 60 * minute, ['今天先跟进哪些客户？'], {
    conversationKind: 'channel',
    channelType: 'wechat',
  })

  const daily = task(
    'task_daily',
    '每日跟进提醒',
    '列出今天需要优先跟进的高意向客户，并给出跟进建议',
    'cron',
    '30 8 * * *',
    { PushChannels: ['wechat'] },
  )
  // Oldest day first: `runTask` puts each run at the front, so yesterday's ends up on top.
  for (const offset of [-4, -3, -2, -1]) runTask(call, space, daily, msOf(dayAt(offset, '08:30')))
  // Day -5 is older than the four runs above, so it goes to the end to keep the newest first.
  daily.runs.push({
    RunId: nextId('run'),
    SessionId: '',
    Status: 'failed',
    StartedAt: isoTime(msOf(dayAt(-5, '08:30'))),
  })
  const weekly = task('task_weekly', '销售周报', '总结销售表现，生成周报', 'cron', '0 18 * * 5', {
    Status: 'paused',
    PauseReason: 'insufficient_credit',
    PausedAt: isoTime(now - 8 * day),
  })
  // Adds 58 runs, dated 14 to 413 days ago. Counting upwards with `push` keeps the newest first,
  // and none is later than the pause of 8 days ago.
  for (let week = 2; week < 60; week++)
    weekly.runs.push({
      RunId: nextId('run'),
      SessionId: 'conv_review',
      Status: 'succeeded',
      FinishedAt: isoTime(now - week * 7 * day),
    })
  task('task_workdays', '工作日意向盘点', levels, 'cron', '0 9 * * 1-5')
  const visitDay = dayAt(-7, '09:00')
  // The inner `task` call is evaluated first, so the task is already stored when its run is added.
  runTask(
    call,
    space,
    task('task_once', '开盘前客户梳理', risks, 'once', visitDay.replace(' ', 'T'), { Status: 'finished' }),
    msOf(visitDay),
  )

  space.channels.wechat = { channelId: nextId('channel'), enabled: true, activeAt: 0 }
  space.channels.wecom = { channelId: nextId('channel'), enabled: false, activeAt: 0 }
  space.channels.dingtalk = { channelId: nextId('channel'), enabled: true, expired: true, activeAt: 0 }
}

/** The caller's workspace in the current project. Somebody without customers has an empty one and no credits. */
export function workspaceOf(call: Call): Workspace {
  const { user, session, world } = call
  const key = `${user.id}:${session.estateId}`
  if (!workspaces.has(key)) {
    const isInUse = world.customers.seenBy(user.id, session.estateId).length > 0
    const space: Workspace = {
      credits: isInUse ? 3860 : 0,
      conversations: [],
      files: [],
      tasks: [],
      channels: {},
      created: new Map(),
    }
    // The samples are filled in before the workspace is stored: if this throws, no half-filled
    // entry stays behind and the next request starts anew.
    if (isInUse) addSamples(call, space)
    workspaces.set(key, space)
  }
  return workspaces.get(key)!
}

/** For requests that name the project themselves. */
export function projectWorkspace(call: Call): Workspace {
  const { projectId } = call.body ?? call.query
  // The id may arrive as a number in a body or as text in a query; after `String`, both 12 and
  // '12' match the estate '12'.
  if (String(projectId) !== call.session.estateId) refuse('400', '项目不匹配')
  return workspaceOf(call)
}

/**
 * Searches the caller's own workspace only. That matters because sample ids such as `conv_review`
 * are the same in several workspaces.
 */
export const requireConversation = (call: Call, id = call.params.id) =>
  workspaceOf(call).conversations.find(({ conversationId }) => conversationId === id) ??
  refuse('CONVERSATION_NOT_FOUND', '会话不存在或已被删除', { status: 404 })
