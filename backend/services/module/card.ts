/** The business card's figures and picture, for the "mine" tab. */
import { cardOf } from '#backend/records/marketing/cards'
import { type Call, defineService } from '#backend/server/service'

/** A consultant's customers are those to whom card and materials were sent. */
const receiversOf = ({ world, user, session }: Call) =>
  world.sales.opportunities.ofEstate(session.estateId).filter(one => one.customer.consultantId === user.id)

export default defineService({
  'GET /vazaviv-sale/ai-card/v1/query-browsing-count/:aicardId': call => ({
    browsingCount: receiversOf(call).filter(({ customer }) => customer.visitCount).length,
  }),
  // The warmer a customer, the further along the four kinds of material they have been sent.
  'GET /my/v1/share-count-info': call =>
    ['ABCD', 'ABC', 'AB', 'A'].map((levels, at) => ({
      type: at + 1,
      shareCount: receiversOf(call).filter(
        ({ customer }) => customer.intentLevel && levels.includes(customer.intentLevel),
      ).length,
    })),
  'POST /vazaviv-sale/card/v1/avatar': async ({ body, files, origin, session, user }) => {
    const avatar = files.url((await files.save(body.file)).id, origin)
    cardOf(session.estateId, user).texts.avatar = avatar
    return { avatar }
  },
})
