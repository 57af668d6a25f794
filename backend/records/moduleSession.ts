/** The sales module's session record: user, role, project, menu and switches. */
import type { RoleEntry } from '@/vorenza/qv-base/api/account'
import type { AuthConfig } from '@/vorenza/qv-base/utils/storage'
import type { Call } from '../server/service'
import type { Tenant } from '../world/organisation'
import { type ModuleRoleCode, moduleRoleNames, type Person } from '../world/people'
import { channelIds } from '../world/sales/catalogue'

/**
 * The order of the parts counts, since authConfig takes the tuples apart by position when it
 * builds the menu.
 */
type Tab = readonly [path: string, text: string, icon: string]

const pages = '/qvapp-vrz/qvappPage'
const marketing = '/qvapp-marketing/marketingPages'
const mine: Tab = ['/vorenza/qv-base/pages/mine/index', '我的', 'mine']
const statistics: Tab = [`${pages}/managerpages/newStatistical/index`, '统计', 'stats']
/**
 * Four roles share this very array, and isChannelRole recognises them by that. Giving one of them
 * a copy, even with equal tabs, would take away its channel id, team and recruitment switches.
 */
const channelTabs: Tab[] = [
  [`${marketing}/customer/index`, '客户', 'customer'],
  [`${marketing}/customerRecommend/index`, '推荐', 'recommend'],
  [`${marketing}/myTeam/index`, '团队', 'team'],
  [`${marketing}/statistics/index`, '统计', 'stats'],
  mine,
]

/**
 * The order of the keys is part of the role ids: ridOf writes a role's position, counted from 1,
 * into the id. Add new roles at the end; one put in the middle would make ids held by sessions
 * point to another role.
 */
const roles: Record<ModuleRoleCode, { desc: string; tabs: Tab[] }> = {
  ZYGW: {
    desc: '接待来访，跟进客户直至成交',
    tabs: [
      [`${pages}/pages/home/index`, '首页', 'home'],
      [`${pages}/pages/customer/index`, '客户', 'customer'],
      [`${pages}/pages/salesControl/consultant`, '房源', 'house'],
      [`${pages}/pages/dataBoard/dataBoard`, '数据', 'data'],
      mine,
    ],
  },
  XSJL: {
    desc: '分配客户，审批交易，掌握项目业绩',
    tabs: [
      [`${pages}/managerpages/home/index`, '首页', 'home'],
      [`${pages}/managerpages/customer/index`, '客户', 'customer'],
      [`${pages}/managerpages/salesControl/index`, '房源', 'house'],
      statistics,
      mine,
    ],
  },
  TDJL: {
    desc: '带领销售小组，管理组内客户',
    tabs: [
      [`${pages}/managerpages/home/index`, '首页', 'home'],
      [`${pages}/managerpages/managerList/teamList`, '团队', 'team'],
      [`${pages}/pages/houseSource/index`, '房源', 'house'],
      statistics,
      mine,
    ],
  },
  ZKY: {
    desc: '登记来访，安排顾问接待',
    tabs: [
      ['/qvapp-reception/receptionPages/visitorRegister/index', '来访登记', 'register'],
      ['/qvapp-reception/receptionPages/visitorOrder/reception', '接访单', 'order'],
      ['/qvapp-reception/receptionPages/codeToCheckIn/checkInList', '签到表', 'checkin'],
      mine,
    ],
  },
  other: { desc: '查看各项目的经营数据', tabs: [statistics, mine] },
  manager: { desc: '带领自渠团队拓客', tabs: channelTabs },
  commissioner: { desc: '报备客户，招募经纪人', tabs: channelTabs },
  'chief-inspector': { desc: '掌握各自渠团队的业绩', tabs: channelTabs },
  personnel: { desc: '报备并跟进自己的客户', tabs: channelTabs },
}

/**
 * An entry names its target either by `pageEnum` or by a full `url`. authConfig sends the list to
 * ZYGW only; other roles get an empty one.
 */
const homeTools = [
  { name: '全局搜索', icon: 'search', pageEnum: 'globalSearch' },
  { name: '录入客户', icon: 'user-plus', pageEnum: 'addCustomer' },
  { name: '线索客户', icon: 'user-search', pageEnum: 'customerLeads' },
  { name: '公客池', icon: 'users', pageEnum: 'publicCustomer' },
  { name: '客户查询', icon: 'address-book', url: `${pages}/pages/searchByAll/index-unocss` },
  { name: '接访单', icon: 'clipboard', pageEnum: 'waitingCustomer' },
  { name: '扫码签到', icon: 'scan', pageEnum: 'signByCode' },
  { name: '房源销控', icon: 'building', pageEnum: 'houseManage' },
  { name: '我的名片', icon: 'id-badge', pageEnum: 'aiCard' },
  { name: '名片设置', icon: 'adjust', url: `${pages}/pages/aiCard/setCard` },
  { name: '每日分享', icon: 'picture', url: `${pages}/pages/dayShare/index` },
  { name: '邀请注册', icon: 'qrcode', url: `${pages}/pages/registeredBroker/index` },
  { name: '微沙盘', icon: 'world', url: `${pages}/pages/microSand/index` },
]

/**
 * Keys that are whole numbers are listed in ascending order, however they are written here. The
 * ids 1 to 7 follow that order, so 60 gets id 6 and 90 gets id 7; a new type 70 would move 90 to
 * id 8.
 */
const contentTabs = Object.entries({
  10: '文章',
  20: '表单',
  30: '传单',
  40: '海报',
  50: '视频',
  60: 'VR',
  90: '活动',
}).map(([pid, name], at) => ({ id: at + 1, name, pid: Number(pid) }))

/**
 * Follows the order in which `roles` is written. ridOf and roleCodeOfRid both index into this list
 * and so must use the same one.
 */
const codes = Object.keys(roles) as ModuleRoleCode[]
/**
 * Compares the array's identity, not its contents.
 */
const isChannelRole = (code: ModuleRoleCode) => roles[code].tabs === channelTabs
const roleTypeOf = (code: ModuleRoleCode) => (code === 'other' ? 'other' : 'project')

/**
 * Built once at load from `roles`, so a role added there gets its pictures and description here
 * without further work.
 */
export const roleConf = Object.fromEntries(
  codes.map(code => {
    // The file names are in lower case whatever the code's spelling: ZYGW leads to zygw.png and
    // zygw-big.png.
    const picture = `/oss/role/${code.toLowerCase()}`
    const entry = { img: `${picture}.png`, bigImg: `${picture}-big.png`, desc: roles[code].desc }
    // Only `other` is renamed to capitals; the remaining keys are the role codes as they stand,
    // including the lower-case ones.
    return [code === 'other' ? 'OTHER' : code, entry]
  }),
)

/** The tenant's two digits, how often the person has the same role already, and the role's place among all. */
function ridOf(tenant: Tenant, { moduleRoles }: Person, place: number) {
  // With tenant 12 and the roles ZYGW, XSJL, ZYGW, the ids are 1201, 1202 and 1211: tenant,
  // repeats so far, position in `codes`.
  const code = moduleRoles[place]
  // Counting earlier equals keeps the ids distinct when a person holds one role twice, for
  // instance with different projects. The count must stay a single digit, because roleCodeOfRid
  // cuts at a fixed place.
  const earlier = moduleRoles.slice(0, place).filter(one => one === code).length
  return `${tenant.moduleId}${earlier}${codes.indexOf(code) + 1}`
}
/**
 * Reverses ridOf by dropping three characters: 1211 leaves 1, the first code. An empty id becomes
 * position -1 and so undefined, which lets moduleRoleOf fall back to the person's first role.
 */
const roleCodeOfRid = (rid: string): ModuleRoleCode | undefined => codes[Number(rid.slice(3)) - 1]
/** The place of a role among the person's own; -1 for somebody else's. */
export const rolePlace = (tenant: Tenant, person: Person, rid: string) =>
  person.moduleRoles.findIndex((_, place) => ridOf(tenant, person, place) === rid)

/** The role in which the caller works in the sales module. */
export const moduleRoleOf = ({ session, user }: Pick<Call, 'session' | 'user'>) =>
  roleCodeOfRid(session.rid ?? '') ?? user.moduleRoles[0]

/** All projects of the caller, or those of one of the roles. */
export const estateRows = ({ world, user }: Call, tenant: Tenant, place = -1) =>
  world
    .estatesOf(tenant.id)
    .filter(estate => estate.id in user.roles && estate.enable)
    .filter(({ id }) => user.moduleEstateIds?.[place]?.includes(id) ?? true)
    .map(({ moduleId, name, opId, opName }) => ({ estateId: moduleId, estateName: name, opId, opName }))

/**
 * The place, not the code, goes to ridOf and estateRows, so a role held twice gives two rows, each
 * with its own id and projects. Where no project list is set for a place, the row shows the
 * person's enabled projects in the tenant.
 */
export const roleRows = (call: Call, tenant: Tenant) =>
  call.user.moduleRoles.map((code, place): RoleEntry => ({
    rid: ridOf(tenant, call.user, place),
    roleCode: code,
    roleName: moduleRoleNames[code],
    roleType: roleTypeOf(code),
    estateList: estateRows(call, tenant, place),
  }))

/** The trigger codes of each message tab. */
const msgPageType = {
  '0': [1001, 1002, 1003, 4007, 4008],
  '0-1': [1001, 1002, 1003, 4007, 4008],
  '0-2': [1001, 1002],
  '0-3': [1003],
  '1-1': [4007],
  '1-2': [4008],
}

/**
 * Settles the role's place first, then the projects under it, then the current project. Each step
 * needs the one before, and the switches and menu below follow from the role's code.
 */
export function authConfig(call: Call): AuthConfig {
  const { user, session, world, origin } = call
  // Expects a session whose tenant exists; what follows reads the tenant without a check.
  const tenant = world.tenantOf(session.tenantId)!
  // A role id that is absent or not the person's gives -1, raised to 0 here. Left at -1, ridOf
  // would find no role, and estateRows would no longer narrow the projects to one role.
  const place = Math.max(0, rolePlace(tenant, user, session.rid ?? ''))
  const estates = estateRows(call, tenant, place)
  // The session holds the project's internal id while the rows carry `moduleId`, so it is
  // translated before comparing. If the role does not cover that project, its first one is shown
  // instead; with no projects at all, the current fields are empty texts.
  const current =
    estates.find(one => one.estateId === world.estateOf(session.estateId)?.moduleId) ?? estates[0]
  const code = moduleRoleOf(call)
  // The same two roles that see everybody's messages in the sales module; here they only open the
  // project logs.
  const isManager = code === 'XSJL' || code === 'other'
  // Besides the role's code, several parts depend on shared lists: `contentType` takes its names
  // from the content tabs, and `aiCardId` repeats the 57 and user id with which cardOf builds a
  // person's card. Changing that id in one place means changing it in the other.
  return {
    user: {
      userId: user.moduleUserId,
      saleUserId: user.saleId,
      userName: user.name,
      phone: user.phone,
      tenantId: tenant.moduleId,
      tenantName: tenant.showName,
      currentEstateId: current?.estateId ?? '',
      currentEstateName: current?.estateName ?? '',
      currentOpId: current?.opId ?? '',
      currentOpName: current?.opName ?? '',
      currentRoleId: ridOf(tenant, user, place),
      currentRoleCode: code,
      currentRoleName: moduleRoleNames[code],
      currentRoleType: roleTypeOf(code),
      channelId: isChannelRole(code) ? channelIds.staff : undefined,
      isShareH5: 1,
    },
    menu: roles[code].tabs.map(([pagePath, text, iconPath]) => ({
      pagePath,
      text,
      name: text,
      iconPath,
      visible: true,
      isTabbar: true,
    })),
    estateList: estates,
    roleConf,
    intentLevels: world.sales.intentLevels,
    bizConfig: tenant.bizConfig,
    manuallyFollow: [21, 22, 23, 24, 25],
    func: {
      sandtable: true,
      visitor_print: true,
      has_im: true,
      online_sale: true,
      card_info: code === 'ZYGW',
      voice_helper: code === 'XSJL',
      project_logs: isManager,
      my_team: isChannelRole(code),
      recruitment_offline: isChannelRole(code),
    },
    voranePageControl: [1, 2, 3],
    msgTabs: {
      system: [
        { name: '全部', value: '0-1' },
        { name: '客户动态', value: '0-2' },
        { name: '回收提醒', value: '0-3' },
      ],
      project: [
        { name: '认购喜报', value: '1-1' },
        { name: '签约喜报', value: '1-2' },
      ],
    },
    msgPageType,
    messageNoJump: [4007, 4008],
    serviceDomain: origin,
    dayNewspaper: true,
    aiVoiceCard: { sn: world.devices.ofUser(user.id)?.sn ?? '', permit: true, powerUpRecord: false },
    onlineSale: { wxAppId: '' },
    homeToolList: code === 'ZYGW' ? homeTools : [],
    myTabList: contentTabs,
    card: {
      aiCardId: `57${user.id}`,
      saleName: user.name,
      post: moduleRoleNames[code],
      avatar: user.avatar.url,
    },
    wxdMin: { id: 'gh_sample', appid: 'wx-sample', contentPath: 'pages/content/index' },
    contentType: { ...Object.fromEntries(contentTabs.map(tab => [tab.pid, tab.name])), vr: '微沙盘' },
  }
}
