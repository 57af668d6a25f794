/*
 * Serves the message centre, its unread counts, the deal application list and the good-news
 * poster. Plain and transaction messages come from two sources but share one unread filter, which
 * needs both under `sendId`; marking as read goes by that id too. Lists are filtered before they
 * are paged, so a page holds matches alone.
 */
import { goodNewsPoster } from '#backend/assets/goodNewsPoster'
import {
  dealWords,
  goodNewsId,
  markRead,
  messagesOf,
  transactionMessagesOf,
} from '#backend/records/moduleMessages'
import { type Call, defineService, modulePaged } from '#backend/server/service'

/** The unread messages of both kinds; with `triggers`, only of those events. */
const unread = (call: Call, triggers?: number[]) =>
  [
    ...messagesOf(call),
    ...transactionMessagesOf(call).map(one => ({ ...one, sendId: one.msgSendId })),
  ].filter(({ readFlag, sendTrigger }) => !readFlag && (!triggers || triggers.includes(sendTrigger)))
/**
 * Takes the id from the query string, which suits both versions of the single-read route.
 */
const readOne = (call: Call) => markRead(call, call.query.sendId)
/**
 * The GET route may arrive without a body, hence the optional chaining. Triggers are then
 * undefined, and unread messages of both kinds are marked regardless of their event.
 */
const readAll = (call: Call) =>
  unread(call, call.body?.sendTrigger).forEach(({ sendId }) => markRead(call, sendId))

export default defineService({
  'POST /vazaviv-sale/jiguang/v3/msg-center': call => {
    const { sendTrigger, keyword = '' } = call.body
    // A missing trigger list lets all events through, but an empty list matches none, because `??`
    // replaces only null and undefined. The default keyword '' is contained in any text.
    const found = messagesOf(call).filter(
      one =>
        (sendTrigger?.includes(one.sendTrigger) ?? true) && (one.sendTitle + one.sendMsg).includes(keyword),
    )
    return modulePaged(found, call.body)
  },
  'POST /vazaviv-sale/jiguang/v1/msg-center-count': call => unread(call, call.body.sendTrigger).length,
  'GET /msg/get-read-num': call => unread(call).length,
  'GET /vazaviv-sale/jiguang/v1/msg-read': readOne,
  'GET /vazaviv-sale/jiguang/v2/msg-read': readOne,
  'GET /vazaviv-sale/jiguang/v1/all-read-im': readAll,
  'POST /vazaviv-sale/jiguang/v2/all-read-by-trigger': readAll,
  'POST /vazaviv-sale/push/v1/device-online': () => undefined,

  'POST /vazaviv-crm/deal/apply/v1/app/deal-apply-page': call => {
    const { auditingStatus = '', keyword = '' } = call.body
    // Statuses are compared as text, so 1 and '1' are equal, and 0 is a real status rather than
    // "no filter". One hit among salesperson, houses, customer names or phones is enough.
    const found = transactionMessagesOf(call).filter(
      ({ saleName, details, customers, auditingStatus: status }) =>
        (auditingStatus === '' || String(status) === String(auditingStatus)) &&
        [
          saleName,
          ...details.map(({ houseName }) => houseName),
          ...customers.flatMap(({ name, phones }) => [name, ...phones]),
        ].some(text => text.includes(keyword)),
    )
    return modulePaged(
      found.map(({ sendTrigger, ...row }) => row),
      call.body,
    )
  },

  // Only the latest deal is celebrated, so that posters don't queue up.
  'GET /vazaviv-sale/push/v1/good-news-list': call => {
    // Taking the first hit as the latest relies on messagesOf listing the newest first.
    const latest = messagesOf(call).find(one => [4007, 4008].includes(one.sendTrigger))
    // Once that message has been read the answer is empty, even if an older celebration is still
    // unread.
    return latest && !latest.readFlag ? [{ sendId: latest.sendId }] : []
  },
  'GET /api/v1/happy-newspaper.png': ({ query, world }) => {
    // The request names a message id but no estate, so the deals of one estate after another are
    // searched for the one whose goodNewsId equals it.
    for (const estate of world.estates) {
      const deal = world.sales.deals.ofEstate(estate.id).find(({ id }) => goodNewsId(id) === query.sendId)
      if (!deal) continue
      const poster = goodNewsPoster({
        estate: estate.name,
        name: world.people.find(deal.consultantId)?.name ?? '',
        deed: `成功${dealWords[deal.kind]}`,
        house: deal.house.fullName,
        date: deal.time.slice(0, 10),
      })
      // The body is SVG although the route ends in .png, so the content type has to tell the
      // browser what to draw.
      const headers = {
        'content-type': 'image/svg+xml',
        'content-disposition': 'inline; filename="good-news.svg"',
      }
      return new Response(poster, { headers })
    }
    return new Response('喜报不存在', { status: 404 })
  },
})
