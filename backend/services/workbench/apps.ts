import { keep } from '#backend/server/kept'
import { type Call, defineService } from '#backend/server/service'
import { estateOf, tenantOf, usesSalesModule } from '#backend/world/organisation'

const appNames = {
  workbench: '工作台',
  APP_CUSTOMER: '客户',
  APP_GP: '工牌',
  LUNEX_GP: '工牌',
  APP_DATA: '数据',
  APP_MESSAGE: '消息',
  APP_STAFF: '员工',
  APP_VPK: '盘客',
  APP_FOLLOW: '跟进',
  APP_KL: '客流',
  APP_VRZ: 'Vorane+',
  APP_RESOURCES: '知识库',
  APP_VUREDIR: '经营看板',
  APP_CONTACTS: '通讯录',
  APP_VZH: '转化',
}

/** The second edition has a badge line of its own. */
const badgeOf = (estateId: string) =>
  tenantOf(estateOf(estateId)?.tenantId ?? '')?.industryIdentifier === 1 ? 'LUNEX_GP' : 'APP_GP'

/** The app has no picture of its own for this one. */
const icons: Record<string, { type: number; url: string }[]> = {
  workbench: [
    { type: 1, url: '/oss/tabbar/workbench.png' },
    { type: 2, url: '/oss/tabbar/workbench-active.png' },
  ],
}

/** Desk and channel staff receive no customers, so these would have nothing to show to them. */
const forSales = ['APP_GP', 'LUNEX_GP', 'APP_STAFF', 'APP_VPK', 'APP_FOLLOW']
const sells = ({ world, user }: Call, estateId: string) =>
  world.people.manages(user, estateId) || user.roles[estateId] === 'consultant'

/** What most people of a role keep at hand. */
function usualTabs(call: Call) {
  const { world, user, session } = call
  const own = world.people.manages(user, session.estateId) ? 'APP_DATA' : badgeOf(session.estateId)
  const third = sells(call, session.estateId) ? own : 'APP_RESOURCES'
  return ['workbench', 'APP_CUSTOMER', third, 'APP_MESSAGE'].map((code, sort) => ({ code, sort }))
}

const tabs = keep('tab choices', () => new Map<string, { code: string; sort: number }[]>())

export default defineService({
  'GET /saas/v2/estate/app/list': call => {
    const estateId = call.query.estateId || call.session.estateId
    const badge = badgeOf(estateId)
    const foreign = [badge === 'APP_GP' ? 'LUNEX_GP' : 'APP_GP']
    if (!usesSalesModule(estateId)) foreign.push('APP_VRZ')
    if (!sells(call, estateId)) foreign.push(...forSales)
    // The clinics have no cameras.
    if (estateOf(estateId)?.tenantId === '12') foreign.push('APP_KL')
    return Object.entries(appNames)
      .filter(([code]) => !foreign.includes(code))
      .map(([code, name]) => ({ code, name, appIcons: icons[code] ?? [] }))
  },
  'GET /saas/app-user-nav-cfg': call => ({ appSortCfgs: tabs.get(call.user.id) ?? usualTabs(call) }),
  'POST /saas/app-user-nav-cfg': ({ user, body }) => void tabs.set(user.id, body.appSortCfgs ?? []),
})
