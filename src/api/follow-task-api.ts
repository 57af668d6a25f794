/** Follow-up tasks: the items that consultants work off, and the tasks that managers create. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * Common root of the routes below. Some continue with /app, some with /batch or the task id
 * itself, so a changed root moves them together.
 */
const prefix = `${servicePrefixes.FOLLOW}/follow-task`
/**
 * Encodes an id before it becomes part of a path; a "/" or "?" inside it would otherwise change
 * the route. Ids sent in `params` don't go through it.
 */
const segment = encodeURIComponent

/**
 * Both fields may be absent, so a reader needs a fallback for the list as well as for the count.
 */
export interface TaskPage<T> {
  content?: T[]
  total?: number
}
/**
 * Joined flat with the filters of a list: page and size travel beside the keyword or the task
 * name, not in an object of their own.
 */
interface PageQuery {
  page: number
  size: number
}
/**
 * Each part may be null as well as absent, since a schedule needs only the part that fits its
 * `scheduleType`.
 */
export interface ScheduleConfig {
  /** Monday is 1, Sunday 7. */
  weekdays?: number[] | null
  monthDays?: number[] | null
  time?: string | null
}
export interface TaskSchedule {
  /** 1 single, 2 automatic. */
  taskType?: number
  /** 1 daily, 2 weekly, 3 monthly. */
  scheduleType?: number | null
  scheduleConfig?: ScheduleConfig | null
}
/**
 * What a row of the task list and the detail of a task have in common. Even `id` is optional here,
 * so both readers have to allow for its absence.
 */
interface TaskBase extends TaskSchedule {
  id?: string
  taskName?: string
  /** 0 not started, 1 in progress, 2 ended, 3 stopped. */
  status?: number
  startTime?: string
  endTime?: string
  totalCount?: number | null
  completedCount?: number | null
}
/**
 * `batchReady` may come as a boolean or as a number: test whether it is truthy, because a
 * comparison with true would miss a 1.
 */
export interface FollowTask extends TaskBase {
  taskId?: string
  batchId?: string | null
  rowId?: string
  objectType?: number
  batchStatus?: number | null
  periodNo?: number | null
  progressRate?: number | null
  batchReady?: boolean | number
}
/** How an item was followed up. */
export interface FollowResult {
  followMethod?: string | null
  followType?: number | null
  followCount?: number | null
  followSummary?: string | null
  completedTime?: string | null
}
/**
 * Here `id` is required, unlike in the tasks, so an item can be told from others by it.
 */
interface ItemBase extends FollowResult {
  id: string
  customerName?: string | null
  customerPhone?: string | null
  /** 0 open, 1 done, 2 overdue, 3 stopped. */
  status?: number
}
export interface FollowTaskItem extends ItemBase {
  taskId?: string
  batchId?: string
  objectType?: number
  objectId?: string
  vorId?: string | null
  clueId?: string | null
  wechatId?: string | null
  taskName?: string
  deadlineTime?: string
  requiredFollowMethods?: string[] | null
}
export interface FollowTaskBatchItem extends ItemBase {
  avatar?: { url?: string } | null
  gender?: number
  assigneeName?: string
}
/**
 * The same shape travels both ways: a detail brings its rules back in `filterRules`, and an
 * estimate or a creation sends them as `conditions`.
 */
export interface FilterRule {
  fieldKey: string
  operator: string
  values?: unknown[] | null
  fieldName?: string
  valueNames?: string[] | null
}
export interface FollowTaskDetail extends TaskBase {
  currentBatchId?: string | null
  currentBatchNo?: number | null
  currentBatchStartTime?: string | null
  currentBatchEndTime?: string | null
  currentBatchGeneratedTime?: string | null
  nextExecuteTime?: string | null
  stopTime?: string | null
  filterRules?: FilterRule[] | null
  assignMode?: number
  followMethods?: string[] | null
  uncompletedCount?: number
  completionRate?: number
}
export interface FollowTaskBatch {
  id: string
  batchNo?: number
  batchStartTime?: string
  batchEndTime?: string
  status?: number
  completedCount?: number
  uncompletedCount?: number
  completionRate?: number
}
export interface AssigneeRow {
  name?: string
  rate?: number
  completedCount?: number
  totalCount?: number
}
/**
 * No filter may be left out: a caller without a restriction still has to pass a text or a list,
 * even if it is empty.
 */
export interface ProjectTaskFilters {
  taskName: string
  taskTypes: number[]
  statuses: number[]
  creatorName: string
}
export interface MineQuery extends PageQuery {
  keyword: string
  status?: number
  taskId?: string
  batchId?: string
}

export const getMyTaskItems = (params: MineQuery) =>
  POST<TaskPage<FollowTaskItem>>({ url: `${prefix}/app/mine-page`, params })
export const getProjectTasks = (params: PageQuery & ProjectTaskFilters) =>
  POST<TaskPage<FollowTask>>({ url: `${prefix}/app/project-page`, params })
/**
 * The task is named in the path, the batch in the parameters. Without `batchId` the parameter is
 * undefined, and the request names no batch.
 */
export const getTaskDetail = (taskId: string, batchId?: string) =>
  GET<FollowTaskDetail>({ url: `${prefix}/app/task/${segment(taskId)}`, params: { batchId } })
/**
 * The batch stands in the path alone; the body holds nothing but the page.
 */
export const getBatchItems = (batchId: string, params: PageQuery) =>
  POST<TaskPage<FollowTaskBatchItem>>({ url: `${prefix}/batch/${segment(batchId)}/items`, params })
export const getTaskBatches = (taskId: string, params: PageQuery) =>
  POST<TaskPage<FollowTaskBatch>>({ url: `${prefix}/${segment(taskId)}/batches/page`, params })
export const getAssigneeStatistics = (batchId: string) =>
  GET<AssigneeRow[]>({ url: `${prefix}/batch/${segment(batchId)}/assignee-statistics` })

/**
 * An option may carry its key as `value` or `id` and its text as `name` or `label`, so readers
 * must check both. `children` nests the same shape to whatever depth the tree has.
 */
export interface FieldOption {
  value?: any
  id?: any
  name?: string
  label?: string
  children?: FieldOption[]
}
export interface FieldMetadata {
  fieldKey: string
  fieldName?: string
  /** 1 one option, 2 several, 3 text, 4 and 7 numbers, 5 date, 8 and 9 option trees. */
  fieldFormat?: number
  options?: FieldOption[] | null
  inputType?: string
  type?: string
  /**
   * May be a text: convert it before comparing, since "10" sorts before "9" as text.
   */
  max?: number | string
}
export interface AssignConfig {
  participatingUserIds: string[]
  unownedAssignUserIds: string[]
  departedAssignUserIds: string[]
}
/**
 * Creation extends this body, so the same selection and assignment can be estimated first and then
 * sent unchanged.
 */
export interface EstimateBody {
  objectType: number
  filterConfig: { conditions: FilterRule[] }
  assignMode: number
  assignConfig: AssignConfig
}
/**
 * `Required` takes away only the question marks. `scheduleType` and `scheduleConfig` must be
 * present but may still be null, while `taskType` must be a number.
 */
export interface CreateTaskBody extends EstimateBody, Required<TaskSchedule> {
  clientToken: string
  taskName: string
  startTime: string
  endTime: string
  followMethods: string[]
}
/**
 * Null or absent means that no figure came, which is not the same as a count of 0.
 */
export interface EstimateAnswer {
  totalCount?: number | null
  unassignedCount?: number | null
  departedCount?: number | null
  executableCount?: number | null
  distributionPreview?: { userName?: string; count?: number }[] | null
}
export interface AssignableUserRow {
  userId: string
  userName: string
  teamName?: string | null
  avatarFileId?: { url?: string } | null
}

// The creation page words its own failures.
const silent = { isShowToast: 'none' } as const
export const getFilterMetadata = (objectType: number) =>
  POST<{ fields?: FieldMetadata[] }>({ url: `${prefix}/filter-metadata`, params: { objectType }, ...silent })
export const getAssignableUsers = () =>
  GET<AssignableUserRow[]>({ url: `${prefix}/assignable-users`, ...silent })
export const estimateTask = (params: EstimateBody) =>
  POST<EstimateAnswer>({ url: `${prefix}/v2/estimate`, params, ...silent })
/**
 * `isFormatParams` is off as in `saveMemo`, where empty fields have to be sent too; the estimate
 * leaves it at its default.
 */
export const createTask = (params: CreateTaskBody) =>
  POST({ url: `${prefix}/v2/create`, params, isFormatParams: false, ...silent })
