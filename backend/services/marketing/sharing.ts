/** What shared links and codes lead to, and how a visitor used a sand table. */
import { create, toBuffer } from 'qrcode'
import { sandTablePage } from '#backend/assets/sandTablePage'
import { escape, page, htmlResponse } from '#backend/assets/webPages'
import { cardTexts, codeUrl } from '#backend/records/marketing/cards'
import { type Call, defineService, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { contents } from '#backend/world/sales/contents'
import { estateClues } from '#backend/world/sales/estateClues'

/**
 * Shared codes, business cards and sand tables are served here, along with the time a visitor
 * spent in a sand table. The card's code and its share link both use one path, which must match
 * the card page's route below. That page reads project and person from the path instead of the
 * session, so it also opens for people who are not signed in.
 */
const cardPath = ({ session, user }: Call) => `/web/ai-card/${session.estateId}/${user.id}`

/** The share of a view that a visitor spends in each scene. */
const scenes = { 项目全景: 0.4, 楼栋分布: 0.25, 户型漫游: 0.2, 周边配套: 0.15 }

export default defineService({
  'GET /api/v3/qr/create': call => codeUrl(call.origin, cardPath(call)),
  'GET /open-api/poster-code.png': async ({ origin, query }) => {
    // Codes are made for paths below /web/ on this origin; a missing or different path is refused.
    const text = query.path?.startsWith('/web/') ? origin + query.path : refuse('400', '链接无效')
    // Posters cut the picture to a circle, so the code must lie within that circle.
    const margin = Math.ceil(create(text).modules.size * 0.28)
    // The margin counts modules, not pixels. A code of 29 modules gets 9 on each side, 47 across
    // in all, which exceeds its diagonal of about 41, so the corners stay inside the circle. At
    // scale 8 the picture is 376 pixels wide.
    return new Response(new Uint8Array(await toBuffer(text, { scale: 8, margin })), {
      headers: { 'content-type': 'image/png' },
    })
  },
  'GET /vazaviv-sale/ai-card/v1/query-mini-program-info': call => {
    const { saleName, avatar = '' } = cardTexts(call.session.estateId, call.user)
    return {
      shareUrl: `${call.origin}${cardPath(call)}?from=card`,
      title: `您好，我是${saleName}，这是我的名片`,
      imageUrl: new URL(avatar, call.origin).href,
    }
  },
  'GET /web/ai-card/:estateId/:userId': ({ params }) => {
    const person = people.find(params.userId)
    // The card is tied to a role in the project, so a link stops working once the person no longer
    // has one there.
    if (!person?.roles[params.estateId]) refuse('400', '名片不存在')
    const { saleName = '', post, slogan, briefTitle, brief } = cardTexts(params.estateId, person)
    // The texts are placed into HTML, so they are escaped first; a missing one leaves an empty
    // paragraph.
    const lines = [post, slogan, briefTitle, brief].map(text => `<p>${escape(text ?? '')}</p>`)
    return htmlResponse(page(saleName, `<section><h1>${escape(saleName)}</h1>${lines.join('')}</section>`))
  },
  'GET /web/sand-table/:title': ({ params, query }) => htmlResponse(sandTablePage(params.title, query)),

  'POST /vazaviv-statistics/cdp/v1/behavior-visit-time': ({ session, body }) => {
    const clue = estateClues.find(session.estateId, body.userId)
    // A visitor without a clue in this project has no views, which makes all durations zero.
    const seconds = (clue ? contents.viewsOf(clue) : [])
      .filter(view => view.content.id === String(body.contentId))
      .reduce((sum, view) => sum + view.seconds, 0)
    const sandTables = Object.entries(scenes).map(([name, share]) => ({
      name,
      durationTimes: Math.floor(seconds * share),
    }))
    // Rounding down loses seconds, and the first scene takes them so that the scenes add up to the
    // total. For 9 seconds the shares give 3, 2, 1 and 1; the missing 2 raise the first to 5.
    sandTables[0].durationTimes += seconds - sandTables.reduce((sum, scene) => sum + scene.durationTimes, 0)
    return { peopleStayTime: seconds, sandTables }
  },
})
