/** Who builds, and where: two tenants with their projects and teams. */
export interface Tenant {
  /**
   * `Estate.tenantId` refers to this. Project ids happen to begin with it, as '1101' does with
   * '11', but the lookups compare `tenantId` and never the prefix.
   */
  id: string
  name: string
  showName: string
  /** 0 new houses; 1 is the second edition's. */
  industryIdentifier: number
  /**
   * Only a mark on the record: the lookups at the end return switched-off entries too, so callers
   * must check it themselves.
   */
  enable: 0 | 1
  tenantNo: string
  address: string
  contactNumber: string
  logo: { id: string; url: string }
  /** The second module's own id of it. */
  moduleId: string
  /** Whether whole phone numbers may be seen there, in details and in lists. */
  bizConfig: { viewDetail: 0 | 1; viewList: 0 | 1 }
}

/**
 * A project belongs to one tenant through `tenantId`, and teams point back to it through
 * `estateId`. These links are plain strings that nothing checks, so a changed id has to be changed
 * wherever it is used, including the `in` lists in `people.ts`.
 */
export interface Estate {
  id: string
  name: string
  showName: string
  tenantId: string
  enable: 0 | 1
  city: string
  address: string
  /**
   * The key that `estateOfModule` searches by, separate from `id`: project '1102' is '5102' there.
   */
  moduleId: string
  /**
   * Several projects share one: 1101, 1102 and 1104 all have '5901'. The name is repeated with
   * each of them, so renaming it means editing every copy.
   */
  opId: string
  opName: string
}

/**
 * A team belongs to exactly one project. Its members aren't listed here; they name the team in
 * their own `teamId`.
 */
export interface Team {
  id: string
  name: string
  estateId: string
  /**
   * The id of a person in `people.ts`. Each leader listed below also has this team as `teamId`
   * there, so a change of leader touches both files.
   */
  leaderId: string
}

/**
 * `people.ts` gives tenant '11' to a person who has neither projects nor a tenant of their own, so
 * that id has to stay in this list.
 */
export const tenants: Tenant[] = [
  {
    id: '11',
    name: '云栖置业集团有限公司',
    showName: '云栖置业',
    industryIdentifier: 0,
    enable: 1,
    tenantNo: 'YQ20190311',
    address: '杭州市西湖区云栖路 88 号',
    contactNumber: '0571-88001100',
    logo: { id: '', url: '/oss/logo/yunqi.png' },
    moduleId: '51',
    bizConfig: { viewDetail: 1, viewList: 0 },
  },
  {
    id: '12',
    name: '澜悦美学管理有限公司',
    showName: '澜悦美学',
    industryIdentifier: 1,
    enable: 1,
    tenantNo: 'LY20210618',
    address: '杭州市滨江区江晖路 366 号',
    contactNumber: '0571-88001200',
    logo: { id: '', url: '/oss/logo/lanyue.png' },
    moduleId: '52',
    bizConfig: { viewDetail: 1, viewList: 0 },
  },
]

/**
 * `people.ts` reads this list while it loads: one administrator gets a role in every project here,
 * the other tenant's and the closed one included. It also takes a person's tenant from the first
 * project in their `in` list, so removing a project that stands first there would make that import
 * throw.
 */
export const estates: Estate[] = [
  {
    id: '1101',
    name: '云栖雅苑',
    showName: '云栖雅苑',
    tenantId: '11',
    enable: 1,
    city: '杭州',
    address: '西湖区云栖路 1 号',
    moduleId: '5101',
    opId: '5901',
    opName: '杭州公司',
  },
  {
    id: '1102',
    name: '江湾壹号',
    showName: '江湾壹号',
    tenantId: '11',
    enable: 1,
    city: '杭州',
    address: '钱塘区江湾大道 19 号',
    moduleId: '5102',
    opId: '5901',
    opName: '杭州公司',
  },
  {
    id: '1103',
    name: '望湖里（已清盘）',
    showName: '望湖里',
    tenantId: '11',
    enable: 0,
    city: '湖州',
    address: '南太湖新区望湖路 7 号',
    moduleId: '5103',
    opId: '5902',
    opName: '湖州公司',
  },
  // Opened last.
  {
    id: '1104',
    name: '溪山云起',
    showName: '溪山云起',
    tenantId: '11',
    enable: 1,
    city: '杭州',
    address: '余杭区溪山路 5 号',
    moduleId: '5104',
    opId: '5901',
    opName: '杭州公司',
  },
  {
    id: '1201',
    name: '澜悦滨江门诊',
    showName: '滨江门诊',
    tenantId: '12',
    enable: 1,
    city: '杭州',
    address: '滨江区江晖路 366 号',
    moduleId: '5201',
    opId: '5911',
    opName: '华东区',
  },
  {
    id: '1202',
    name: '澜悦西湖门诊',
    showName: '西湖门诊',
    tenantId: '12',
    enable: 1,
    city: '杭州',
    address: '西湖区文三路 120 号',
    moduleId: '5202',
    opId: '5911',
    opName: '华东区',
  },
]

/**
 * Order matters within a project: `people.teamIdIn` falls back to the first team listed for it.
 * Somebody of team 1501 who also works in 1102 counts there as one of 1503, and moving 1505 ahead
 * of it would change that. Projects without a team, such as 1104, give an empty id.
 */
export const teams: Team[] = [
  { id: '1501', name: '销售一组', estateId: '1101', leaderId: '9011' },
  { id: '1502', name: '销售二组', estateId: '1101', leaderId: '9012' },
  { id: '1503', name: '江湾一组', estateId: '1102', leaderId: '9031' },
  { id: '1504', name: '咨询组', estateId: '1201', leaderId: '9041' },
  { id: '1505', name: '案场一组', estateId: '1102', leaderId: '9064' },
  { id: '1506', name: '渠道组', estateId: '1102', leaderId: '9065' },
]

/**
 * Gives undefined for an unknown id, such as the tenant of an account that has none, so callers
 * have to handle that.
 */
export const tenantOf = (id: string) => tenants.find(tenant => tenant.id === id)
/**
 * `people.ts` calls this during its own loading, so `estates` has to be filled by then; the import
 * order sees to that.
 */
export const estateOf = (id: string) => estates.find(estate => estate.id === id)
/**
 * Includes projects that are switched off: for '11' it returns 1101, 1102, 1103 and 1104, although
 * 1103 has `enable: 0`. An unknown tenant gives an empty list.
 */
export const estatesOf = (tenantId: string) => estates.filter(estate => estate.tenantId === tenantId)
/**
 * Accepts a number or a string, so 51 and '51' both find tenant '11'. A missing value becomes the
 * text 'undefined' and matches no tenant.
 */
export const tenantOfModule = (moduleId: unknown) =>
  tenants.find(tenant => tenant.moduleId === String(moduleId))
/**
 * Tenants and projects have separate module ids, so the two lookups can't stand in for each other:
 * 5102 finds project '1102' here, while a tenant's 51 finds nothing.
 */
export const estateOfModule = (moduleId: unknown) =>
  estates.find(estate => estate.moduleId === String(moduleId))

/** Only 江湾壹号 keeps its customers in the sales module; elsewhere the app's own pages edit them. */
export const usesSalesModule = (estateId: string) => estateId === '1102'
