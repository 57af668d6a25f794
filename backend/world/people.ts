import { estateOf, estates, teams } from './organisation'

export type RoleCode =
  | 'supperAdmin'
  | 'weakAdmin'
  | 'tenantAdmin'
  | 'projectAdmin'
  | 'projectLevelAdmin'
  | 'salerAdmin'
  | 'market'
  | 'consultant'
  | 'counselor'
/** The second module's roles: sales manager, team leader, consultant, reception desk, administrator and channel staff. */
export type ModuleRoleCode =
  'XSJL' | 'TDJL' | 'ZYGW' | 'ZKY' | 'manager' | 'commissioner' | 'other' | 'chief-inspector' | 'personnel'

export interface Person {
  id: string
  name: string
  phone: string
  avatar: { id: string; url: string }
  workYears: number
  password: string
  forceChangePwd: 0 | 1
  /** 0: the tenant has switched the account off. */
  enable: 0 | 1
  notice: string
  /** The role in the tenant; most people have only one in their projects. */
  tenantRole?: RoleCode
  tenantId: string
  /** The role in each project in which the person works. */
  roles: Record<string, RoleCode>
  teamId: string
  /** Chat account. */
  accId: string
  /** In the second module: the user, the same person as a consultant, and the roles. */
  moduleUserId: string
  saleId: string
  moduleRoles: ModuleRoleCode[]
  /** The projects of each module role, where they differ. */
  moduleEstateIds?: string[][]
  /** Joined after the random records had been drawn: with one more consultant they would all change. */
  isNew?: boolean
}

export const roleNames: Record<RoleCode, string> = {
  supperAdmin: '超级管理员',
  weakAdmin: '只读管理员',
  tenantAdmin: '集团管理员',
  projectAdmin: '项目管理员',
  projectLevelAdmin: '项目总监',
  salerAdmin: '销售经理',
  market: '渠道专员',
  consultant: '置业顾问',
  counselor: '前台客服',
}
export const moduleRoleNames: Record<ModuleRoleCode, string> = {
  XSJL: '销售经理',
  TDJL: '团队经理',
  ZYGW: '置业顾问',
  ZKY: '案场助理',
  manager: '自渠经理',
  commissioner: '自渠专员',
  other: '管理员',
  'chief-inspector': '自渠总监',
  personnel: '自渠人员',
}

const moduleRoleOf: Partial<Record<RoleCode, ModuleRoleCode>> = {
  salerAdmin: 'XSJL',
  supperAdmin: 'XSJL',
  consultant: 'ZYGW',
  counselor: 'ZKY',
  market: 'commissioner',
}

type Sketch = Partial<Person> & Pick<Person, 'id' | 'name' | 'phone'> & { role?: RoleCode; in?: string[] }

function person({ role, in: places = [], ...given }: Sketch): Person {
  return {
    avatar: { id: '', url: `/oss/avatar/${given.id}.svg` },
    workYears: 1 + (Number(given.id) % 9),
    password: 'Abc12345',
    forceChangePwd: 0,
    enable: 1,
    notice: '',
    tenantId: places.length ? estateOf(places[0])!.tenantId : '11',
    roles: Object.fromEntries(places.map(estateId => [estateId, role!])),
    teamId: '',
    accId: `im_${given.id}`,
    moduleUserId: `8${given.id}`,
    saleId: `7${given.id}`,
    moduleRoles: [(role && moduleRoleOf[role]) ?? 'other'],
    ...given,
  }
}

const newcomer = (given: Omit<Sketch, 'role'>) => person({ role: 'consultant', isNew: true, ...given })

const all: Person[] = [
  person({
    id: '9001',
    name: '许诺',
    phone: '13800000001',
    role: 'consultant',
    in: ['1101', '1102', '1103', '1201', '1202'],
    teamId: '1501',
  }),
  person({
    id: '9002',
    name: '沈岚',
    phone: '13800000002',
    role: 'salerAdmin',
    in: ['1101', '1102', '1103', '1201', '1202'],
  }),
  person({ id: '9003', name: '周琪', phone: '13800000003', role: 'counselor', in: ['1101', '1102'] }),
  person({
    id: '9004',
    name: '顾衡',
    phone: '13800000004',
    role: 'projectLevelAdmin',
    in: estates.map(estate => estate.id),
    tenantRole: 'tenantAdmin',
  }),
  person({
    id: '9005',
    name: '江航',
    phone: '13800000005',
    tenantRole: 'consultant',
    workYears: 0,
    moduleRoles: ['ZYGW'],
  }),
  // Accounts that may not simply work: new password due, switched off, without a tenant.
  person({
    id: '9006',
    name: '陆遥',
    phone: '13800000006',
    role: 'consultant',
    in: ['1101'],
    teamId: '1502',
    forceChangePwd: 1,
  }),
  person({ id: '9007', name: '高远', phone: '13800000007', role: 'consultant', in: ['1101'], enable: 0 }),
  person({ id: '9008', name: '白露', phone: '13800000008', tenantId: '' }),
  person({
    id: '9011',
    name: '唐澈',
    phone: '13800000011',
    role: 'consultant',
    in: ['1101'],
    teamId: '1501',
    moduleRoles: ['TDJL'],
  }),
  person({
    id: '9012',
    name: '秦悦',
    phone: '13800000012',
    role: 'consultant',
    in: ['1101'],
    teamId: '1502',
    moduleRoles: ['TDJL'],
  }),
  person({
    id: '9013',
    name: '方小满',
    phone: '13800000013',
    role: 'consultant',
    in: ['1101'],
    teamId: '1501',
  }),
  person({
    id: '9014',
    name: '韩知远',
    phone: '13800000014',
    role: 'consultant',
    in: ['1101'],
    teamId: '1501',
  }),
  person({
    id: '9015',
    name: '宋清和',
    phone: '13800000015',
    role: 'consultant',
    in: ['1101'],
    teamId: '1502',
  }),
  person({
    id: '9016',
    name: '乔安',
    phone: '13800000016',
    role: 'consultant',
    in: ['1101'],
    teamId: '1502',
  }),
  person({
    id: '9017',
    name: '罗一帆',
    phone: '13800000017',
    role: 'market',
    in: ['1101', '1102'],
    moduleRoles: ['manager'],
  }),
  person({
    id: '9019',
    name: '林越',
    phone: '13800000019',
    role: 'market',
    in: ['1101'],
    moduleRoles: ['chief-inspector', 'personnel'],
  }),
  person({ id: '9020', name: '温如玉', phone: '13800000020', role: 'salerAdmin', in: ['1101'] }),
  person({
    id: '9018',
    name: '孟夏',
    phone: '13800000018',
    notice: '本周六 9:00 案场例会，请提前十分钟到岗。',
    role: 'projectAdmin',
    in: ['1101'],
    moduleRoles: ['XSJL', 'TDJL'],
  }),
  person({
    id: '9031',
    name: '叶知秋',
    phone: '13800000031',
    role: 'consultant',
    in: ['1102'],
    teamId: '1503',
    moduleRoles: ['TDJL'],
  }),
  person({
    id: '9032',
    name: '程野',
    phone: '13800000032',
    role: 'consultant',
    in: ['1102'],
    teamId: '1503',
  }),
  person({
    id: '9033',
    name: '苏念',
    phone: '13800000033',
    role: 'consultant',
    in: ['1102'],
    teamId: '1503',
  }),
  person({
    id: '9034',
    name: '贺临川',
    phone: '13800000034',
    role: 'consultant',
    in: ['1102'],
    teamId: '1503',
  }),
  // Like the four above they work only in the project that uses the sales module, so its menu is there at once.
  person({ id: '9035', name: '傅闻舟', phone: '13800000035', role: 'salerAdmin', in: ['1102'] }),
  person({ id: '9036', name: '安然', phone: '13800000036', role: 'counselor', in: ['1102'] }),
  person({ id: '9037', name: '纪同', phone: '13800000037', role: 'projectAdmin', in: ['1102'] }),
  person({ id: '9038', name: '邵青', phone: '13800000038', role: 'market', in: ['1102'] }),
  person({
    id: '9041',
    name: '温可',
    phone: '13800000041',
    role: 'consultant',
    in: ['1201'],
    teamId: '1504',
    moduleRoles: ['TDJL'],
  }),
  person({
    id: '9042',
    name: '夏沐',
    phone: '13800000042',
    role: 'consultant',
    in: ['1201', '1202'],
    teamId: '1504',
  }),
  // A namesake in another team, one without a team, one who has left, and teams named like a source.
  newcomer({ id: '9061', name: '方小满', phone: '13800000061', in: ['1101'], teamId: '1502' }),
  newcomer({ id: '9063', name: '陆子野', phone: '13800000063', in: ['1101'], teamId: '1501', enable: 0 }),
  newcomer({ id: '9064', name: '祁山', phone: '13800000064', in: ['1102'], teamId: '1505' }),
  newcomer({ id: '9062', name: '易安', phone: '13800000062', in: ['1101', '1102', '1104'] }),
  newcomer({ id: '9065', name: '聂云', phone: '13800000065', in: ['1102'], teamId: '1506' }),
  // One name within the other.
  newcomer({ id: '9066', name: '王芳芳', phone: '13800000066', in: ['1101'], teamId: '1502' }),
  newcomer({ id: '9067', name: '王芳', phone: '13800000067', in: ['1101'], teamId: '1502' }),
  // Manager in two projects, by two roles of the same name.
  person({
    id: '9068',
    name: '程牧之',
    phone: '13800000068',
    role: 'salerAdmin',
    in: ['1101', '1102'],
    moduleRoles: ['XSJL', 'XSJL'],
    moduleEstateIds: [['1101'], ['1102']],
  }),
]

const byId = new Map(all.map(one => [one.id, one]))

/** Who asks without a session. */
const guest = person({ id: '0', name: '访客', phone: '', tenantId: '' })

export const people = {
  all,
  guest,
  find: (id?: string) => byId.get(id ?? ''),
  /** For an id that the sample project itself wrote. */
  get: (id: string) => byId.get(id)!,
  byPhone: (phone: unknown) => all.find(one => one.phone === String(phone ?? '').replace(/\s/g, '')),
  bySale: (saleId: unknown) => all.find(one => one.saleId === String(saleId)),
  ofEstate: (estateId: string) => all.filter(one => estateId in one.roles && one.enable),
  consultants: (estateId: string) => all.filter(one => one.roles[estateId] === 'consultant' && one.enable),
  /** The consultants for whom the random records are drawn. */
  settled: (estateId: string) => people.consultants(estateId).filter(one => !one.isNew),
  teamOf: (one: Person) => teams.find(team => team.id === one.teamId),
  /** Somebody whose team belongs to another project works with this project's first team. */
  teamIdIn(id: string, estateId: string) {
    const teamId = byId.get(id)?.teamId
    const own = teams.filter(team => team.estateId === estateId)
    return teamId === undefined ? '' : ((own.find(team => team.id === teamId) ?? own[0])?.id ?? '')
  },
  /** The team in which somebody works in a project; managers and desk staff have none. */
  teamIn: (one: Person, estateId: string) =>
    one.teamId ? teams.find(team => team.id === people.teamIdIn(one.id, estateId)) : undefined,
  /** Managers see all customers of a project, consultants their own. */
  manages: (one: Person, estateId: string) =>
    !['consultant', 'counselor', 'market', undefined].includes(one.roles[estateId] ?? one.tenantRole),
}
