/** The outside CRM's accounts that a robot may use to write visits and customer profiles back. */
import { portraitPath } from '@/services/portraitEntry'
import { pageUrl } from '@/platform/pages'
import { formatDate } from '@/utils/date'
import { DELETE, GET, POST, PUT, type HttpRequestOptions } from '../../http/http'

export {
  getAuthorizationSummary,
  portraitSessionKey,
  type AuthorizationSummary,
} from '@/services/portraitEntry'

declare module '@/platform/events' {
  interface Events {
    portraitAuthorizationsChanged: undefined
  }
}

export interface MingyuanAuthorization {
  id: string
  account: string
  estateId: string
  estateName: string
  externalProjectName: string
  /** The server's revision: a change of an older one is refused. */
  version: number | string
  status: 'ACTIVE' | 'REVOKED' | (string & {})
}

export interface EligibleProjects {
  items: { estateId: string; estateName: string }[]
  emptyReason?: string
}

type Outcome = 'SUCCEEDED' | 'FAILED' | 'UNKNOWN' | 'SKIPPED' | 'NOT_STARTED'

/** What the robot did for one customer's visit. */
export interface BackfillRun {
  taskId: string
  customerName?: string
  customerPhone?: string
  status: 'PENDING' | 'RUNNING' | 'SUCCEEDED' | 'FAILED' | 'SKIPPED' | 'UNKNOWN' | (string & {})
  receptionAction?: Outcome
  portraitAction?: Outcome
  reasonCode?: string
  finishedAt?: string
  occurredAt?: string
}

export interface AuthorizationInput {
  account: string
  estateId: string
  externalProjectName: string
  /** Both empty: the password stays as it is. */
  password: string
  confirmPassword: string
}

const one = (id: string) => `${portraitPath}/authorizations/${encodeURIComponent(id)}`

export const listAuthorizations = ({ silent = false } = {}) =>
  GET<MingyuanAuthorization[]>({
    url: `${portraitPath}/authorizations`,
    isShowToast: silent ? 'none' : 'error',
  })
export const getAuthorization = (id: string, { silent = false } = {}) =>
  GET<MingyuanAuthorization>({ url: one(id), isShowToast: silent ? 'none' : 'error' })
export const getEligibleProjects = (authorizationId = '') =>
  GET<EligibleProjects>({ url: `${portraitPath}/eligible-projects`, params: { authorizationId } })
export const listAuthorizationRuns = (
  id: string,
  params: { page: number; pageSize: number },
  options: HttpRequestOptions = {},
) => GET<{ items: BackfillRun[]; total: number }>({ url: `${one(id)}/runs`, params, ...options })

export const createAuthorization = (params: AuthorizationInput) =>
  POST({ url: `${portraitPath}/authorizations`, params })
export const updateAuthorization = (
  id: string,
  params: AuthorizationInput & Pick<MingyuanAuthorization, 'version'>,
) => PUT({ url: one(id), params, isFormatParams: true })
export const deleteAuthorization = (id: string, version?: MingyuanAuthorization['version']) =>
  DELETE({ url: pageUrl(one(id), { version }) })

export const authorizationStatusLabels: Record<string, string> = { ACTIVE: '已授权', REVOKED: '已撤销' }

export const runStatusLabels: Record<string, string> = {
  PENDING: '待执行',
  RUNNING: '执行中',
  SUCCEEDED: '完成',
  FAILED: '失败',
  SKIPPED: '已跳过',
  UNKNOWN: '结果未知',
}

const reasons: Record<string, readonly string[]> = {
  登录失败: ['LOGIN_FAILED'],
  未查询到对应项目: ['PROJECT_MATCH_FAILED'],
  未查询到对应客户: ['TODO_NOT_FOUND'],
  画像回填错误: [
    'FORM_READ_FAILED',
    'FORM_STRUCTURE_UNEXPECTED',
    'FIELD_AMBIGUOUS',
    'REQUIRED_FIELD_MISSING',
    'NO_BACKFILL_FIELD',
    'PORTRAIT_SAVE_FAILED',
    'PORTRAIT_SAVE_UNKNOWN',
  ],
  网络异常: ['DOWNSTREAM_UNAVAILABLE', 'NETWORK_FALLBACK_BUDGET_INSUFFICIENT'],
  代理池错误: ['PROXY_STICKY_EXPIRED', 'PROXY_UNAVAILABLE', 'PROXY_AUTH_FAILED'],
  ip被限制: ['IP_RESTRICTED'],
}
export const runReasonLabels: Record<string, string> = Object.fromEntries(
  Object.entries(reasons).flatMap(([label, codes]) => codes.map(code => [code, label])),
)

/** A code without a label shows itself. */
export const labelOf = (labels: Record<string, string>, code?: string) =>
  code ? (Object.hasOwn(labels, code) ? labels[code] : code) : '未知'

const isUnknown = ({ status, portraitAction, receptionAction }: BackfillRun) =>
  [status, portraitAction, receptionAction].includes('UNKNOWN')
const isPartial = ({ status, portraitAction, receptionAction }: BackfillRun) =>
  !['PENDING', 'RUNNING'].includes(status) &&
  receptionAction === 'SUCCEEDED' &&
  ['FAILED', 'UNKNOWN', 'SKIPPED', 'NOT_STARTED'].includes(String(portraitAction))

export function runDisplay(run: BackfillRun) {
  const unknown = isUnknown(run)
  const { status, reasonCode } = run
  const reason =
    reasonCode && (Object.hasOwn(runReasonLabels, reasonCode) ? runReasonLabels[reasonCode] : '其他')
  return {
    statusText: isPartial(run) ? '部分成功' : unknown ? '结果未知' : labelOf(runStatusLabels, status),
    reasonText: reason ? `原因：${reason}` : '',
    unknown,
  }
}

export type RunTone = 'unknown' | 'partial' | 'success' | 'failed' | 'running' | 'neutral'
const tones: Record<string, RunTone> = { SUCCEEDED: 'success', FAILED: 'failed', RUNNING: 'running' }

/** An unknown outcome keeps its colour, also where a part of the run went well. */
export const runTone = (run: BackfillRun): RunTone =>
  isUnknown(run) ? 'unknown' : isPartial(run) ? 'partial' : (tones[run.status] ?? 'neutral')

export function runTime({ finishedAt, occurredAt }: BackfillRun, now = Date.now()): string {
  const text = formatDate(finishedAt || occurredAt, 'YYYY/MM/DD HH:mm')
  if (!text) return ''
  const [date, clock] = text.split(' ')
  return `${date === formatDate(now, 'YYYY/MM/DD') ? '今天' : date} ${clock}`
}

export const runTitle = (run: BackfillRun) =>
  `客户${run.customerName || run.customerPhone || '客户'}来访处理${runDisplay(run).statusText}`
