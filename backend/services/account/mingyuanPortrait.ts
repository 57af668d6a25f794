/*
 * Manages a user's authorizations for writing visits back into a CRM, and makes up the runs that
 * such an authorization would show. Reads and changes go through ownOf, so users reach only their
 * own records. Changes also pass `current`, which compares the revision, and then checkInput,
 * which checks the project through `eligible`. The runs are not stored but derived from the
 * world's visits on each request.
 */
import type {
  AuthorizationInput,
  BackfillRun,
  MingyuanAuthorization,
} from '../../../src/qv-base/pages/mingyuanPortrait/portrait'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'

/** The first project writes its visits back into an outside CRM. */
const linkedProject = '1101'

/**
 * `userId` marks the owner and is removed from answers. `version` is sent along, because the
 * client must return it with a change.
 */
interface Kept extends MingyuanAuthorization {
  userId: string
  version: number
}
/**
 * `rest` is spread last and so replaces the defaults. estateName stays empty here; `record` fills
 * it in for each answer.
 */
const account = (id: string, userId: string, estateId: string, rest: Partial<Kept>): Kept => ({
  id,
  userId,
  estateId,
  estateName: '',
  account: 'xunuo@yunqi',
  externalProjectName: '云栖雅苑一期',
  version: 1,
  status: 'ACTIVE',
  ...rest,
})
const accounts = keep(
  'accounts of the CRM',
  () =>
    new Map<string, Kept>(
      [
        account('9501', '9001', '1101', {}),
        account('9502', '9001', '1102', {
          account: 'xunuo.old',
          externalProjectName: '江湾壹号',
          status: 'REVOKED',
        }),
      ].map(kept => [kept.id, kept]),
    ),
)

/**
 * Looks the project's name up when answering, so the stored record never holds an outdated one.
 */
const record = ({ world }: Call, { userId: _, ...kept }: Kept): MingyuanAuthorization => ({
  ...kept,
  estateName: world.estateOf(kept.estateId)?.name ?? '',
})
/**
 * Returns the stored objects, not copies, which is why an Object.assign on a found record is
 * enough to save it.
 */
const ownOf = ({ user }: Call) => [...accounts.values()].filter(({ userId }) => userId === user.id)
/**
 * Another user's id gets the same 404 as one that doesn't exist.
 */
const find = (call: Call) =>
  ownOf(call).find(({ id }) => id === call.params.id) ?? refuse('404', '授权不存在或已删除')

/** Each project is served by one account. */
function eligible(call: Call, except = '') {
  // `except` is the authorization being edited, whose own project must remain a choice. With the
  // samples, 1101 is taken by 9501 and offered only when 9501 is the exception; 1102 stays free
  // because 9502 is revoked.
  const taken = new Set(
    ownOf(call)
      .filter(({ id, status }) => id !== except && status === 'ACTIVE')
      .map(({ estateId }) => estateId),
  )
  return call.world
    .estatesOf(call.session.tenantId)
    .filter(({ id, enable }) => enable && id in call.user.roles && !taken.has(id))
    .map(({ id, name }) => ({ estateId: id, estateName: name }))
}

/**
 * The passwords are compared but not stored, and an edit that sends neither passes as two empty
 * strings. Only three fields are returned, so a request can't overwrite the id, owner, status or
 * version.
 */
function checkInput(call: Call, input: AuthorizationInput, except = '') {
  if (!input.account || !input.externalProjectName) refuse('400', '请填写完整')
  if ((input.password ?? '') !== (input.confirmPassword ?? '')) refuse('400', '两次输入的密码不一致')
  if (!eligible(call, except).some(({ estateId }) => estateId === input.estateId))
    refuse('400', '该项目不可授权')
  const { account, estateId, externalProjectName } = input
  return { account, estateId, externalProjectName }
}

/** A change of an older revision is refused. */
function current(call: Call, version: unknown) {
  // The versions are compared as text, because a change sends its version in the body and a delete
  // in the query, where it is a string. A revoked record is refused before its version is looked
  // at.
  const kept = find(call)
  if (kept.status !== 'ACTIVE') refuse('409', '该授权已撤销')
  if (String(version) !== String(kept.version)) refuse('409', '授权信息已更新，请重新加载')
  return kept
}

/**
 * runsOf goes through these seven in turn, so their order decides which run shows which result.
 */
const outcomes: Pick<BackfillRun, 'status' | 'receptionAction' | 'portraitAction' | 'reasonCode'>[] = [
  { status: 'SUCCEEDED', receptionAction: 'SUCCEEDED', portraitAction: 'SUCCEEDED' },
  { status: 'SUCCEEDED', receptionAction: 'SUCCEEDED', portraitAction: 'SUCCEEDED' },
  {
    status: 'SUCCEEDED',
    receptionAction: 'SUCCEEDED',
    portraitAction: 'FAILED',
    reasonCode: 'REQUIRED_FIELD_MISSING',
  },
  {
    status: 'FAILED',
    receptionAction: 'FAILED',
    portraitAction: 'NOT_STARTED',
    reasonCode: 'TODO_NOT_FOUND',
  },
  { status: 'SUCCEEDED', receptionAction: 'SUCCEEDED', portraitAction: 'SUCCEEDED' },
  { status: 'UNKNOWN', receptionAction: 'UNKNOWN', reasonCode: 'DOWNSTREAM_UNAVAILABLE' },
  {
    status: 'SKIPPED',
    receptionAction: 'SKIPPED',
    portraitAction: 'SKIPPED',
    reasonCode: 'NO_BACKFILL_FIELD',
  },
]

/** The robot follows the visits: one run each, some time after the visit. */
function runsOf({ world }: Call, { estateId }: Kept): BackfillRun[] {
  // Takes the ended visits of the first 80 customers, latest first, and keeps at most 47. With the
  // default page size of 20, a full list fills pages of 20, 20 and 7.
  const visits = world.customers
    .ofEstate(estateId)
    .slice(0, 80)
    .flatMap(customer => world.visits.ofCustomer(customer.vorId).map(visit => ({ visit, customer })))
    .filter(({ visit }) => visit.endTime)
    .sort((a, b) => b.visit.endTime.localeCompare(a.visit.endTime))
    .slice(0, 47)
  return visits.map(({ visit, customer }, index) => ({
    taskId: `96${visit.id}`,
    customerName: customer.name,
    customerPhone: customer.phone,
    occurredAt: visit.endTime,
    ...(index ? { ...outcomes[index % outcomes.length], finishedAt: visit.endTime } : { status: 'RUNNING' }),
  }))
}

export default defineService({
  'GET /ai-voice/app/mingyuan-portrait/authorization-summary': call => ({
    entryVisible: call.session.estateId === linkedProject,
    authorizedCount: ownOf(call).filter(({ status }) => status === 'ACTIVE').length,
  }),
  'GET /ai-voice/app/mingyuan-portrait/authorizations': call => ownOf(call).map(kept => record(call, kept)),
  'GET /ai-voice/app/mingyuan-portrait/authorizations/:id': call => record(call, find(call)),
  'GET /ai-voice/app/mingyuan-portrait/eligible-projects': call => {
    // Without an authorizationId the default '' applies, which excepts no record.
    const items = eligible(call, call.query.authorizationId)
    return { items, emptyReason: items.length ? '' : 'NO_ELIGIBLE_PROJECT' }
  },
  'GET /ai-voice/app/mingyuan-portrait/authorizations/:id/runs': call => {
    const runs = runsOf(call, find(call))
    const page = Number(call.query.page) || 1
    const size = Number(call.query.pageSize) || 20
    return { items: runs.slice((page - 1) * size, page * size), total: runs.length }
  },
  'POST /ai-voice/app/mingyuan-portrait/authorizations': call => {
    // Asked for here and not in checkInput, since an edit may leave the password out.
    if (!call.body.password) refuse('400', '请输入明源密码')
    const id = `95${Date.now()}`
    // The empty project id is replaced by the one from checkInput. If that refuses, nothing has
    // been stored yet.
    accounts.set(id, account(id, call.user.id, '', checkInput(call, call.body)))
  },
  'PUT /ai-voice/app/mingyuan-portrait/authorizations/:id': call => {
    const kept = current(call, call.body.version)
    // checkInput runs before the assignment, so refused input leaves the record as it was. The
    // version goes up by one: after a save based on version 1, a second save that still sends 1
    // gets a 409.
    Object.assign(kept, checkInput(call, call.body, kept.id), { version: kept.version + 1 })
  },
  'DELETE /ai-voice/app/mingyuan-portrait/authorizations/:id': call =>
    void accounts.delete(current(call, call.query.version).id),
})
