import { DELETE, GET, PATCH, POST } from '@/qv-base/http/http'
import { clawJsonHeaders, clawServiceBase, quietly } from '../composables/clawRequest'
import type { ClawScheduleTask, ClawTaskRun } from './composables/clawSchedule'

const base = `${clawServiceBase}/app/v2/schedule-tasks`
// The editor takes the id from its route, so it must not be able to change the path.
const taskUrl = (id: string, tail = '') => `${base}/${encodeURIComponent(id)}${tail}`

export interface TaskPage {
  Items?: ClawScheduleTask[]
  Pagination?: { TotalCount: number; PageNumber: number; PageSize: number }
}
export const fetchTaskPage = (page: number) =>
  GET<TaskPage>({ ...quietly, url: base, params: { page, size: 20 } })

export const fetchTask = (id: string) => GET<ClawScheduleTask | null>({ ...quietly, url: taskUrl(id) })

/** Of a task's runs only the newest are loaded. */
export const mostRuns = 50
export const fetchTaskRuns = (id: string) =>
  GET<{ Items?: ClawTaskRun[] }>({ ...quietly, url: taskUrl(id, '/runs'), params: { size: mostRuns } })

export const removeTask = (id: string) => DELETE<{ Deleted?: boolean }>({ ...quietly, url: taskUrl(id) })

export const switchTask = (id: string, resume: boolean) =>
  POST<Partial<ClawScheduleTask>>({ ...quietly, url: taskUrl(id, resume ? '/resume' : '/pause') })

/** Without an id it creates the task. */
export const saveTask = (id: string, params: Omit<ClawScheduleTask, 'TaskId'>) =>
  (id ? PATCH : POST)<{ TaskId?: string | number }>({
    ...quietly,
    url: id ? taskUrl(id) : base,
    header: clawJsonHeaders,
    params,
  })

export const fetchDefaultTemplate = () =>
  GET<{ templateId?: string } | null>({
    ...quietly,
    url: `${clawServiceBase}/app/v2/my-skills/default-template`,
  })
