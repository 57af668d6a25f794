/*
 * Holds the task list of the current project and the actions on it, as one reactive object.
 * `loadTasks` reads the pages through `fetchAllTasks`, shows the tasks, then fills in their runs
 * with a few parallel workers. Loads may overlap, so each one carries an `isCurrent` check and
 * must consult it after waiting, before it writes to the shared refs. Deleting a task reloads the
 * list; toggling one updates its view in place and reloads only when a running load or a refusal
 * makes the list doubtful.
 */
import { reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { checkAnswer, currentProjectId } from '../../composables/clawRequest'
import { fetchTaskPage, fetchTaskRuns, removeTask, switchTask, type TaskPage } from '../api'
import { toggleErrorText } from '../taskErrors'
import { runViewOf, taskViewOf, type ClawScheduleTask, type ClawTaskView } from './clawSchedule'

const loadFailed = '定时任务列表加载失败'
/** A long list must not take all of the browser's connections. */
const runRequestsAtOnce = 6

/**
 * The NaN defaults fail the integer test, so an answer without a count or page size is rejected
 * rather than taken for an empty list. The answer must also name the page that was asked for.
 */
function readPage(data: TaskPage | null | undefined, page: number) {
  const { TotalCount = NaN, PageNumber, PageSize = NaN } = data?.Pagination ?? {}
  const isSound =
    [TotalCount, PageSize].every(Number.isInteger) && TotalCount >= 0 && PageSize > 0 && PageNumber === page
  if (!isSound || !Array.isArray(data?.Items)) throw new Error('定时任务列表分页信息异常')
  // With 5 tasks and a page size of 2, page 2 covers 4 and is not the last; page 3 covers 6 and
  // is.
  return { items: listOf(data.Items), isLast: page * PageSize >= TotalCount }
}

/**
 * Once `isCurrent` turns false the loop ends and the tasks found so far are returned, so the
 * caller must check again before using them. When pages overlap, a repeated id keeps its first
 * entry and position.
 */
export async function fetchAllTasks(isCurrent = () => true) {
  const found = new Map<string, ClawScheduleTask>()
  for (let page = 1; isCurrent(); page++) {
    const { items, isLast } = readPage(checkAnswer(await fetchTaskPage(page), loadFailed), page)
    const before = found.size
    for (const task of items) {
      const id = firstText(task, 'TaskId')
      if (!id) throw new Error('定时任务缺少 TaskId')
      if (!found.has(id)) found.set(id, task)
    }
    if (isLast) break
    // Tested after `isLast`: a last page of mere repeats is accepted, while an earlier page
    // without a new id fails the load instead of passing off a partial list as whole.
    if (found.size === before) throw new Error('定时任务列表分页未推进')
  }
  return [...found.values()]
}

export function useClawScheduleTasks() {
  const latest = useLatest()
  const loading = ref(false)
  const error = ref('')
  const tasks = ref<ClawTaskView[]>([])
  const statusChangingIds = ref(new Set<string>())
  let lastProjectId = currentProjectId()

  const viewOf = (id: string) => tasks.value.find(task => task.id === id)

  function clear() {
    tasks.value = []
    statusChangingIds.value.clear()
  }

  async function loadRuns(isCurrent: () => boolean) {
    const ids = tasks.value.map(({ id }) => id)
    const failures: unknown[] = []
    // The workers share this one iterator, so an id goes to exactly one of them and a slow request
    // holds up only its own worker.
    const queue = ids.entries()
    async function work() {
      for (const [at, id] of queue) {
        const answer = await fetchTaskRuns(id)
        // The list may have been replaced during the request. `deleteTask` removes a task and
        // starts a new load without waiting in between, so a pass that is still current finds a
        // view for its ids.
        if (!isCurrent()) return
        try {
          const runs = checkAnswer(answer, loadFailed)?.Items
          if (!Array.isArray(runs)) throw new Error('定时任务执行记录响应缺少 Items')
          viewOf(id)!.records = listOf(runs).map(runViewOf)
        } catch (failure) {
          // Stored by list position, so the error thrown at the end is that of the topmost failed
          // task, not of the earliest answer. The holes in the array are why `find(Boolean)` is
          // used. The other tasks still get their runs.
          failures[at] = failure
        }
      }
    }
    await Promise.all(Array.from({ length: runRequestsAtOnce }, work))
    if (failures.length) throw failures.find(Boolean)
  }

  /** A failure is kept in `error`. */
  async function loadTasks() {
    const projectId = currentProjectId()
    const isLatest = latest.begin()
    const isCurrent = () => isLatest() && projectId === currentProjectId()
    // Tasks of another project must not stay on screen during the load; a reload of the same
    // project keeps them.
    if (projectId !== lastProjectId) clear()
    lastProjectId = projectId
    loading.value = true
    error.value = ''
    try {
      const records = await fetchAllTasks(isCurrent)
      if (!isCurrent()) return
      // The runs stay until the new ones arrive.
      tasks.value = records.map(task => taskViewOf(task, viewOf(firstText(task, 'TaskId'))?.records))
      await loadRuns(isCurrent)
    } catch (failure) {
      if (!isCurrent()) return
      reportError('load', failure)
      error.value = failureText(failure, loadFailed)
    } finally {
      // Asks `isLatest`, not `isCurrent`: after a project switch without a new load, this load is
      // still the one that has to end the loading state.
      if (isLatest()) loading.value = false
    }
  }

  function invalidateTasks() {
    latest.invalidate()
    lastProjectId = currentProjectId()
    loading.value = false
    error.value = ''
    clear()
  }

  async function deleteTask(id: string) {
    if (!id) return
    try {
      // Only an explicit false counts as a refusal; an accepted answer without data passes as
      // deleted.
      if (checkAnswer(await removeTask(id), '删除失败，请重试')?.Deleted === false)
        throw new PhoneError('refused', '任务未删除，请刷新后重试')
    } catch (failure) {
      reportError('delete', failure)
      return showToast(failureText(failure, '删除失败，请重试'))
    }
    // The task is gone even if the reload fails.
    tasks.value = tasks.value.filter(task => task.id !== id)
    await loadTasks()
  }

  async function toggleTaskStatus({ id }: ClawTaskView, resume: boolean) {
    if (!id) return
    statusChangingIds.value.add(id)
    try {
      const changed = checkAnswer(await switchTask(id, resume), '')
      // Looked up after the request, because a load may have replaced the views meanwhile. The
      // fields of the answer override the tapped state, which overrides the old raw task; an
      // answer without data adds nothing.
      const view = viewOf(id)
      const tapped = { Status: resume ? 'active' : 'paused', PauseReason: null }
      if (view) Object.assign(view, taskViewOf({ ...view.raw, ...tapped, ...changed }, view.records))
      // A list that was requested before the change may bring the old state back.
      if (loading.value) void loadTasks()
    } catch (failure) {
      reportError('toggle', failure)
      showToast(toggleErrorText(failure, resume))
      // The task may have changed or be gone.
      if (!isUnanswered(failure)) void loadTasks()
    } finally {
      statusChangingIds.value.delete(id)
    }
  }

  useReread(async () => {
    await loadTasks()
    return !error.value
  })

  return reactive({
    loading,
    error,
    tasks,
    statusChangingIds,
    invalidateTasks,
    loadTasks,
    deleteTask,
    toggleTaskStatus,
  })
}
