/*
 * Answers the routes for signing in and out, changing password or phone, deregistering, the user's
 * profile, and the choice of tenant and project. Steps that need an SMS code take at least two
 * calls: sendCode files the phone and its purpose under a random token, and checkCode holds a
 * later request against that entry. signIn opens a session, whose tenant and project the two
 * switch routes change and then save. Pending codes, closed accounts and recent projects are
 * collections held through `keep`.
 */
import { randomBytes } from 'node:crypto'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { roleNames, type Person } from '#backend/world/people'
import { stamp } from '#backend/world/time'

/** Codes are not sent anywhere: every SMS says this one. */
export const smsCode = '123456'
/**
 * Maps a token to the phone without spaces and to the purpose the code was asked for.
 */
const asked = keep('sms codes', () => new Map<string, { phone: string; use: string }>())

/**
 * Spaces go first, so "138 0000 0002" is filed as "13800000002"; what remains must be 1 and ten
 * more digits. Later comparisons strip spaces from their input too, since the filed phone has
 * none.
 */
function sendCode(phone: unknown, use: string) {
  const tidy = String(phone ?? '').replace(/\s/g, '')
  if (!/^1\d{10}$/.test(tidy)) refuse('400', '手机号格式错误')
  const token = randomBytes(12).toString('hex')
  asked.set(token, { phone: tidy, use })
  return { token }
}

/**
 * The purpose must match, so a token asked for at login can't reset a password. An unknown token
 * gives an undefined `use`, which fails the same test. The entry stays in the map, because
 * changing a phone uses one token over several steps.
 */
function checkCode({ token, code }: { token?: string; code?: string }, use: string) {
  const request = asked.get(token ?? '')
  if (request?.use !== use) refuse('400', '验证码已过期，请重新获取')
  if (String(code) !== smsCode) refuse('400', '验证码错误')
  return request.phone
}

/**
 * Deregistering only adds the person's id here and leaves their record in the world, so a sign-in
 * has to look in both places. accountOf gives a closed account the same answer as an unknown
 * phone.
 */
const closed = keep('closed accounts', () => new Set<string>())
function accountOf({ world }: Call, phone: unknown) {
  const person = world.people.byPhone(phone as string)
  return person && !closed.has(person.id) ? person : refuse('400', '账号不存在')
}

/**
 * Travels in `msg` of a successful sign-in, so an answer with code '0' can still have a message.
 */
const mustChange = (person: Person) => (person.forceChangePwd ? 'hlv_force_password_change' : '')

function signIn({ sessions, world }: Call, person: Person) {
  // Takes the first enabled project in which the person has a role, or '' if there is none. Ids
  // like '1101' are integer keys, which Object.keys lists in ascending order, whatever order the
  // roles were written in.
  const estateId = Object.keys(person.roles).find(id => world.estateOf(id)?.enable) ?? ''
  const { token } = sessions.open({ kind: 'app', userId: person.id, tenantId: person.tenantId, estateId })
  return Response.json({ code: '0', data: token, msg: mustChange(person) })
}

const role = (roleCode: Person['tenantRole']) =>
  roleCode ? { roleCode, roleName: roleNames[roleCode], isOperator: 0 } : undefined

const userRecord = (person: Person) => ({
  id: person.id,
  name: person.name,
  userName: person.name,
  nickName: person.name,
  phone: person.phone,
  avatar: person.avatar,
  workYears: person.workYears || '',
  enable: person.enable,
  forceChangePwd: person.forceChangePwd,
  notice: person.notice,
  serverTime: stamp(),
})

const estateInfo = ({ world }: Call, id: string) => {
  const estate = world.estateOf(id)
  return (
    estate && {
      id: estate.id,
      name: estate.name,
      showName: estate.showName,
      tenantId: estate.tenantId,
      enable: estate.enable,
    }
  )
}

/**
 * The user's own tenant, and those owning a project in which the user has a role. Both the tenant
 * list and the tenant switch use this, so what is listed can also be chosen.
 */
const tenantsOf = ({ user, world }: Call) =>
  world.tenants.filter(
    tenant =>
      tenant.id === user.tenantId ||
      Object.keys(user.roles).some(id => world.estateOf(id)?.tenantId === tenant.id),
  )

function signOut({ session, sessions }: Call) {
  sessions.end(session.token)
}

export default defineService({
  'POST /auth/verificationCode': call => {
    // Called for its refusal alone: an unknown or closed account gets no code.
    accountOf(call, call.body.username)
    return sendCode(call.body.username, 'login')
  },
  'POST /login/verification-code': call => {
    const phone = checkCode(call.body, 'login')
    if (phone !== String(call.body.username ?? '').replace(/\s/g, '')) refuse('400', '验证码错误')
    // Removing the entry makes the login token good for one sign-in.
    asked.delete(call.body.token)
    // The account is looked up again, as it may have been closed since the code was requested.
    return signIn(call, accountOf(call, phone))
  },
  'POST /login': call => {
    const person = call.world.people.byPhone(call.body.username)
    if (!person || closed.has(person.id) || person.password !== call.body.password)
      refuse('400', '账号或密码错误')
    return signIn(call, person)
  },
  'POST /wework/login': () => refuse('400', '企业微信未授权'),
  'POST /validate': ({ body, sessions }) => ({ validate: !!sessions.find(body.token) }),
  'POST /logout': call => {
    if (!call.session.token)
      return Response.json({ code: '401', data: null, msg: '登录已失效，请重新登录' }, { status: 401 })
    signOut(call)
  },
  'GET /me': ({ user }) => ({ id: user.id, name: user.name }),

  'POST /auth/password/reset:prepare': call => {
    accountOf(call, call.body.phone)
    return sendCode(call.body.phone, 'password')
  },
  'POST /auth/password/reset:confirm2': ({ body, world }) => {
    const person = world.people.byPhone(checkCode(body, 'password'))!
    // The lookaheads each ask for one kind of character and the end sets the length: "Abcdefg1"
    // passes, "abcdefg1" fails for want of a capital.
    if (!/^(?=.*\d)(?=.*[a-z])(?=.*[A-Z]).{8,20}$/.test(body.password ?? ''))
      refuse('400', '密码长度8-20位，需同时包含数字、大写字母、小写字母')
    // Clearing the flag empties the `msg` of the next sign-in.
    Object.assign(person, { password: body.password, forceChangePwd: 0 })
  },
  'POST /auth/phone/modify:prepare': ({ body, user }) => {
    if (String(body.phone ?? '').replace(/\s/g, '') !== user.phone) refuse('400', '手机号与当前账号不一致')
    return sendCode(body.phone, 'phone')
  },
  'POST /auth/phone/modify:validate': ({ body }) => void checkCode(body, 'phone'),
  'POST /auth/phone/modify:prepare-new': ({ body, world }) => {
    const request = asked.get(body.token) ?? refuse('400', '验证码已过期，请重新获取')
    if (world.people.byPhone(body.phone)) refuse('400', '该手机号已被使用')
    sendCode(body.phone, 'phone')
    // The first token goes on and now stands for the new phone, keeping its purpose, so the
    // confirm step can check the code and the phone against this one entry.
    asked.set(body.token, { ...request, phone: String(body.phone).replace(/\s/g, '') })
  },
  'POST /auth/phone/modify:confirm': ({ body, user }) => {
    const phone = checkCode(body, 'phone')
    if (phone !== String(body.phone ?? '').replace(/\s/g, '')) refuse('400', '验证码错误')
    user.phone = phone
    asked.delete(body.token)
  },
  'POST /auth/pre-deregister': ({ body, user }) => {
    if (String(body.phone ?? '').replace(/\s/g, '') !== user.phone) refuse('400', '手机号与当前账号不一致')
    return sendCode(body.phone, 'deregister')
  },
  'POST /auth/deregister': call => {
    checkCode(call.body, 'deregister')
    // Reached only if checkCode didn't refuse; the session ends after the account is closed.
    closed.add(call.user.id)
    signOut(call)
  },

  'GET /saas/v2/user/info': call => {
    const { user, session, world } = call
    const tenant = world.tenantOf(session.tenantId)
    return {
      userinfo: userRecord(user),
      tenant: tenant && {
        id: tenant.id,
        name: tenant.name,
        showName: tenant.showName,
        industryIdentifier: tenant.industryIdentifier,
        enable: tenant.enable,
      },
      role: role(user.tenantRole) ?? null,
      permissions: ['*'],
      currentEstateInfo: estateInfo(call, session.estateId),
    }
  },
  'PUT /saas/v2/user/edit:name': ({ user, body }) => {
    if (!body.name?.trim()) refuse('400', '姓名不能为空')
    user.name = body.name.trim()
    return userRecord(user)
  },
  'PUT /saas/v2/user/edit:workYear': ({ user, body }) => {
    user.workYears = Number(body.workYears)
    return userRecord(user)
  },
  'PUT /saas/v2/user/edit:avatar': ({ user, body }) => {
    user.avatar = { id: String(body.avatar), url: `/file/storage/${body.avatar}` }
    return userRecord(user)
  },
  'GET /saas/v2/user/estate/info': ({ user, query }) => ({
    tenantRole: role(user.tenantRole),
    estateRole: role(user.roles[query.estateId]),
  }),
  'GET /saas/v2/tenant/current': ({ session, world }) => {
    const tenant = world.tenantOf(session.tenantId)
    return (
      tenant && {
        ...tenant,
        staffCount: world.people.all.filter(person => person.tenantId === tenant.id).length,
        estateCount: world.estatesOf(tenant.id).length,
      }
    )
  },
  'GET /saas/v2/tenant/estate/list': call => {
    // With an empty key a tenant stays in the list even if its estateList is empty. With a key,
    // tenants without a matching project are dropped.
    const key = (call.query.searchKey ?? '').trim()
    return tenantsOf(call)
      .map(tenant => ({
        tenantId: tenant.id,
        tenantName: tenant.showName,
        tenantStatus: tenant.enable,
        tenantLogo: tenant.logo.url,
        estateList: call.world
          .estatesOf(tenant.id)
          .filter(estate => estate.id in call.user.roles && estate.name.includes(key))
          .map(estate => ({ estateId: estate.id, estateName: estate.name, enable: estate.enable })),
      }))
      .filter(group => !key || group.estateList.length)
  },
  'POST /session/switch-tenant': call => {
    const { body, session, sessions } = call
    const tenant =
      tenantsOf(call).find(one => one.id === String(body.tenantId)) ?? refuse('403', '暂无该租户权限')
    // The old project belongs to the tenant being left, so it is cleared until switch-project sets
    // another.
    Object.assign(session, { tenantId: tenant.id, estateId: '' })
    sessions.save(session)
    return { id: tenant.id, name: tenant.name }
  },
  'POST /session/switch-project': call => {
    const { body, user, session, sessions, world } = call
    const estate = world.estateOf(String(body.projectId))
    if (!estate || !(estate.id in user.roles) || !estate.enable) refuse('403', '暂无该项目权限')
    // A project of another tenant is refused even if the user has a role there: the tenant has to
    // be switched first.
    if (estate.tenantId !== session.tenantId) refuse('400', '项目不属于当前租户')
    session.estateId = estate.id
    sessions.save(session)
    const recent = recentOf(user.id)
    // The arguments are worked out before splice empties the list, so the filter still sees the
    // old ids. The chosen id moves to the front and at most five remain: choosing C from A, B, C,
    // D, E gives C, A, B, D, E, while choosing F gives F, A, B, C, D.
    recent.splice(0, recent.length, estate.id, ...recent.filter(id => id !== estate.id).slice(0, 4))
    return estateInfo(call, estate.id)
  },
  'GET /saas/app-estate-switch-log/list': ({ user, world }) =>
    recentOf(user.id).map(id => {
      // Ids enter the list in switch-project after the project was found, hence no check here.
      const estate = world.estateOf(id)!
      const tenant = world.tenantOf(estate.tenantId)!
      return {
        estateId: id,
        estateName: estate.name,
        enable: estate.enable,
        tenantId: tenant.id,
        tenantName: tenant.showName,
      }
    }),
})

/**
 * Declared below the routes that need it, which works because they read it when a request comes,
 * after the module has loaded.
 */
const recent = keep('recent projects', () => new Map<string, string[]>())
/**
 * Returns the stored array itself, so the splice in switch-project changes the kept list.
 */
function recentOf(userId: string) {
  if (!recent.has(userId)) recent.set(userId, [])
  return recent.get(userId)!
}
