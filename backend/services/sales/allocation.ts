/** Who follows a customer or clue: assigning, grabbing, and moves between the stages. */
import { byTeam } from '#backend/records/desk/duty'
import {
  managesCustomers,
  requireOpportunity,
  requireVisibleOpportunity,
} from '#backend/records/sales/access'
import { jointGroupRecord } from '#backend/records/sales/customerCard'
import { type Call, defineService, refuse } from '#backend/server/service'
import { type Person, people } from '#backend/world/people'
import { estateClues } from '#backend/world/sales/estateClues'
import { jointGroups } from '#backend/world/sales/jointGroups'
import { opportunities, type Opportunity } from '#backend/world/sales/opportunities'

function requireManager(call: Call) {
  if (!managesCustomers(call)) refuse('403', '暂无分配权限')
}

/**
 * Keeps the order and any repeats of the ids, as the callers deal out work by position. One
 * unknown id refuses the whole request, and ids are compared as strings.
 */
function requireConsultants({ session }: Call, saleIds: unknown[] = []): Person[] {
  const consultants = people.consultants(session.estateId)
  if (!saleIds.length) refuse('400', '请选择置业顾问')
  return saleIds.map(
    id => consultants.find(one => one.saleId === String(id)) ?? refuse('400', '置业顾问不存在'),
  )
}

/**
 * When no sales are sent this passes undefined, which becomes an empty list and is refused.
 */
const consultantsIn = (call: Call) =>
  requireConsultants(
    call,
    call.body.sales?.map((sale: { saleId: string }) => sale.saleId),
  )

/** The asked customers, each with their whole joint group, and each group once. */
function requireGroups(call: Call, require = requireOpportunity): Opportunity[][] {
  // The access check is a parameter, so that change-phase can use the one for visible customers.
  const oppIds: unknown[] = call.body.oppIds ?? []
  if (!oppIds.length) refuse('400', '请选择客户')
  const groups = oppIds.map(id => jointGroups.membersWith(require(call, id).customer))
  // The group's first member is the map key, so asking for two members of one group gives that
  // group once. This relies on membersWith starting with the same member for both.
  return [...new Map(groups.map(members => [members[0], members.map(opportunities.of)])).values()]
}

/**
 * Groups are dealt out in turn and never split: with two consultants, groups 1, 3 and 5 go to the
 * first and 2 and 4 to the second. Everyone is looked up before the first assignment, so a refusal
 * changes nothing.
 */
function assign(call: Call) {
  requireManager(call)
  const consultants = consultantsIn(call)
  requireGroups(call).forEach((members, at) => {
    for (const one of members)
      opportunities.assign(one, consultants[at % consultants.length].id, '管理员分配')
  })
}

export default defineService({
  'GET /api/v3/get-team-people': ({ query, session }) => {
    if (!session.estateId) refuse('400', '请先选择项目')
    const key = query.searchKey ?? ''
    // An empty key is part of every name, so it lists all consultants.
    const found = people
      .consultants(session.estateId)
      .filter(one => one.name.includes(key) || one.phone.includes(key))
    const members = found.map(({ saleId, name, phone, avatar }) => ({
      saleId,
      name,
      phone,
      avatar: avatar.url,
    }))
    return byTeam(session.estateId, members)
  },
  'GET /vazaviv-crm/crm/joint/group/get': call =>
    jointGroupRecord(requireOpportunity(call, call.query.oppId).customer),
  'POST /vazaviv-crm/crm/customer-center/app/v1/assign': assign,
  'POST /vazaviv-crm/crm/customer-center/app/v1/batch-assign': assign,
  'POST /vazaviv-crm/crm/customer-center/app/v2/client-batch-assign': assign,
  'POST /vazaviv-crm/estate-clue/v1/client-batch-assign': call => {
    requireManager(call)
    const consultants = requireConsultants(call, call.body.saleIds)
    const ids: unknown[] = call.body.estateClueIds ?? []
    if (!ids.length) refuse('400', '请选择线索')
    // The first pass finds every clue before the second assigns any, so one unknown id leaves them
    // all unchanged. Clues are dealt out singly, in turn.
    ids
      .map(id => estateClues.find(call.session.estateId, id) ?? refuse('C1300001', '线索不存在'))
      .forEach((clue, at) => estateClues.assign(clue, consultants[at % consultants.length].id))
  },
  'POST /vazaviv-crm/crm/com/v1/assign': call => {
    // Only the first consultant sent counts, and it must be the caller.
    const [consultant] = consultantsIn(call)
    if (consultant.saleId !== call.user.saleId) refuse('403', '只能为自己抢客')
    const members = requireGroups(call).flat()
    // One member already at stage 1 blocks the whole group, which would otherwise end up with two
    // consultants.
    if (members.some(one => opportunities.stageOf(one) === 1)) refuse('400', '该客户已被其他顾问抢走')
    for (const one of members) opportunities.assign(one, consultant.id, '公客池抢客')
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/change-phase': call => {
    // Stage 0 is the public pool and 2 the dustbin. Both must arrive as numbers, since includes
    // does not convert text.
    const { cusStage, recyclingType: way = '手动移入', backReasonDetail: reason = '' } = call.body
    if (![0, 2].includes(cusStage)) refuse('400', '不支持的客户阶段')
    const members = requireGroups(call, requireVisibleOpportunity).flat()
    // All checks cover the whole joint groups before anything moves, so a single closed deal or a
    // member already there stops the request.
    if (members.some(one => one.customer.dealStatus > 1)) refuse('400', '已成交的客户不能移出')
    if (members.some(one => opportunities.stageOf(one) === cusStage))
      refuse('400', cusStage ? '该客户已在垃圾箱中' : '该客户已在公客池中')
    // Only a move to the pool is given the user, way and reason, which back-reason-log reads
    // later.
    for (const one of members)
      if (cusStage === 2) opportunities.moveToDustbin(one)
      else opportunities.moveToPool(one, { userId: call.user.id, way, reason })
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/back-reason-log': call => {
    const { poolMoves } = requireVisibleOpportunity(call, call.query.oppId)
    // The last entry is the latest move shown. A customer that was never moved gives undefined,
    // and the handler returns that instead of a record.
    const move = poolMoves.at(-1)
    const consultant = people.find(move?.saleUserId)
    return (
      move && {
        saleName: consultant?.name ?? '',
        salePhone: consultant?.phone ?? '',
        backTime: move.time,
        backCount: poolMoves.length,
        prodName: people.find(move.userId)?.name ?? '系统',
        backReason: move.way,
        backReasonDetail: move.reason,
      }
    )
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/exemption-reason-log': call => {
    // Without an exemption the answer is undefined; one whose user is not found is shown as made
    // by the system.
    const { exemption } = requireVisibleOpportunity(call, call.query.oppId)
    return (
      exemption && {
        opTime: exemption.time,
        prodName: people.find(exemption.userId)?.name ?? '系统',
        exemptionLateExplain: exemption.reason,
      }
    )
  },
})
