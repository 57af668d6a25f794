/*
 * Works out what a customer card shows and where a tap on it leads. The card type drives both the
 * corner label and the target page, while the status text depends on the status alone.
 */
import { pageUrl } from '@/platform/pages'
import type { CustomerCard } from '@/qvapp-vrz/util/api/records'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'

export interface StageCardProps {
  cardInfo: CustomerCard
  cardType?: number | string
  isOverdue?: boolean
  isFollow?: boolean
  isFutureOverdue?: boolean
}

/**
 * The shared status texts are spread last, so they win if they also define 10 or 30.
 */
const statusTexts: Record<string, string | undefined> = {
  10: '待跟进',
  30: '来访',
  ...customerEnums.customerStatus,
}
export const filterCusStatus = (status: unknown) => statusTexts[String(status)] ?? '- -'

/**
 * Type 0 and "0" pick the same label, as the type is looked up as text. A missing type becomes
 * "undefined", finds no entry and gives no label.
 */
export const cornerLabel = ({ cardType, cardInfo }: StageCardProps): string | undefined =>
  ({
    '': customerEnums.cusStage[cardInfo.cusStage ?? ''],
    0: cardInfo.backReason,
    1: cardInfo.assignWay,
    2: cardInfo.rubbishReason,
  })[String(cardType)]

/** Type 1 is a clue, 2 to 6 are customers, and 2 carries the visitor's identity along. Others open nothing. */
export function stageCardUrl({ cardType, cardInfo, isOverdue, isFollow, isFutureOverdue }: StageCardProps) {
  const pages = '/qvapp-vrz/qvappPage/pages/customer'
  const sourceType = Number(cardType)
  if (sourceType === 1) return pageUrl(`${pages}/cluesDetail/index`, { clueId: cardInfo.clueId })
  // Written as a negated range so that a missing or non-numeric type, which becomes NaN, is turned
  // away too; NaN fails both comparisons.
  if (!(sourceType >= 2 && sourceType <= 6)) return
  // Missing values become empty strings because JSON.stringify would leave out keys that are
  // undefined.
  const identity = (['avatar', 'nickName', 'phone', 'unionId', 'userId', 'clueId'] as const).map(key => [
    key,
    cardInfo[key] ?? '',
  ])
  return pageUrl(`${pages}/customerCluesDetail/index`, {
    sourceType,
    oppId: cardInfo.oppId,
    cusId: cardInfo.cusId,
    isOverdue: !!isOverdue,
    isFollow: !!isFollow,
    isFutureOverdue: !!isFutureOverdue,
    ...(sourceType === 2 && { info: JSON.stringify(Object.fromEntries(identity)) }),
  })
}
