/** A user's messages in the sales module, derived from what has happened to customers, deals and applications. */
import { keep } from '../server/kept'
import type { Call } from '../server/service'
import { day, stamp } from '../world/time'
import { moduleRoleOf } from './moduleSession'

/**
 * Each entry is the user's id, a space and the message's id. announceDecision takes the entries
 * apart by that space, so the format must stay the same in both places.
 */
const readIds = keep('module messages read', () => new Set<string>())
export const markRead = ({ user }: Call, sendId: unknown) => void readIds.add(`${user.id} ${sendId}`)

/** A decision on an application is news to everyone but the person who made it. */
export function announceDecision({ user }: Call, applicationId: string) {
  // The spaces make both ids match whole: application 7 looks for " 57" and so leaves message 157
  // alone. Deleting from a set while looping over it is well defined. The message turns unread
  // again only if it is recent enough for readFlagOf.
  for (const key of readIds)
    if (key.endsWith(` 5${applicationId}`) && !key.startsWith(`${user.id} `)) readIds.delete(key)
}

/** What is older than three days has been read. */
const readFlagOf = ({ user }: Call, sendId: string, time: string) =>
  Number(time < stamp(Date.now() - 3 * day) || readIds.has(`${user.id} ${sendId}`))

/**
 * Comparing as text gives the order in time because the stamps sort alphabetically.
 */
const newestFirst = (a: { sendTime: string }, b: { sendTime: string }) => b.sendTime.localeCompare(a.sendTime)
/**
 * Depends on the role chosen in the session, so the same person may see more or less after
 * switching roles.
 */
const seesAll = (call: Call) => ['XSJL', 'other'].includes(moduleRoleOf(call))

export const dealWords = { 40: '认筹', 50: '认购', 60: '签约' }
/**
 * The leading digit keeps kinds of messages apart in the read marks: 4 for good news, 5 for
 * applications, 11 to 13 for customers.
 */
export const goodNewsId = (dealId: string) => `4${dealId}`

/**
 * Messages are computed afresh on each call and only the read marks are stored, so an id must come
 * out the same each time for its event.
 */
export function messagesOf(call: Call) {
  const { world, user, session } = call
  const since = stamp(Date.now() - 45 * day)
  const nameOf = (userId: string) => world.people.find(userId)?.name ?? ''
  const message = (
    sendId: string,
    sendTrigger: number,
    sendTime: string,
    sendTitle: string,
    sendMsg: string,
    appJumpUrl = '',
  ) => ({
    sendId,
    sendTrigger,
    sendTime,
    sendTitle,
    sendMsg,
    appJumpUrl,
    readFlag: readFlagOf(call, sendId, sendTime),
  })

  // Yields up to three messages for each opportunity. Conditions that fail leave falsy entries,
  // which the last step removes.
  const aboutCustomers = world.sales.opportunities
    .ofEstate(session.estateId)
    .flatMap(({ customer, assignTime, poolMoves }) => {
      const { name, oppId, cusId, consultantId, visitCount, lastVisitTime } = customer
      const detail = `/qvapp-vrz/qvappPage/pages/customer/customerCluesDetail/index?oppId=${oppId}&cusId=${cusId}`
      const isOwn = consultantId === user.id
      // Only the latest move to the pool is reported; it is undefined when there was none.
      const taken = poolMoves.at(-1)
      // Each id ends in something that changes when the event recurs, so a repeat is unread:
      // opportunity 8 gives 1283 on the third visit and 1284 on the fourth. A withdrawal is
      // matched by the consultant in the move, since the customer may no longer be theirs.
      return [
        isOwn &&
          assignTime &&
          message(
            `11${oppId}${assignTime.replace(/\D/g, '')}`,
            1001,
            assignTime,
            '新客户分配',
            `客户${name}已分配给你，请及时跟进。`,
            detail,
          ),
        (isOwn || (consultantId && seesAll(call))) &&
          visitCount > 1 &&
          message(
            `12${oppId}${visitCount}`,
            1002,
            lastVisitTime,
            '客户复访',
            `客户${name}第${visitCount}次到访，由${nameOf(consultantId)}接待。`,
            detail,
          ),
        taken &&
          (taken.saleUserId === user.id || seesAll(call)) &&
          message(
            `13${oppId}${poolMoves.length}`,
            1003,
            taken.time,
            '客户已回收',
            `${nameOf(taken.saleUserId)}的客户${name}已回收至公共池。`,
          ),
      ]
    })
  // Not filtered by user: everyone in the project gets the good news. Deals of kind 40 are left
  // out; 50 maps to trigger 4007 and the rest to 4008.
  const goodNews = world.sales.deals
    .ofEstate(session.estateId)
    .filter(deal => deal.kind !== 40)
    .map(({ id, kind, time, consultantId, house }) =>
      message(
        goodNewsId(id),
        kind === 50 ? 4007 : 4008,
        time,
        `${dealWords[kind]}喜报`,
        `恭喜${nameOf(consultantId)}成功${dealWords[kind]}${house.fullName}！`,
      ),
    )
  // Dates beyond the 45 days fall out here, together with the falsy entries.
  return [...aboutCustomers, ...goodNews]
    .flatMap(one => (one && one.sendTime > since ? [one] : []))
    .sort(newestFirst)
}

/** A manager is told of applications and withdrawals; a consultant of the state of their own. */
const approvalTriggers = { manager: [4002, 4002, 4002, 4005], consultant: [4001, 4003, 4004, 4001] }

/**
 * The status is the index into the trigger lists: status 2 gives 4002 to those who see everything
 * and 4004 to a consultant. Unlike messagesOf, this sets no limit on age.
 */
export function transactionMessagesOf(call: Call) {
  const { world, user, session } = call
  // The id with its leading 5 is what announceDecision searches for, so both must change together.
  // The deal's own house comes first in the details, then those of any further terms.
  return world.sales.deals
    .applications(session.estateId)
    .filter(({ consultantId }) => seesAll(call) || consultantId === user.id)
    .map(({ id, kind, consultantId, auditingStatus, house, others = [], buyers, time }) => ({
      msgSendId: `5${id}`,
      sendTrigger: approvalTriggers[seesAll(call) ? 'manager' : 'consultant'][auditingStatus],
      applyId: id,
      detailApplyType: kind,
      saleName: world.people.find(consultantId)?.name ?? '',
      auditingStatus,
      details: [house, ...others.map(terms => terms.house)].map(one => ({ houseName: one.fullName })),
      customers: buyers.map(({ name, phone }) => ({ name, phones: [phone] })),
      sendTime: time,
      readFlag: readFlagOf(call, `5${id}`, time),
    }))
    .sort(newestFirst)
}
