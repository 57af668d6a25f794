/** The consultant's home page: marketing contents, visitors' latest views and to-do counts. */
import { previewUrlOf } from '#backend/records/marketing/cards'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { type Content, contents } from '#backend/world/sales/contents'
import { deskVisits } from '#backend/world/sales/deskVisits'
import { estateClues } from '#backend/world/sales/estateClues'

/** A view that was not passed on came from a consultant's own share. `type` 2 counts the user's shares only. */
function itemMaker({ session, user, origin }: Call, type: unknown) {
  // The type may come from a body or from a query string, so 2 and '2' must mean the same. With
  // any other value, or none, the shares of all users count.
  const counts = (userId: string) => Number(type) !== 2 || userId === user.id
  // Computed once per request, outside the returned function, so that the items of a page share
  // one pass over the estate's views.
  const shared = contents
    .views(session.estateId)
    .filter(view => !view.forwards && counts(view.clue.consultantId))
  // `shareCount` adds two sources: 3 direct views of the content and 2 matching entries in
  // `sharedBy` give 5. Views are matched by object identity, so the content must be the stored
  // object, not a copy.
  return (content: Content) => ({
    id: content.id,
    cmeId: content.id,
    cmeType: content.cmeType,
    title: content.title,
    imgUrl: origin + content.imgUrl,
    shareImg: origin + content.imgUrl,
    shareTitle: content.title,
    guideAbstract: `${content.title}，点开了解详情`,
    shareCount:
      shared.filter(view => view.content === content).length + content.sharedBy.filter(counts).length,
  })
}

/**
 * The search is limited to the session's estate, so an id from another project is refused like an
 * unknown one.
 */
const requireContent = ({ session }: Call, id: unknown) =>
  contents.find(session.estateId, id) ?? refuse('400', '内容已下架')

export default defineService({
  'POST /api/v3/cme-list': call => {
    const { body, session } = call
    const page = modulePaged(
      contents.ofEstate(session.estateId).filter(one => one.cmeType === Number(body.cmeType)),
      body,
    )
    // `itemMaker` runs once here, and the function it returns is applied to the page's contents
    // only.
    return { ...page, data: page.data.map(itemMaker(call, body.type)) }
  },
  'GET /api/v3/cme-share-detail': call => {
    const content = requireContent(call, call.query.cmeId)
    const previewUrl = previewUrlOf(call.origin, content)
    // The same item as in the list, so its share count follows the same `type` rule; the share
    // link additionally carries the user's `saleId`.
    return {
      ...itemMaker(call, call.query.type)(content),
      previewUrl,
      shareUrl: `${previewUrl}?from=${call.user.saleId}`,
    }
  },
  'POST /vazaviv-sale/saas-cme/v1/share-report': call =>
    void requireContent(call, call.body.cmeId).sharedBy.push(call.user.id),
  'POST /api/v3/customer-trends': ({ session, user, body }) =>
    estateClues
      .ofEstate(session.estateId)
      .filter(clue => clue.consultantId === user.id)
      .sort((a, b) => b.latestVisitTime.localeCompare(a.latestVisitTime))
      .slice(0, body?.pageSize ?? 10)
      .map(clue => {
        // Runs after the slice, so at most `pageSize` clues, ten by default, have their views
        // read. Each of them needs at least one view.
        const { content, time } = contents.viewsOf(clue).at(-1)!
        return { customer: clue.nickName, event: `查看了《${content.title}》`, time }
      }),
  'GET /vazaviv-crm/crm/visit/v1/flow-cus': ({ session, origin }) => ({
    hasPermission: true,
    flowCusCount: deskVisits.ofEstate(session.estateId).filter(one => one.draft).length,
    flowLink: `${origin}/web-flow-h5/unregistered`,
  }),
})
