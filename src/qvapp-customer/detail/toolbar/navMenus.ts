import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { hasPermissionCode } from '@/utils/cardPermission'
import { isSalesUser } from '@/qv-base/utils/roles'
import { userScope } from '@/services/scopedStorage'
import { getCachedDetailMenus, setCachedDetailMenus } from '@/qvapp-customer/utils/storage'
import { append, DynamicMenuManager, hideTypes, insertAt, prepend, removeTypes } from './DynamicMenuManager'
import { ownMenus, type ToolbarMenu } from './menus'

/** What the toolbar knows of the user, the project and the customer. */
export interface MenuProcessContext {
  /** The list to start from; the store's own where there is none. */
  navMenus?: ToolbarMenu[]
  permissionCodes: string[]
  /** The user may hold guided reviews. */
  hasSop: boolean
  isNlpModel: boolean
  /** The server arranges the toolbar. */
  hasToolbarConfig: boolean
  /** The server's cards for this customer. */
  dynamicMenus: ToolbarMenu[]
  /** Whether there is a message to send to the customer. */
  sendSmsMenu: boolean
  hasVorenzaPermission?: boolean
}

const vorenzaTypes = ownMenus.vorenza.map(({ type }) => type)
const insertThird = insertAt(2)
const worksInVorenza = (context: MenuProcessContext) => !!context.hasVorenzaPermission && isSalesUser()

const makeManager = () =>
  new DynamicMenuManager<MenuProcessContext>()
    .registerProvider('sms', {
      shouldApply: ({ sendSmsMenu }) => sendSmsMenu === true,
      getMenus: () => ownMenus.sendSms,
    })
    .registerStrategy('sms', insertThird)
    .registerProvider('nlp-filter', {
      shouldApply: ({ hasToolbarConfig, isNlpModel }) => !hasToolbarConfig && !isNlpModel,
      getMenus: () => [],
    })
    .registerStrategy('nlp-filter', removeTypes('lyrics', 'customerPainPoint', 'customer-pain-point'))
    .registerProvider('vorenza', { shouldApply: worksInVorenza, getMenus: () => ownMenus.vorenza })
    .registerStrategy('vorenza', (list, menus) => insertThird(hideTypes('plate', 'bind')(list, menus), menus))
    .registerProvider('sop', { shouldApply: ({ hasSop }) => hasSop, getMenus: () => ownMenus.sop })
    .registerStrategy('sop', append)
    .registerProvider('dynamic-cards', {
      shouldApply: ({ dynamicMenus }) => dynamicMenus.length > 0,
      getMenus: ({ dynamicMenus }) => dynamicMenus.map(menu => ({ ...menu, isDynamic: true })),
    })
    .registerStrategy('dynamic-cards', prepend)

/** Cards, and all menus with an address, come from the server: only those that it still sends stay. */
function withoutOutdated(list: readonly ToolbarMenu[], dynamicMenus: readonly ToolbarMenu[]) {
  const current = new Set(dynamicMenus.flatMap(({ type, id = type }) => [type, String(id)]))
  const isCurrent = ({ type, id = type }: ToolbarMenu) => current.has(type) || current.has(String(id))
  return list.filter(menu => (!menu.url && !menu.isDynamic) || isCurrent(menu))
}

/** The toolbar's menus, kept while the app runs: the next customer's page starts from them. */
export const navMenus = defineStore('navMenus', {
  state: () => ({
    detailNavMenus: [] as ToolbarMenu[],
    /** The user and project that the list belongs to. */
    scope: '',
    dynamicMenuManager: undefined as DynamicMenuManager<MenuProcessContext> | undefined,
  }),
  getters: {
    visibleMenus: state => state.detailNavMenus.filter(({ hidden }) => !hidden),
  },
  actions: {
    initDynamicMenuManager() {
      return (this.dynamicMenuManager ??= markRaw(makeManager()))
    },
    keep(menus: ToolbarMenu[]) {
      this.detailNavMenus = menus
      this.scope = userScope()
      return menus
    },
    getNavMenus(): ToolbarMenu[] {
      const isOwn = this.scope === userScope()
      return isOwn && this.detailNavMenus.length ? this.detailNavMenus : this.keep(getCachedDetailMenus())
    },
    updateNavMenus(menus: ToolbarMenu[]) {
      setCachedDetailMenus(this.keep(Array.isArray(menus) ? menus : []))
    },
    async processNavMenus(given: MenuProcessContext): Promise<ToolbarMenu[]> {
      const context = {
        ...given,
        hasVorenzaPermission: hasPermissionCode(given.permissionCodes, 'app:cus:vorane'),
      }
      const gone = [
        ...(worksInVorenza(context) ? [] : vorenzaTypes),
        ...(context.sendSmsMenu ? [] : [ownMenus.sendSms.type]),
      ]
      const base = withoutOutdated(given.navMenus ?? this.getNavMenus(), given.dynamicMenus)
      const list = removeTypes(...gone)(base, [])
      return this.keep(await this.initDynamicMenuManager().processDynamicMenus(list, context))
    },
  },
})
