/*
 * Cleans the filters of the project task list and joins them with the selected tab into the query
 * to request, where a tab with a status of its own narrows the status filter.
 */
import type { ProjectTaskFilters } from '@/api/follow-task-api'
import { listOf } from '@/qv-base/http/dataOf'
import { taskStatusTable } from './taskRecords'

/**
 * The order must stay, because an entry's position is the status code that projectQueryOf sends.
 */
export const projectStatuses = taskStatusTable.slice(0, 3)

export const tidyFilters = (given?: Partial<ProjectTaskFilters> | null): ProjectTaskFilters => ({
  ...given,
  taskName: String(given?.taskName ?? ''),
  creatorName: String(given?.creatorName ?? ''),
  taskTypes: listOf(given?.taskTypes),
  statuses: listOf(given?.statuses),
})

export const hasFilter = ({ taskName, creatorName, taskTypes, statuses }: ProjectTaskFilters) =>
  Boolean(taskName.trim() || creatorName.trim() || taskTypes.length || statuses.length)

/** Undefined when the filter excludes the tab's status, so that there is nothing to request. */
export function projectQueryOf(tab: string, filters: ProjectTaskFilters): ProjectTaskFilters | undefined {
  // -1 stands for a tab without a status of its own, which passes the chosen statuses on
  // unchanged.
  const code = projectStatuses.findIndex(entry => entry.status === tab)
  if (code >= 0 && filters.statuses.length && !filters.statuses.includes(code)) return
  return {
    taskName: filters.taskName.trim(),
    taskTypes: filters.taskTypes,
    statuses: code < 0 ? filters.statuses : [code],
    creatorName: filters.creatorName.trim(),
  }
}
