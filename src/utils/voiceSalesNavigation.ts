/** Which page moves would leave a running voice sales session behind. */
const staffDetailPage = 'qvapp-sales-center/pages/staff/detail/index'

const sessionPages = [
  staffDetailPage,
  'qvapp-customer/detail/index',
  'qvapp-sales-center/pages/staff/voice-records/index',
  'qvapp-sales-center/pages/staff/voice-detail/index',
  'qvapp-sales-center/pages/staff/compare/index',
  'qvapp-sales-center/pages/staff/summary-history/index',
  'pages/voice-detail/index',
]

const restrictedNavigationMethods = ['navigateTo', 'redirectTo', 'reLaunch']

const normalizeRoutePath = (route = '') => route.split('?')[0].replace(/^\//, '')

const isStaffDetailRoute = (route?: string) => normalizeRoutePath(route) === staffDetailPage

/** Pages that belong to the review of a staff member. */
export function voiceSalesAllowedPages(route?: string): boolean {
  const path = normalizeRoutePath(route)
  return sessionPages.includes(path) || path.startsWith('qvapp-quantum/dataDetail/')
}

/** While a session restricts navigation: would this move leave its staff page or open it anew? */
export const leavesSession = (currentRoute: string, method: string, url?: string) =>
  method === 'navigateBack'
    ? isStaffDetailRoute(currentRoute)
    : restrictedNavigationMethods.includes(method) && isStaffDetailRoute(url)
