/*
 * Answers the sign-in and role routes of a module that has its own ids for tenants, projects and
 * users. A login opens a session without a project; role-project then has `choose` store tenant,
 * project and role in it, and authConfig builds the module's settings from that session. Role ids
 * carry the tenant and the role's place in `menus`, so ridOf, codeOf and `choose` must agree on
 * their form. The helpers take the world's tenant ids and answer with module ids.
 */
import { type Call, defineService, refuse } from '#backend/server/service'
import { type ModuleRoleCode, moduleRoleNames, type Person } from '#backend/world/people'

const pages = '/qvapp-vrz/qvappPage'
/**
 * Shared as the last tab of each menu.
 */
const mine = ['/vorenza/qv-base/pages/mine/index', '我的', 'mine'] as const
/**
 * The order of the keys matters as well as their content: a role's place here becomes the end of
 * its id, and 'other' must stay last for roleConf to leave it out.
 */
const menus: Record<ModuleRoleCode, (readonly [path: string, text: string, icon: string])[]> = {
  ZYGW: [
    [`${pages}/pages/home/index`, '首页', 'home'],
    [`${pages}/pages/customer/index`, '客户', 'customer'],
    [`${pages}/pages/salesControl/consultant`, '房源', 'house'],
    [`${pages}/pages/dataBoard/dataBoard`, '数据', 'data'],
    mine,
  ],
  XSJL: [
    [`${pages}/managerpages/home/index`, '首页', 'home'],
    [`${pages}/managerpages/customer/index`, '客户', 'customer'],
    [`${pages}/managerpages/salesControl/index`, '房源', 'house'],
    [`${pages}/managerpages/newStatistical/index`, '统计', 'stats'],
    mine,
  ],
  TDJL: [
    [`${pages}/managerpages/home/index`, '首页', 'home'],
    [`${pages}/managerpages/managerList/teamList`, '团队', 'team'],
    [`${pages}/pages/houseSource/index`, '房源', 'house'],
    [`${pages}/managerpages/newStatistical/index`, '统计', 'stats'],
    mine,
  ],
  ZKY: [
    ['/qvapp-reception/receptionPages/visitorRegister/index', '来访登记', 'register'],
    ['/qvapp-reception/receptionPages/visitorOrder/reception', '接访单', 'order'],
    ['/qvapp-reception/receptionPages/codeToCheckIn/checkInList', '签到表', 'checkin'],
    mine,
  ],
  other: [[`${pages}/managerpages/newStatistical/index`, '统计', 'stats'], mine],
}

/**
 * Moving or inserting a role in `menus` changes the ids of those after it, and a session's stored
 * `rid` would then name another role.
 */
const codes = Object.keys(menus) as ModuleRoleCode[]
/**
 * The last code is swapped for 'OTHER' in capitals. If moduleRoleNames has no such key, the
 * description falls back to that of `other`.
 */
const roleConf = Object.fromEntries(
  [...codes.slice(0, -1), 'OTHER'].map(code => [
    code,
    {
      img: `/oss/role/${code.toLowerCase()}.png`,
      bigImg: `/oss/role/${code.toLowerCase()}-big.png`,
      desc: moduleRoleNames[code as ModuleRoleCode] ?? moduleRoleNames.other,
    },
  ]),
)

/** A role's id: its tenant, then its place. */
const ridOf = (tenantModuleId: string, code: ModuleRoleCode) => `${tenantModuleId}0${codes.indexOf(code) + 1}`
/**
 * Reverses ridOf by the last digit: tenant "12" and TDJL, the third role, give "1203", and 3 leads
 * back to index 2. One digit allows nine roles at most. An empty rid gives index -1 and so
 * undefined, which authConfig relies on for its fallback.
 */
const codeOf = (rid: string) => codes[Number(rid.slice(-1)) - 1]

/**
 * Goes by the projects in which the person has a role, so their own tenant is missing if they have
 * none there.
 */
const tenantsOf = ({ world }: Call, person: Person) =>
  world.tenants
    .filter(tenant => Object.keys(person.roles).some(id => world.estateOf(id)?.tenantId === tenant.id))
    .map(tenant => ({ tenantId: tenant.moduleId, tenantName: tenant.showName, userId: person.moduleUserId }))

/**
 * Expects the world's tenant id but returns module project ids; disabled projects and those
 * without a role are left out.
 */
const estateRows = ({ world }: Call, person: Person, tenantId: string) =>
  world
    .estatesOf(tenantId)
    .filter(estate => estate.id in person.roles && estate.enable)
    .map(estate => ({
      estateId: estate.moduleId,
      estateName: estate.name,
      opId: estate.opId,
      opName: estate.opName,
    }))

/**
 * Module roles belong to the person and not to a project, so each role lists the same projects.
 */
const roleList = (call: Call, person: Person, tenantId: string) =>
  person.moduleRoles.map(code => ({
    rid: ridOf(call.world.tenantOf(tenantId)!.moduleId, code),
    roleCode: code,
    roleName: moduleRoleNames[code],
    roleType: code === 'other' ? 'other' : 'project',
    estateList: estateRows(call, person, tenantId),
  }))

/** A login answers the tenants, and its cookies in a header that a page may read. */
function signIn(call: Call, person: Person | undefined) {
  // Two of the logins pass on the lookup by phone unchecked, so an unknown number is refused here.
  if (!person) refuse('400', '账号不存在')
  // No project is set yet; until `choose` stores one, authConfig shows the first.
  const { token } = call.sessions.open({
    kind: 'module',
    userId: person.id,
    tenantId: person.tenantId,
    estateId: '',
  })
  // A page's script can't read Set-Cookie, so the cookies go as a JSON list in a header of their
  // own, which Access-Control-Expose-Headers opens to other origins.
  const cookies = [`token=${token}; Path=/; HttpOnly`, `account=${person.moduleUserId}; Path=/`]
  return Response.json(
    { code: '0', data: tenantsOf(call, person), msg: '' },
    { headers: { 'X-Set-Cookie': JSON.stringify(cookies), 'Access-Control-Expose-Headers': 'X-Set-Cookie' } },
  )
}

/** The module's whole session: person, role, project, menu and switches. */
function authConfig(call: Call) {
  const { user, session, world } = call
  const tenant = world.tenantOf(session.tenantId)!
  // The rows hold module ids, so the session's project is translated before it is compared. If it
  // isn't among them, the first row counts as current, and with no rows the current fields are
  // empty.
  const estates = estateRows(call, user, tenant.id)
  const current =
    estates.find(estate => estate.estateId === world.estateOf(session.estateId)?.moduleId) ?? estates[0]
  // Before a role has been chosen the session has no usable rid, and the person's first module
  // role applies.
  const code = codeOf(session.rid ?? '') ?? user.moduleRoles[0]
  return {
    user: {
      userId: user.moduleUserId,
      saleUserId: user.saleId,
      userName: user.name,
      phone: user.phone,
      userAvatar: user.avatar.url,
      tenantId: tenant.moduleId,
      tenantName: tenant.showName,
      currentEstateId: current?.estateId ?? '',
      currentEstateName: current?.estateName ?? '',
      currentOpId: current?.opId ?? '',
      currentOpName: current?.opName ?? '',
      currentRoleId: ridOf(tenant.moduleId, code),
      currentRoleCode: code,
      currentRoleName: moduleRoleNames[code],
      currentRoleType: code === 'other' ? 'other' : 'project',
      isShareH5: 1,
    },
    menu: menus[code].map(([pagePath, text, icon]) => ({
      pagePath,
      text,
      name: text,
      iconPath: `/static/vrz/tabbar/${icon}.png`,
      selectedIconPath: `/static/vrz/tabbar/${icon}-active.png`,
      visible: true,
      isTabbar: true,
    })),
    estateList: estates,
    roleConf,
    intentLevels: ['A级', 'B级', 'C级', 'D级', 'E级'].map((fieldValue, fieldKey) => ({
      fieldKey,
      fieldValue,
    })),
    bizConfig: { viewDetail: 1, viewList: 0 },
    manuallyFollow: [],
    func: {
      sandtable: true,
      visitor_print: true,
      voice_helper: true,
      card_info: true,
      has_im: true,
      online_sale: true,
    },
    voranePageControl: [1, 2, 3],
    msgTabs: {
      system: [
        { name: '全部', value: 'all' },
        { name: '客户', value: 'customer' },
        { name: '审批', value: 'approval' },
      ],
      project: [{ name: '喜报', value: 'news' }],
    },
    msgPageType: {
      all: [1001, 1002, 2001, 2002],
      customer: [1001, 1002],
      approval: [2001, 2002],
      news: [4007, 4008],
    },
    messageNoJump: [4007, 4008],
    serviceDomain: '',
    dayNewspaper: true,
    aiVoiceCard: { sn: world.devices.ofUser(user.id)?.sn ?? '', permit: true, powerUpRecord: false },
    onlineSale: { wxAppId: '' },
    homeToolList: [],
  }
}

/**
 * The rid names the tenant by its first two characters and the role by its last; the project comes
 * separately and may be left out.
 */
function choose(call: Call, rid: string, estateModuleId?: string) {
  const { session, sessions, world, user } = call
  const tenant = world.tenantOfModule(rid.slice(0, 2)) ?? refuse('400', '角色不存在')
  // A rid whose last digit fits no role gives undefined, which is in nobody's roles and is refused
  // too.
  if (!user.moduleRoles.includes(codeOf(rid))) refuse('400', '当前角色不存在')
  const estates = estateRows(call, user, tenant.id)
  // A project that was named but isn't among the user's is refused, while leaving it out picks the
  // first. Someone without projects gets no row, and the session's estateId becomes ''.
  const estate =
    estates.find(one => one.estateId === estateModuleId) ??
    (estateModuleId ? refuse('403', '暂无该项目权限') : estates[0])
  // Assigned in one go after the refusals, so a refused choice leaves the session as it was.
  Object.assign(session, {
    tenantId: tenant.id,
    estateId: world.estateOfModule(estate?.estateId)?.id ?? '',
    rid,
  })
  sessions.save(session)
}

export default defineService({
  'POST /auth//v6/third-login': call => signIn(call, call.world.people.byPhone(call.body.phone)),
  'POST /auth/v6/login': call => {
    const { body, world } = call
    // The phone is accepted under four field names; the first that is present counts.
    const person = world.people.byPhone(body.acct ?? body.phone ?? body.username ?? body.account)
    // The password may come plain or in base64: for "abc", both "abc" and "YWJj" are accepted.
    // Decoding text that isn't base64 doesn't throw, so the plain form can be tried alongside.
    const password = String(body.pwd ?? body.password ?? '')
    if (
      !person ||
      (person.password !== password && Buffer.from(password, 'base64').toString() !== person.password)
    )
      refuse('400', '账号或密码错误')
    return signIn(call, person)
  },
  'POST /auth/v6/code-login': call => {
    if (String(call.body.code ?? call.body.verifyCode) !== '123456') refuse('400', '验证码错误')
    return signIn(call, call.world.people.byPhone(call.body.phone))
  },
  'GET /auth/v6/logout': ({ session, sessions }) => sessions.end(session.token),
  'GET /auth/v6/tenants': call => tenantsOf(call, call.user),
  'POST /auth/v6/change-tenant': call => {
    const { body, session, sessions, world, user } = call
    // An explicit tenantId goes before the one read from the rid. If neither leads to a tenant,
    // the session's is used, then the user's own.
    const tenant =
      world.tenantOfModule(body.tenantId ?? String(body.rid ?? '').slice(0, 2)) ??
      world.tenantOf(session.tenantId || user.tenantId)!
    session.tenantId = tenant.id
    sessions.save(session)
    return { roleList: roleList(call, user, tenant.id), roleConf }
  },
  'GET /auth/v6/estates': call =>
    estateRows(
      call,
      call.user,
      call.world.tenantOfModule(String(call.query.rid ?? '').slice(0, 2))?.id ?? call.session.tenantId,
    ),
  'POST /auth/v6/role-project': call => {
    // A missing project is passed as undefined and not as text, because `choose` would refuse the
    // string "undefined" as an unknown project. The choice must come before authConfig, which
    // reads the session it changes.
    choose(call, String(call.body.rid ?? ''), call.body.estateId ? String(call.body.estateId) : undefined)
    return authConfig(call)
  },
  'GET /auth/v6/check-role': authConfig,
  'POST /panke/role-switch': () => undefined,
  'GET /panke/abutment-estate': ({ query, world }) => {
    // Goes from the world's project id to the module's; the next route goes the other way.
    const estate = world.estateOf(query.extEstateId)
    return estate && { tenantId: world.tenantOf(estate.tenantId)!.moduleId, estateId: estate.moduleId }
  },
  'GET /panke/getPankeConfig': ({ query, world }) => {
    const estate = world.estateOfModule(query.estateId)
    // An unknown project is no error here: hasConfig is false and both ids are empty.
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
