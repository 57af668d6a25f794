/** The pages that the app may ask for by a key, for each role. */
import type { ClientBtnPermit } from '../api/account'

export interface PageEnumRoute {
  pageType: 'tabbar' | 'page'
  /** Empty: the role has the key but no page for it. */
  url: string
  /** One granted flag suffices; an empty list always allows. */
  authKey: (keyof ClientBtnPermit)[]
  /** Stored as "tabParams" for the tab page to read. */
  params?: { defaultActiveTabId: number }
}

type AuthKey = PageEnumRoute['authKey']

const page = (url: string, authKey: AuthKey = []): PageEnumRoute => ({ pageType: 'page', url, authKey })
const tab = (url: string, authKey: AuthKey = [], defaultActiveTabId?: number): PageEnumRoute => ({
  pageType: 'tabbar',
  url,
  authKey,
  ...(defaultActiveTabId && { params: { defaultActiveTabId } }),
})

const pages = '/qvapp-vrz/qvappPage/pages'
const manager = '/qvapp-vrz/qvappPage/managerpages'
const desk = '/qvapp-reception/receptionPages'
const mayAdd: AuthKey = ['expansionCusEntryFlag', 'callCusEntryFlag']
const overdueList = (type: string) => ({ ZYGW: page(`${pages}/customer/overdueList?overdueType=${type}`) })
const managerList = (type: number) => ({ XSJL: page(`${manager}/managerList/index?type=${type}`) })

export const pageEnumRoutes: Record<string, Record<string, PageEnumRoute | undefined> | undefined> = {
  houseManage: {
    TDJL: tab(`${pages}/houseSource/index`),
    ZYGW: tab(`${pages}/salesControl/consultant`),
    XSJL: tab(`${manager}/salesControl/index`),
  },
  addCustomer: {
    TDJL: page('', mayAdd),
    ZYGW: page(`${pages}/clienteleEdit/index?type=add`, mayAdd),
    XSJL: page(`${manager}/clienteleEdit/index?type=add`, mayAdd),
  },
  customerLeads: {
    TDJL: tab(''),
    ZYGW: tab(`${pages}/customer/index`, ['estateClueFlag'], 1),
    XSJL: tab(`${manager}/customer/index`, [], 1),
  },
  publicCustomer: {
    TDJL: tab(`${manager}/managerList/teamList`, ['publicCusFlag'], 1),
    ZYGW: tab(`${pages}/customer/index`, ['publicCusFlag'], 3),
    ...managerList(0),
  },
  signByCode: { ZYGW: page(`${pages}/codeToCheckIn/index`) },
  aiCard: { ZYGW: page(`${pages}/aiCard/preview`) },
  expireCustomer: overdueList('futureOverdue'),
  recycledCustomer: overdueList('overdue'),
  followedCustomer: overdueList('follow'),
  waitingCustomer: { ZYGW: page(`${pages}/visitorOrder/consultant?idType=1`, ['startReceiveFlag']) },
  overdueCustomer: managerList(4),
  avoidOverdueCustomers: managerList(5),
  dispensedCustomer: managerList(3),
  followedUpCustomer: managerList(1),
  dumpsterCustomer: managerList(2),
  visitorRegister: { ZKY: tab(`${desk}/visitorRegister/index`) },
  visitorOrder: { ZKY: tab(`${desk}/visitorOrder/reception`) },
}

/** The page of this key, when the role has one and may open it. */
export function findPermittedRoute(pageEnum: string, roleCode: string, permit: ClientBtnPermit | null) {
  const route = pageEnumRoutes[pageEnum]?.[roleCode]
  return route && (!route.authKey.length || route.authKey.some(flag => permit?.[flag])) ? route : undefined
}
