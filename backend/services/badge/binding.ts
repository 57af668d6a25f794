/*
 * Ties badges and back panels to users by writing the user's id on the device. A badge takes
 * several calls: touching it answers with a status and changes nothing, unbinding clears its
 * wearer, and binding gives it to the user once their name matches. The takenOver set links these
 * calls: unbinding adds the badge, binding removes it, and the detail call reads it in between. A
 * back panel is checked and assigned in a single call.
 */
import { deviceRow } from '#backend/records/deviceRecords'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'

/** Badges that were taken over and are not bound again yet: their new wearer confirms their own name. */
const takenOver = keep('badges taken over', () => new Set<string>())

/**
 * The project named in the body has to be the session's, but the badge's own project is not
 * compared here, because the touch call answers that case with a status. A device of another kind
 * is refused like an unknown number.
 */
function requireBadge({ body, session, world }: Call) {
  if (String(body.estateId) !== session.estateId) refuse('400', '参数不完整')
  const device = world.devices.byNumber(body.deviceNo)
  return device?.kind === 'badge' ? device : refuse('404', '未找到该工牌，请核对设备编号')
}

function requireBindable(call: Call) {
  const badge = requireBadge(call)
  if (badge.isExpired) refuse('400', '该工牌的服务已到期')
  if (badge.estateId !== call.session.estateId) refuse('400', '该工牌不属于当前项目')
  return badge
}

export default defineService({
  'POST /saas/device/touch/to/touch/bind': call => {
    const { user, session, world } = call
    // Expired badges and those of other projects have to get through to the answers below, so
    // requireBindable would refuse too early here.
    const { isExpired, estateId, userId } = requireBadge(call)
    const { tenantId, name } = world.estateOf(estateId)!
    if (isExpired) return { deviceStatus: 400, message: '该工牌的服务已到期，请联系项目管理员续费' }
    if (estateId !== session.estateId)
      return { deviceStatus: 420, message: `该工牌属于项目“${name}”`, tenantId, estateId }
    if (userId === user.id) return { deviceStatus: 460, message: '你已绑定该工牌' }
    if (userId) return { deviceStatus: 430, message: `该工牌已被${world.people.find(userId)?.name}绑定` }
    // The badge is free at this point: 450 says that the user already has a device, 440 that they
    // have none.
    return { deviceStatus: world.devices.ofUser(user.id) ? 450 : 440, message: '' }
  },

  'POST /saas/device/detail/info': call => {
    const badge = requireBadge(call)
    const { id, name } = call.user
    // While the badge counts as taken over, the name is masked after its first character, so a
    // name of three characters shows one and two asterisks.
    const hasCompletion = takenOver.has(badge.sn) ? 1 : 0
    return {
      deviceNo: badge.sn,
      deviceCategoryName: deviceRow(badge).deviceCategoryName,
      userId: id,
      userName: hasCompletion ? name[0] + '*'.repeat(name.length - 1) : name,
      hasCompletion,
      hasInterflow: badge.userId ? badge.hasInterflow : 1,
    }
  },

  'POST /saas/device/unbind/info': call => {
    const badge = requireBindable(call)
    Object.assign(badge, { userId: '', personalConfig: '' })
    // The mark stays until the bind call succeeds, so a refused attempt to bind leaves it in
    // place.
    takenOver.add(badge.sn)
  },

  'POST /saas/device/bind/info': call => {
    const { body, user, world } = call
    const badge = requireBindable(call)
    if (badge.userId && badge.userId !== user.id) refuse('400', '该工牌已被他人绑定')
    if (body.userName !== user.name) refuse('400', '姓名与当前账号不一致')
    // The user's earlier badges are released in all projects. If this badge is already theirs it
    // is cleared too, so the assignment has to come after the loop.
    for (const worn of world.devices.all)
      if (worn.kind === 'badge' && worn.userId === user.id) worn.userId = ''
    Object.assign(badge, { userId: user.id, hasInterflow: Number(body.hasInterflow) === 1 ? 1 : 0 })
    takenOver.delete(badge.sn)
  },

  'GET /ai-voice/app/virtually/visit/v2/has/minglue': ({ query, world }) => {
    const device = world.devices.byNumber(query.deviceNo)
    return !!device && world.devices.supportsInterflow(device)
  },

  /** A free back panel of the project goes to the user who checks it, in place of their earlier one. */
  'POST /saas/device/info/check': ({ body, user, session, world }) => {
    const panel = world.devices.byNumber(body.deviceNo)
    if (panel?.kind !== 'backPanel') return { deviceStatus: 'UNKNOWN', message: '该背板尚未登记' }
    // The tenant is compared before the project, since a panel of another tenant would fail the
    // project check as well and get the less exact answer.
    if (world.estateOf(panel.estateId)?.tenantId !== session.tenantId)
      return { deviceStatus: 'DIFFERENT_TENANT' }
    if (panel.estateId !== String(body.estateId)) return { deviceStatus: 'DIFFERENT_ESTATE' }
    if (panel.userId && panel.userId !== user.id)
      return { deviceStatus: 'BOUND', message: `该背板已被${world.people.find(panel.userId)?.name}绑定` }
    // Unlike badges, back panels are released just within the panel's own project, so a user can
    // keep one in each. The loop has to run before the assignment, or it would clear the new panel
    // again.
    for (const worn of world.devices.all)
      if (worn.kind === 'backPanel' && worn.userId === user.id && worn.estateId === panel.estateId)
        worn.userId = ''
    panel.userId = user.id
    return { deviceStatus: 'SUCCESS' }
  },
})
