/*
 * Keeps scheduled tasks and runs those that have come due. No timer is involved: listing the tasks
 * first looks back from now to each active task's last check and runs it once if a due time lies
 * between. Every path that creates, edits or resumes a task sets checkedAt to the present, so
 * times before that moment don't count for repeating schedules.
 */
import { isoTime, nextId, type Task } from '#backend/records/workspace/store'
import { runTask, workspaceOf } from '#backend/records/workspace/workspace'
import { applyEdit, defineService, paged, refuse, type Call } from '#backend/server/service'
import { day, hour, minute, msOf } from '#backend/world/time'

const unitLengths: Record<string, number> = { m: minute, h: hour, d: day }

/**
 * Tests one field of a schedule expression: a wildcard, a list, a range or a plain number. "1-5"
 * accepts 3, and "9,18" accepts 18 through its second piece.
 */
const fits = (field: string, value: number) =>
  /^[*?]$/.test(field) ||
  field.split(',').some(piece => {
    // A plain number has no second part, so it becomes a range from itself to itself.
    const [from, to = from] = piece.split('-').map(Number)
    return value >= from && value <= to
  })

/** The latest time at which the task was due since it was last checked. */
function lastDue({ Schedule, checkedAt }: Task, now: number) {
  const expression = Schedule?.Expr ?? ''
  // Doesn't look at checkedAt: a one-time task is marked finished after its run, which keeps it
  // from coming due again.
  if (Schedule?.Type === 'once') return msOf(expression) <= now ? msOf(expression) : undefined
  // "30m" gives 30 minutes. Expressions with fields are tried minute by minute.
  const step = Schedule?.Type === 'interval' ? parseInt(expression) * unitLengths[expression.at(-1)!] : minute
  // Starts at the last whole step, counted from the epoch, and goes back until the last check. For
  // "2h" at 10:30 UTC with a check at 7:15 the answer is 10:00; the missed 8:00 gets no run of its
  // own.
  for (let time = now - (now % step); time > checkedAt; time -= step) {
    const date = new Date(time)
    // In the order of the expression's fields, in the server's local time. Months are counted from
    // 0 in JavaScript, hence the 1; Sunday is 0.
    const values = [date.getMinutes(), date.getHours(), date.getDate(), date.getMonth() + 1, date.getDay()]
    // Every field has to fit, so day of month and weekday must both hold. "0 9 * * 1-5" is due at
    // 9:00 from Monday to Friday.
    if (Schedule?.Type === 'interval' || expression.split(' ').every((field, at) => fits(field, values[at])))
      return time
  }
}

/** Tasks run when somebody looks at them, which spares the local back end a scheduler. */
function runDueTasks(call: Call) {
  const space = workspaceOf(call)
  const now = Date.now()
  for (const task of space.tasks.filter(({ Status }) => Status === 'active')) {
    const due = lastDue(task, now)
    // Moved forward even when nothing is due, so the next look searches only the time since this
    // one.
    task.checkedAt = now
    if (!due) continue
    runTask(call, space, task, due)
    if (task.Schedule?.Type === 'once') task.Status = 'finished'
  }
}

const recordOf = ({ runs: _runs, checkedAt: _checkedAt, ...task }: Task) => task

const requireTask = (call: Call) =>
  workspaceOf(call).tasks.find(({ TaskId }) => TaskId === call.params.id) ?? refuse('404', '任务不存在')

/**
 * Checks shared by creating and editing. It refuses before anything is stored, so a failed edit
 * leaves the task as it was.
 */
function checkedFields(call: Call) {
  const { Name, Instruction, ParentProject, PushChannels, Schedule, TemplateId } = call.body
  const { credits, channels } = workspaceOf(call)
  // The project may come as a number, but the session holds its id as a string.
  if (String(ParentProject) !== call.session.estateId) refuse('400', '任务缺少项目归属')
  if (!Name || !Instruction || !Schedule?.Expr) refuse('400', '任务信息不完整')
  if (credits <= 0) refuse('400', '项目积分不足')
  for (const type of PushChannels ?? [])
    if (!channels[type]?.enabled)
      refuse('400', type === 'wechat' ? '微信渠道未绑定' : '推送渠道未绑定，请先绑定后再开启推送')
  // Setting checkedAt makes a new or changed schedule count from now, so it can't come due for
  // earlier times.
  return { Name, Instruction, ParentProject, PushChannels, Schedule, TemplateId, checkedAt: Date.now() }
}

export default defineService({
  'GET /vorclaw/app/v2/schedule-tasks': call => {
    // Runs before the page is cut, so the answer already shows tasks that have just finished.
    runDueTasks(call)
    const { content, total, page, size } = paged(workspaceOf(call).tasks, call.query)
    return {
      Items: content.map(recordOf),
      Pagination: { TotalCount: total, PageNumber: page, PageSize: size },
    }
  },
  'POST /vorclaw/app/v2/schedule-tasks': call => {
    const TaskId = nextId('task')
    workspaceOf(call).tasks.push({ TaskId, Status: 'active', runs: [], ...checkedFields(call) })
    return { TaskId }
  },
  'GET /vorclaw/app/v2/schedule-tasks/:id': call => recordOf(requireTask(call)),
  'PATCH /vorclaw/app/v2/schedule-tasks/:id': call => void applyEdit(requireTask(call), checkedFields(call)),
  'DELETE /vorclaw/app/v2/schedule-tasks/:id': call => {
    const { tasks } = workspaceOf(call)
    tasks.splice(tasks.indexOf(requireTask(call)), 1)
    return { Deleted: true }
  },
  'GET /vorclaw/app/v2/schedule-tasks/:id/runs': call => ({
    Items: requireTask(call).runs.slice(0, Number(call.query.size) || 50),
  }),
  'POST /vorclaw/app/v2/schedule-tasks/:id/pause': call => {
    const task = requireTask(call)
    if (task.Status !== 'active') refuse('400', '任务未在运行')
    return recordOf(Object.assign(task, { Status: 'paused', PauseReason: 'manual', PausedAt: isoTime() }))
  },
  'POST /vorclaw/app/v2/schedule-tasks/:id/resume': call => {
    const task = requireTask(call)
    const { credits, channels } = workspaceOf(call)
    if (task.Status === 'finished') refuse('400', '任务已结束')
    if (task.Status === 'active') refuse('400', '任务正在运行')
    if (credits <= 0) refuse('400', '项目积分不足')
    if (task.PushChannels?.some(type => !channels[type]?.enabled))
      refuse('SCHEDULE_DELIVERY_CHANNEL_INVALID', '')
    // The check time is reset along with the status; otherwise a due time that passed during the
    // pause would run at the next listing.
    return recordOf(
      Object.assign(task, { Status: 'active', PauseReason: '', PausedAt: '', checkedAt: Date.now() }),
    )
  },
})
