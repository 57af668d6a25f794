/** How lists follow a change to a customer. A change that a list's rules lack does nothing. */
import type { CustomerCard, Id } from '../../util/api/records'
import type { CustomerAction } from './actions'

/** Done on this page, or heard from another one. */
type Change =
  | 'allocation'
  | 'guest' // moved into the public pool
  | 'snatch' // taken out of it
  | 'stage' // moved into the dustbin or out of it
  | 'exemption'
  | 'pkjy'
  | 'bqyh'
  | 'topping'
  | 'saveTag'
  | 'joint'
  | 'cluesEdit'
  | 'followEdit'
  | 'userEdit'
  | 'preSubscription'

/** What the customer's page reports. It names some changes by the action. */
export type DetailChange = Change | Extract<CustomerAction, 'yrljx' | 'szyq' | 'qxyq'>

export interface ActionResult {
  action: Change | `detail:${DetailChange}`
  data: {
    oppId?: Id
    cusId?: Id
    estateClueId?: Id
    estateId?: Id
    isBatch?: boolean
    isExempt?: boolean
    isRefused?: boolean
    /** A joint customer has taken the whole group along, so other cards have changed too. */
    movesGroup?: boolean
    /** The clue has become a customer, so its card can't be renewed. */
    isConverted?: boolean
  }
}

const groupMoves: ActionResult['action'][] = [
  'allocation',
  'guest',
  'snatch',
  'stage',
  'detail:allocation',
  'detail:guest',
  'detail:yrljx',
]
export const movesGroup = (action: ActionResult['action'], { oppType }: CustomerCard) =>
  groupMoves.includes(action) && !!oppType?.startsWith('JOINT_')

declare module '@/platform/events' {
  interface Events {
    /** The customer's page has run an action. */
    customerCluesDetailNewIndexRefreshHandle: { type: DetailChange; oppId: Id; cusId?: Id }
    /** A customer was added (with the tab to open) or edited. */
    clienteleEditJump: { editType?: 'edit'; oppId?: Id; cusId?: Id; current?: number; customType?: number }
    clienteleEditRefresh: undefined
    clueEditRefresh: { estateClueId?: Id }
    followEditRefresh: object
    preSubscriptionRefresh: { oppId?: Id; cusId?: Id }
    refreshActionPiece: undefined
    unionCustomerRefresh: { oppId?: Id; cusId?: Id }
    visitorFollowUpRefresh: { oppId?: Id; cusId?: Id }
  }
}

/** `card` renews the card in place, `rebuild` all loaded cards; `refill` removes it and fills the page up. */
export type Refresh = 'card' | 'rebuild' | 'refill'
export type RefreshRules = Partial<Record<ActionResult['action'], Refresh>>

/** For the lists of managers and team leaders. */
export const managerRules: RefreshRules = {
  guest: 'rebuild',
  pkjy: 'rebuild',
  bqyh: 'rebuild',
  topping: 'rebuild',
  joint: 'rebuild',
  'detail:bqyh': 'rebuild',
}
