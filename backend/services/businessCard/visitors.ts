/*
 * Reports who visited, questioned and rated a card, and renders the public page that produces
 * those visits. Opening the page with a share token appends a view to a visitor on the stored
 * card, and the report routes read the same visitors back. inPeriod turns a query into a test on
 * time strings, which visitorRows applies to views and chats for both the counts and the paged
 * list.
 */
import { html } from 'hono/html'
import type { CardVisitor, VisitorQuery } from '../../../src/pages/selfCard/cardApi'
import { htmlResponse } from '#backend/assets/webPages'
import { type Call, defineService, paged } from '#backend/server/service'
import { day, stamp } from '#backend/world/time'
import { requireCard } from './cards'
import { cards, shares, type Visitor } from './cardStore'

/**
 * Builds TODAY_VISIT, TODAY_QA, LAST7_VISIT and so on. inPeriod reads the part before the
 * underscore, visitorRows the ending.
 */
const groups = ['TODAY', 'LAST7', 'TOTAL'].flatMap(period => [`${period}_VISIT`, `${period}_QA`])

function inPeriod({ groupType = '', startTime, endTime }: VisitorQuery) {
  // LAST7 goes back 6 days because today is the seventh.
  const days = { TODAY: 0, LAST7: 6 }[groupType.split('_')[0]]
  // An explicit startTime wins over the group. TOTAL or no group gives '', which sorts before any
  // time, and cutting to ten characters leaves the bare date, so the first day counts from its
  // start.
  const start = startTime ?? (days === undefined ? '' : stamp(Date.now() - days * day).slice(0, 10))
  // Times are compared as text. Without an endTime each time is compared with itself, which holds.
  return (time: string) => time >= start && time <= (endTime ?? time)
}

function visitorRows(call: Call, query: VisitorQuery): CardVisitor[] {
  const isQa = query.groupType?.endsWith('_QA')
  const counts = inPeriod(query)
  return requireCard(call)
    .visitors.filter(({ name, phone }) => [name, phone].some(text => text.includes(query.keyword ?? '')))
    .flatMap(visitor => {
      const views = visitor.views.filter(counts)
      // Both kinds are counted for the row, but only the kind asked for decides whether the
      // visitor is listed.
      const chats = visitor.chats.filter(chat => counts(chat.time))
      if (!(isQa ? chats : views).length) return []
      return {
        id: visitor.id,
        ...(visitor.id.startsWith('anon-') ? { anonId: visitor.id } : { cuserId: visitor.id }),
        interactionType: isQa ? 'QA' : 'VISIT',
        visitorName: visitor.name,
        visitorMobile: visitor.phone,
        visitorAvatarUrl: visitor.avatar,
        viewCount: views.length,
        messageCount: chats.length,
        latestQuestion: chats.at(-1)?.question,
        visitTime: views.at(-1),
      }
    })
    .sort((a, b) => String(b.visitTime).localeCompare(String(a.visitTime)))
}

/**
 * filter makes a new array, so sorting leaves the card's own order alone. A visitor with a rating
 * must have at least one view.
 */
const raters = (call: Call) =>
  requireCard(call)
    .visitors.filter(visitor => visitor.rating)
    .sort((a, b) => b.views[0].localeCompare(a.views[0]))
const pageOf = <T>(rows: T[], { query }: Call) => paged(rows, { page: query.pageNo, size: query.pageSize })

/** The page behind the QR code. Opening it counts as a visit. */
function cardPage(shareToken: string) {
  // An unknown token or a vanished card gives the expired notice and records no visit.
  const share = shares.get(shareToken)
  const card = share && cards.get(share.cardId)
  if (!card) return html`<h3>名片链接已失效</h3>`
  // The id comes from the token, so repeated openings of one share link add views to a single
  // visitor. The 'anon-' prefix is what visitorRows tests to choose anonId.
  const id = `anon-${shareToken.slice(0, 8)}`
  const known = card.visitors.find(visitor => visitor.id === id)
  const visitor: Visitor = known ?? { id, name: '扫码访客', phone: '', avatar: '', views: [], chats: [] }
  visitor.views.push(stamp())
  if (!known) card.visitors.push(visitor)
  return html`<h1>${card.name}</h1>
    <p>${card.employmentProjectName} · ${card.positionName}</p>
    ${
      share.showPersonalInfo &&
      html`<p>${card.mobile}</p>
        <p>${card.personalIntroContext}</p>`
    }
    ${share.estateFileGroups.map(file => html`<p><a href="${file.pageUrl ?? file.previewUrl}">${file.fileName}</a></p>`)}`
}

export default defineService({
  'GET /card/api/cards/:cardId/visits/counts': call =>
    groups.map(groupType => ({ groupType, total: visitorRows(call, { groupType }).length })),
  'GET /card/api/cards/:cardId/visits/page': call => pageOf(visitorRows(call, call.query), call),
  'GET /card/api/cards/:cardId/chats': call =>
    requireCard(call)
      .visitors.find(({ id }) => id === call.query.clientUserId)
      ?.chats.filter(chat => inPeriod(call.query)(chat.time)) ?? [],
  'GET /card/api/cards/:cardId/ratings/summary': call => {
    const rated = raters(call)
    // Halves the mean score: 8 and 10 give 18 / 4 = 4.5. With no ratings the divisor falls back to
    // 1, so the result is 0 and not NaN.
    return {
      averageScore: rated.reduce((sum, { rating }) => sum + rating!.score, 0) / (2 * rated.length || 1),
      ratingCount: rated.length,
      latestReviewerAvatars: rated.slice(0, 2).map(visitor => visitor.avatar),
    }
  },
  'GET /card/api/cards/:cardId/ratings/page': call => {
    // The first view serves as the rating time unless the rating itself carries one, since its
    // fields are spread last.
    const rows = raters(call).map(({ id, name, phone, avatar, views, rating }) => ({
      id,
      raterName: name,
      raterMobile: phone,
      raterAvatarUrl: avatar,
      ratingTime: views[0],
      ...rating,
    }))
    return pageOf(rows, call)
  },
  'GET /web/business-card': async ({ query }) => {
    // The template may yield a promise, so it is awaited before being turned into text.
    const page = html`<!doctype html><meta charset="utf-8" /><meta
        name="viewport"
        content="width=device-width"
      />
      <title>名片</title>
      <body style="margin:24px;font:15px/1.7 sans-serif;color:#1d2541">
        ${cardPage(query.shareToken ?? '')}
      </body>`
    return htmlResponse(String(await page))
  },
})
