/** Which of the server's cards a customer gets: the same rule for the tab "更多" and for the toolbar. */
import type { AiVoiceCustomerId, VorId } from '@/api/customerApi'
import { checkDetailCardVisible, type DetailCardCfg } from '@/api/detailCardApi'
import { logNote, reportError } from '@/platform/log'
import { parseCardCustomParams } from '@/qv-base/utils/config-resolver'

export interface CustomerIds {
  vorId: VorId
  /** Of the badge service. */
  customerId: AiVoiceCustomerId
  thirdId: string
}

/**
 * The keys are the names that a card's `customParams` may hold as placeholders: "{cfg_customerId}"
 * becomes the customer's id.
 */
export const cardValues = ({ vorId, customerId, thirdId }: CustomerIds) => ({
  cfg_thirdCusId: thirdId || '',
  cfg_vorId: vorId,
  cfg_customerId: customerId,
})

/** A slow card must not hold up the page. */
const patience = 3000

export async function checkCardVisibility(
  card: DetailCardCfg,
  ids: CustomerIds,
  options?: { isShowToast: 'none' },
): Promise<boolean> {
  // Only type 2 asks the server. Any other type is visible unless `isShow` is false or the text
  // 'false', so a missing flag means visible.
  if (Number(card.showType) !== 2) return card.isShow !== false && card.isShow !== 'false'
  const cardId = card.cardId || card.id
  let timer: ReturnType<typeof setTimeout> | undefined
  // The text 'late' marks the timeout, so it cannot be confused with an answer object from the
  // server.
  const tooLate = new Promise<'late'>(done => (timer = setTimeout(done, patience, 'late')))
  try {
    const body = parseCardCustomParams(card.customParams, cardValues(ids)) ?? {}
    const asked = checkDetailCardVisible({ cardId, body, queryParams: {} }, options)
    // The race only stops the waiting; the request itself runs on and its later answer is ignored.
    const answer = await Promise.race([asked, tooLate])
    if (answer === 'late') logNote('card stays hidden: no answer in time', cardId)
    else if (answer.error) reportError('card visibility', answer.error, cardId)
    // Hidden is the default: a timeout, an error or anything but a boolean true gives false.
    return answer !== 'late' && answer.data === true
  } finally {
    // Without this a quick answer would leave the timer pending for the rest of the three seconds.
    clearTimeout(timer)
  }
}

/**
 * A missing or unreadable `sort` counts as 0 and so comes before 1; equal values keep their given
 * order.
 */
export const bySort = (a: DetailCardCfg, b: DetailCardCfg) => (Number(a.sort) || 0) - (Number(b.sort) || 0)

/** In their order. */
export async function visibleCards(
  cards: readonly DetailCardCfg[],
  ids: CustomerIds,
  isVisible = (card: DetailCardCfg) => checkCardVisibility(card, ids),
) {
  // `filter` drops empty entries and also makes a new array, so sorting in place leaves the
  // caller's list alone.
  const sorted = cards.filter(Boolean).sort(bySort)
  // The checks run side by side, and `Promise.all` keeps their order, so `seen[index]` belongs to
  // `sorted[index]`.
  const seen = await Promise.all(sorted.map(isVisible))
  return sorted.filter((_, index) => seen[index])
}
