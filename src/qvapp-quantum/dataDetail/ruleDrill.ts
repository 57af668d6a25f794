/** From a figure to the receptions or reviews behind it. */
import { openPage } from '@/platform/pages'
import { hasMenu } from '@/qv-base/utils/hlv'
import { redirectTab } from '@/qv-base/utils/tools'
import { createJumpKey } from '@/services/quantumStorage'
import type { CardConfig } from '../utils/condition'
import type { DrillTap } from './drillSpec'
import { isOfGroups, notYetText } from './drillThrough'

export const cardListPage = '/qvapp-aicard/aiCard/cardList'
const pankeListPage = '/qvapp-beta/customerTrim/index'

/** Without a rule the figures count helpers too, whom no list can be filtered by. */
export const canDrillDownByRule = ({ rule }: CardConfig) => rule === 'main_sale' || rule === 'belong_sale'
export const drillDownBlockedMessage = '请先在编辑卡片中勾选“仅统计主销”或“仅统计归属销售”后再下钻'

/** The lists read these values unencoded. */
export const listAddress = (path: string, query: object) =>
  `${path}?${Object.entries(query)
    .map(([key, value]) => `${key}=${value}`)
    .join('&')}`

let opening: Promise<unknown> | undefined

/**
 * Several ids travel in a stored payload, because they would make the address too long. Each payload has a key of its
 * own, so a second tap while the list loads would open it twice.
 */
function openList(
  path: string,
  tap: DrillTap,
  idsKey: string,
  query: object,
  payload: object,
): string | void {
  if (isOfGroups(tap)) return notYetText
  if (opening) return
  const { scope, userIds } = tap
  const { startTime, endTime } = scope.timeParams
  const quantumJumpKey =
    userIds.length > 1 && createJumpKey({ startTime, endTime, [idsKey]: userIds, ...payload })
  const ids = quantumJumpKey ? { quantumJumpKey } : { [`${idsKey}Str`]: userIds.join('、') }
  const address = listAddress(path, { startTime, endTime, ...query, ...ids })
  opening = hasMenu(path) ? redirectTab(address) : openPage(address)
  void opening.finally(() => (opening = undefined))
}

export function goAudio(tap: DrillTap, more: object = {}) {
  const filter = { visitSpecial: '0', ...more }
  return openList(cardListPage, tap, 'majorUserIds', filter, filter)
}

export const goPanke = (tap: DrillTap) =>
  openList(pankeListPage, tap, 'pankeAllUserIds', { pankeHasStatusStr: '1、0' }, { pankeStatus: ['1', '0'] })
