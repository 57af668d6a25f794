import { pageUrl } from '@/platform/pages'

const base = '/vorenza/qv-base/pages'
const deals = '/qvapp-vrz/qvappPage/pages/salesControl/transaction'

export const subAppRoutes = {
  entry: '/vorenza/basePage/index',
  expired: '/vorenza/basePage/index?sourceType=expired',
  login: `${base}/login/index`,
  sendCode: `${base}/sendCode/index`,
  resetPwd: `${base}/resetPwd/index`,
  tenantChoice: `${base}/estateChoose/index`,
  roleChoice: `${base}/estateChoose/switchRole`,
  estateChoice: `${base}/estateChoose/switchEstate`,
  mine: `${base}/mine/index`,
  messages: `${base}/messageCenter/messageDetail/index`,
  transactions: `${base}/messageCenter/transactions/index-unocss`,
  consultantHome: '/qvapp-vrz/qvappPage/pages/home/index',
  consultantCustomers: '/qvapp-vrz/qvappPage/pages/customer/index',
} as const

/** The application for a deal; a pledge (kind 40) has a page of its own. */
export const applicationUrl = (applyId: unknown, kind: unknown) =>
  pageUrl(`${deals}/${Number(kind) === 40 ? 'pre-unocss' : 'detail-unocss'}`, { applyId })

/** The pages that lead into a session, and so work without one. */
export const isSignInRoute = (route: string) =>
  /^\/?vorenza\/(?:basePage|qv-base\/pages\/(?:login|sendCode|resetPwd|noAuth|bindAccount|estateChoose))\//.test(
    route,
  )
