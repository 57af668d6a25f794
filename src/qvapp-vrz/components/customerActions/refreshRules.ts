/** How each list follows a change to a customer. A change that a table lacks does nothing. */
import type { Id } from '../../util/api/records'

/** Done on this page, or heard from another one. */
type Change =
  | 'allocation'
  | 'guest'
  | 'stage'
  | 'exemption'
  | 'pkjy'
  | 'bqyh'
  | 'topping'
  | 'saveTag'
  | 'snatch'
  | 'joint'
  | 'cluesEdit'
  | 'followEdit'
  | 'userEdit'
  | 'preSubscription'

export interface ActionResult {
  /** "detail:" is followed by the type that the customer detail page reported. */
  action: Change | `detail:${string}`
  data: {
    oppId?: Id
    cusId?: Id
    estateClueId?: Id
    estateId?: Id
    isBatch?: boolean
    isExempt?: boolean
    isRefused?: boolean
    /** The clue has become a customer, so its card can't be renewed. */
    isConverted?: boolean
  }
}

/** `card` renews the card in place, `refill` removes it and fills the page up, `reload` starts from page 1. */
export type Refresh = 'card' | 'refill' | 'reload'
export type RefreshRules = Partial<Record<ActionResult['action'], Refresh>>

const words: Record<string, Refresh | undefined> = { c: 'card', r: 'refill' }
const managerTypes = ['', '0', '1', '2', '3', '4', '5', '6', '7']

/** One letter for each of `managerTypes`. */
const managerTable = {
  allocation: 'crccrccrc',
  stage: 'crrrrrrrr',
  exemption: 'crcrrrrrr',
  cluesEdit: '-------cc',
  'detail:guest': 'c-rr-rr--',
  'detail:yrljx': 'crrrrrrrr',
  'detail:szyq': 'crcrrrrrr',
  'detail:qxyq': 'crcrrrrrr',
  'detail:allocation': 'crcrrccrr',
}

const reloads: RefreshRules = {
  guest: 'reload',
  pkjy: 'reload',
  bqyh: 'reload',
  topping: 'reload',
  joint: 'reload',
  'detail:bqyh': 'reload',
}

export const managerRefresh = (type: string): RefreshRules => ({
  ...reloads,
  ...Object.fromEntries(
    Object.entries(managerTable).map(([change, row]) => [change, words[row[managerTypes.indexOf(type)]]]),
  ),
})

export const teamRefresh = (isPublicPool: boolean): RefreshRules => ({
  ...reloads,
  userEdit: 'reload',
  stage: 'refill',
  allocation: isPublicPool ? 'refill' : 'card',
  'detail:allocation': isPublicPool ? 'refill' : 'card',
  'detail:guest': isPublicPool ? undefined : 'refill',
  'detail:yrljx': 'refill',
})

export const managerSearchRefresh: RefreshRules = {
  ...reloads,
  allocation: 'reload',
  stage: 'reload',
  exemption: 'card',
  cluesEdit: 'card',
  'detail:guest': 'reload',
  'detail:yrljx': 'reload',
  'detail:allocation': 'reload',
  'detail:szyq': 'card',
  'detail:qxyq': 'card',
}
