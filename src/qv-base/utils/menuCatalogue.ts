/** The applications that the app knows: the page that each opens, its label, icons and tab behaviour. */
export interface MenuItem {
  /**
   * Names the menu inside the app, in the stored tab ids and for red dots. It often differs from
   * the code: APP_DATA has the id quantumData.
   */
  id: string
  /** The code of the server's application list. */
  code: string
  /**
   * Starts with a slash; lookups compare it as a whole.
   */
  pagePath: string
  visible: boolean
  /**
   * The packaged label. buildTabMenus puts the server's name in its place for the primary app.
   */
  text: string
  /** "popup" opens the "more" panel in place of a page. */
  contentType: 'page' | 'popup'
  /** "subApplication" is the second module: never the first tab. */
  pageType: 'application' | 'subApplication' | 'platform' | 'system'
  /**
   * Has three states: a tag, the empty text by default, or no such property at all.
   */
  customerTag?: string
  /**
   * A path inside the package, or the server's address once mergeMenuIcons has found one.
   */
  iconPath: string
  selectedIconPath: string
  /** The packaged icons, for when the server's don't load. */
  fallbackIconPath?: string
  fallbackSelectedIconPath?: string
}

/**
 * The fields are told apart by position alone. Most are plain strings, so the compiler does not
 * notice two swapped ones, such as the normal and the selected icon.
 */
type Row = [
  id: string,
  pagePath: string,
  text: string,
  pageType: MenuItem['pageType'],
  icon: string,
  selectedIcon: string,
  others?: Partial<MenuItem>,
]

/**
 * The undefined must be spelled out: it overrides the empty default in menuItem, which then
 * removes the property.
 */
const noTag = { customerTag: undefined }

/**
 * The keys are compared with the codes of the server's list, and a code without a row here gets no
 * menu. The order of rows does not decide the order of tabs, which follows the server's list. The
 * row for "more" is added by buildTabMenus itself.
 */
const rows = {
  APP_CUSTOMER: [
    'customerCenter',
    '/qvapp-customer/customer/index',
    '客户',
    'application',
    'customer@2x.png',
    'customer-active@2x.png',
  ],
  APP_STAFF: [
    'staffCenter',
    '/qvapp-sales-center/pages/staff/index',
    '员工',
    'application',
    'staff.svg',
    'staff-active.svg',
  ],
  APP_VPK: [
    'customerTrim',
    '/qvapp-beta/customerTrim/index',
    '盘客',
    'application',
    'panke@2x.png',
    'panke-active@2x.png',
  ],
  APP_GP: [
    'card',
    '/qvapp-aicard/aiCard/cardList',
    '工牌',
    'application',
    'card@2x.png',
    'card-active@2x.png',
  ],
  LUNEX_GP: [
    'LUNEX_GP',
    '/qvapp-lunex-card/pages/card-list/index',
    'Lunex工牌',
    'application',
    'card@2x.png',
    'card-active@2x.png',
  ],
  APP_FOLLOW: [
    'follow',
    '/qvapp-follow/follow/follow',
    '跟进',
    'application',
    'follow@2x.png',
    'follow-active@2x.png',
  ],
  APP_KL: [
    'flow',
    '/qvapp-flow/flow/index',
    'zu',
    'application',
    'flow-icon@2x.png',
    'flow-icon-active@2x.png',
  ],
  APP_VRZ: [
    'vrz',
    '/vorenza/basePage/index',
    'Vorane+',
    'subApplication',
    'vrz@2x.png',
    'vrz-active@2x.png',
    { customerTag: 'vrz' },
  ],
  APP_MESSAGE: [
    'message',
    '/pages/message/index',
    '消息',
    'platform',
    'message@2x.png',
    'message-active@2x.png',
  ],
  APP_RESOURCES: [
    'resources',
    '/qvapp-resources/resources/index',
    '知识库',
    'application',
    'nav-ziyuan_default@2x.png',
    'nav-ziyuan_select@2x.png',
    noTag,
  ],
  APP_DATA: [
    'quantumData',
    '/qvapp-quantum/index',
    '数据',
    'application',
    'quantum-icon@2x.png',
    'quantum_select@2x.png',
  ],
  APP_VUREDIR: [
    'vuredir',
    '/qvapp-vuredir/index',
    'raROD',
    'application',
    'vuredir_default.png',
    'vuredir_select.png',
  ],
  APP_CONTACTS: [
    'addressBook',
    '/pages/addressBook/index',
    '通讯录',
    'platform',
    'address@2x.png',
    'address-active@2x.png',
    noTag,
  ],
  workbench: [
    'workbench',
    '/pages/workbench/index',
    '工作台',
    'system',
    'message@2x.png',
    'message-active@2x.png',
  ],
  APP_LEARNING: [
    'APP_LEARNING',
    '/qvapp-learning/index/index',
    '学院',
    'system',
    'learning@2x.png',
    'learning-active@2x.png',
  ],
  APP_VZH: ['APP_VZH', '/qvapp-vzh/index/index', '转化', 'system', 'vzh@2x.png', 'vzh-active@2x.png'],
  more: [
    'more',
    '/pages/more/index',
    '更多',
    'system',
    'more@2x.png',
    'more-active@2x.png',
    { contentType: 'popup' },
  ],
} satisfies Record<string, Row>

/**
 * Works because satisfies checks the rows without widening their keys to string.
 */
export type MenuCode = keyof typeof rows

const icon = (name: string) => `/static/tabbar/${name}`

function menuItem(code: string, [id, pagePath, text, pageType, normal, selected, others]: Row): MenuItem {
  const item: MenuItem = {
    id,
    code,
    pagePath,
    visible: true,
    text,
    contentType: 'page',
    pageType,
    customerTag: '',
    iconPath: icon(normal),
    selectedIconPath: icon(selected),
    ...others,
  }
  // A property set to undefined would still be listed among the keys and be copied by a spread.
  if (item.customerTag === undefined) delete item.customerTag
  return item
}

/**
 * Built once at load, and its items are shared by all readers. buildTabMenus therefore copies an
 * item before setting its icons and text, but hands out "more" itself, so a change to that one
 * would show everywhere. The cast restores the key names that Object.fromEntries loses.
 */
export const menuCatalogue = Object.fromEntries(
  Object.entries(rows).map(([code, row]) => [code, menuItem(code, row as Row)]),
) as Record<MenuCode, MenuItem>
