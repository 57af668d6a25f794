/** The sales module's logins, its choice of tenant, role and project, and the passwords. */
import { authConfig, estateRows, roleConf, rolePlace, roleRows } from '#backend/records/moduleSession'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { setCookie } from '#backend/server/sessions'
import type { Person } from '#backend/world/people'

/** A person has a user id of their own in each tenant. */
const tenantsOf = ({ world }: Call, person: Person) =>
  world.tenants
    .filter(tenant => Object.keys(person.roles).some(id => world.estateOf(id)?.tenantId === tenant.id))
    .map(tenant => ({
      tenantId: tenant.moduleId,
      tenantName: tenant.showName,
      userId: person.moduleUserId + (tenant.id === person.tenantId ? '' : tenant.moduleId),
    }))

/** The tenant that a user id or a role id names, among the caller's own. */
function requireTenant(call: Call, { uid, rid }: { uid?: unknown; rid?: unknown }) {
  // A user id takes precedence over a role id. Role ids begin with the tenant's module id, so a
  // prefix is enough to tell the tenant. The search covers just the tenants in which the caller
  // has a role.
  const own = tenantsOf(call, call.user).find(({ userId, tenantId }) =>
    uid ? userId === String(uid) : String(rid).startsWith(tenantId),
  )
  return call.world.tenantOfModule(own?.tenantId) ?? refuse('403', '暂无该集团权限')
}

/** Returns the tenants and sets the session's cookie. */
function signIn(call: Call, person: Person) {
  // The password, code and third-party logins all end in signIn, so this one check keeps a
  // disabled account out of each.
  if (!person.enable) refuse('403', '账号已停用，请联系管理员')
  // The session starts in the person's home tenant without a project; the role-project request
  // fills that in later.
  const { token } = call.sessions.open({
    kind: 'module',
    userId: person.id,
    tenantId: person.tenantId,
    estateId: '',
  })
  // The cookie needs a response header, so the answer is built by hand, including its envelope of
  // code, data and msg.
  return Response.json(
    { code: '0', data: tenantsOf(call, person), msg: '' },
    { headers: setCookie(call.request, token) },
  )
}

/**
 * Passwords arrive base64-encoded, 'YWJj' for 'abc', and are compared and stored decoded. A
 * missing value decodes to an empty text.
 */
const decode = (base64: unknown) => Buffer.from(String(base64 ?? ''), 'base64').toString()
const requirePerson = ({ world, body }: Call) =>
  world.people.byPhone(body.phone) ?? refuse('400', '账号不存在')

/**
 * The username is the phone number. An unknown number and a wrong password get the same message,
 * so the answer does not tell which of them was wrong.
 */
function requirePassword({ world, body }: Call) {
  const person = world.people.byPhone(body.username)
  return person?.password === decode(body.password) ? person : refuse('400', '账号或密码错误')
}

/** No SMS is sent: every code is this one, for a person who has asked for it. */
const smsCode = '123456'
const awaitingCode = keep('module sms codes', () => new Set<string>())
const sendCode = (call: Call) => void awaitingCode.add(requirePerson(call).id)

/**
 * The account must exist and must have asked for a code before the code is compared. The person's
 * id stays in the set afterwards, so verify-auth-code and a following reset-password can both
 * check the same code.
 */
function requireCode(call: Call) {
  const person = requirePerson(call)
  if (!awaitingCode.has(person.id)) refuse('400', '请先获取验证码')
  return String(call.body.code) === smsCode ? person : refuse('400', '验证码错误')
}

function changePassword({ user, body }: Call) {
  // The old password is checked before the new one is written, so a refused change leaves the
  // account as it was.
  if (decode(body.originPassword) !== user.password) refuse('400', '旧密码不正确')
  user.password = decode(body.newPassword)
}

/** The one enterprise chat user of the sample project, and the account tied to it. */
const chatUser = { qwUserId: 'xunuo', qwName: '许诺', qwAvatar: '/oss/avatar/9001.png' }
/**
 * There is room for one user id, so a further bind replaces the account tied before.
 */
const chatTie = keep('enterprise chat tie', () => ({ userId: '' }))

export default defineService({
  'POST /auth//v6/third-login': call => signIn(call, requirePerson(call)),
  'POST /auth/v6/login': call => signIn(call, requirePassword(call)),
  'POST /auth/v6/code-login': call => signIn(call, requireCode(call)),
  'GET /auth/v6/logout': ({ session, sessions, request }) => {
    // A session of another kind is left running; the answer clears the cookie either way.
    if (session.kind === 'module') sessions.end(session.token)
    return Response.json({ code: '0', data: null, msg: '' }, { headers: setCookie(request) })
  },

  'POST /vazaviv-basic-platform/api/app/login-verify-code': sendCode,
  'POST /vazaviv-basic-platform/api/app/verify-code': sendCode,
  'POST /vazaviv-basic-platform/auth/v1/verify-auth-code': call => void requireCode(call),
  'POST /auth/v6/reset-password': call => void (requireCode(call).password = decode(call.body.password)),
  'POST /auth/v6/modify-password': changePassword,
  'POST /auth/v6/sale-user/modify-password': changePassword,

  'GET /auth/v6/enterprise-chat/user': () => chatUser,
  'POST /auth/v6/enterprise-chat/bind': call => void (chatTie.userId = requirePassword(call).id),
  'POST /auth/v6/enterprise-chat/unbind': ({ user }) => {
    // Just the account that is tied may undo the tie; for others the stored id stays.
    if (chatTie.userId !== user.id) refuse('400', '当前账号未关联企业微信')
    chatTie.userId = ''
  },

  'GET /auth/v6/tenants': call => tenantsOf(call, call.user),
  'POST /auth/v6/change-tenant': call => ({
    roleList: roleRows(call, requireTenant(call, call.body)),
    roleConf,
  }),
  'GET /auth/v6/estates': call => estateRows(call, requireTenant(call, call.query)),
  'POST /auth/v6/role-project': call => {
    const { body, session, sessions, world, user } = call
    const rid = String(body.rid ?? '')
    const tenant = requireTenant(call, { rid })
    // The place is more than a yes or no: a negative value means that the person lacks the role,
    // and any other is passed on to estateRows to choose that role's projects.
    const place = rolePlace(tenant, user, rid)
    if (place < 0) refuse('400', '当前角色不存在')
    const estates = estateRows(call, tenant, place)
    // A requested project must be among those of the role. Without a request the first one is
    // taken, and a role without projects leaves it undefined.
    const estate = body.estateId
      ? (estates.find(one => one.estateId === String(body.estateId)) ?? refuse('403', '暂无该项目权限'))
      : estates[0]
    // The session changes only after all refusals are past, so a rejected choice keeps the
    // previous one. The request names the project by its module id, which is translated here
    // because the session holds the project's own id.
    Object.assign(session, {
      tenantId: tenant.id,
      estateId: world.estateOfModule(estate?.estateId)?.id ?? '',
      rid,
    })
    // Saving and answering come after the change, so that both work with the new tenant, project
    // and role.
    sessions.save(session)
    return authConfig(call)
  },
  'GET /auth/v6/check-role': authConfig,

  'POST /panke/role-switch': () => undefined,
  'GET /panke/abutment-estate': ({ query, world }) => {
    // This request translates a project's own id into module ids, and getPankeConfig below goes
    // the opposite way. An unknown project gives no data here, but hasConfig false and empty ids
    // there.
    const estate = world.estateOf(query.extEstateId)
    return estate && { tenantId: world.tenantOf(estate.tenantId)!.moduleId, estateId: estate.moduleId }
  },
  'GET /panke/getPankeConfig': ({ query, world }) => {
    const estate = world.estateOfModule(query.estateId)
    return { hasConfig: !!estate, extTenantId: estate?.tenantId ?? '', extEstateId: estate?.id ?? '' }
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/open-api/client-btn-permit': () => ({
    globalSearchFlag: true,
    expansionCusEntryFlag: true,
    callCusEntryFlag: true,
    estateClueFlag: true,
    publicCusFlag: true,
    startReceiveFlag: true,
  }),
})
