/** The business card as far as the "mine" tab and the project drawer show it. */
import { type Call, defineService } from '#backend/server/service'

const cardIdOf = ({ user }: Call) => `57${user.id}`
const briefOf = ({ user }: Call) => `从业${user.workYears}年，用心为您选好房`

/** A consultant's customers are those to whom card and materials were sent. */
const receiversOf = ({ world, user, session }: Call) =>
  world.sales.opportunities.ofEstate(session.estateId).filter(one => one.customer.consultantId === user.id)

const attach = JSON.stringify([
  { modeType: 'image', url: '/oss/estate/garden.png' },
  { modeType: 'image', url: '/oss/estate/show-flat.png' },
  { modeType: 'article', title: '项目介绍', url: '/web/project' },
])

export default defineService({
  'GET /vazaviv-sale/ai-card/v1/query-card': call => ({
    aiCardId: cardIdOf(call),
    saleName: call.user.name,
    briefTitle: briefOf(call),
    attach,
  }),
  'GET /api/v3/get-card': call => ({
    aiCardId: cardIdOf(call),
    saleName: call.user.name,
    avatar: call.user.avatar.url,
    brief: briefOf(call),
  }),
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
  'POST /vazaviv-sale/card/v1/avatar': async ({ body, files, origin }) => ({
    avatar: files.url((await files.save(body.file)).id, origin),
  }),
})
