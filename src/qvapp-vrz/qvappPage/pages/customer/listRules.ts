/** The consultant's three lists: their queries, the menu of a card, and how each follows a change. */
import type { CustomerAction } from '@/qvapp-vrz/components/customerActions/actions'
import { offered, pinOffer } from '@/qvapp-vrz/components/customerActions/offers'
import type { RefreshRules } from '@/qvapp-vrz/components/customerActions/refreshRules'
import type { CardType } from '@/qvapp-vrz/composables/useCustomerCard'
import type { Permits } from '@/qvapp-vrz/composables/usePermits'
import type { CustomerCard } from '@/qvapp-vrz/util/api/records'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'
import { getCurrentIdsSync, getExtConfig } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'

/** 1 clues, 2 own customers, 3 public pool. */
export type ListKind = 1 | 2 | 3

export const listTabs: { id: ListKind; text: string; type: CardType; countKey: string }[] = [
  { id: 1, text: '线索客户', type: 'clue', countKey: 'estateClueCount' },
  { id: 2, text: '客户', type: '', countKey: 'followCount' },
  { id: 3, text: '公客池', type: '0', countKey: 'publicCount' },
]

export const permittedTabs = () =>
  listTabs.filter(tab => getAuthConfig().voranePageControl?.some(id => Number(id) === tab.id))

/** `id` is the `cusStatus`, 0 for all; `field` holds the chip's count in the list response. */
export const statusChips = [
  { id: 0, name: '全部', field: 'allCount' },
  ...Object.entries({
    20: 'enquiryCount',
    31: 'firstVisitCount',
    32: 'revisitCount',
    40: 'pledgeCount',
    50: 'subscribeCount',
    60: 'signCount',
  }).map(([id, field]) => ({ id: Number(id), name: customerEnums.customerStatus[id]!, field })),
]

const sources = { channelIds: [], knowWays: [] }
const customers = { cusStatus: [], intentLevel: [], jointMaster: 0, ...sources }
export const followedDefaults = {
  ...customers,
  sort: 4,
  cusStage: [1],
  timeType: '',
  startTime: '',
  endTime: '',
  exemptionLate: null,
}

/** A tab's `SaleCustomerQuery` while no filter is chosen. */
export const defaultQuery = (kind: ListKind) => ({
  filtCusFields: [],
  ...{
    1: { ...sources, sort: 1, leavePhone: 0, opId: getCurrentIdsSync().opId },
    2: followedDefaults,
    3: { ...customers, sort: 7, cusStage: [0], backCountType: '', backReason: [] },
  }[kind],
})

const completion = (card: CustomerCard, permits: Permits) =>
  card.ifHidePhone && permits.hiddenCompletePermit?.enableFlag && 'bqyh'

export const overdueOffers = (card: CustomerCard, permits: Permits) =>
  offered('txgj', 'bq', 'bjzl', 'yrgkc', completion(card, permits))

export function consultantOffers(
  card: CustomerCard,
  permits: Permits,
  kind: ListKind,
  mayPin: boolean,
): CustomerAction[] {
  if (kind === 1) return offered(card.phone && 'customer', 'xsbjzl', completion(card, permits))
  const mayEditEnterprise =
    getCurrentIdsSync().roleCode === 'ZYGW' && permits.cusTypePermit?.enterpriseCusEnable
  return offered(
    'txgj',
    'bq',
    'bjzl',
    mayEditEnterprise && 'editEnterprise',
    'yrgkc',
    'pkjy',
    permits.applyBtnState && 'fqrc',
    getExtConfig()?.hasConfig && 'aidc',
    permits.jointBtnPermissions && 'lmkh',
    completion(card, permits),
    mayPin && pinOffer(card),
  )
}

// An edit of the customer is not listed: it arrives with its ids as `clienteleEditJump`.
const shared: RefreshRules = {
  saveTag: 'card',
  bqyh: 'rebuild',
  // Every member of the group gets or loses a mark.
  joint: 'rebuild',
  'detail:saveTag': 'card',
  'detail:userEdit': 'card',
  'detail:bqyh': 'rebuild',
}

export const listRefresh = (kind: ListKind): RefreshRules => ({
  ...shared,
  followEdit: 'card',
  preSubscription: 'card',
  topping: 'rebuild',
  'detail:followEdit': 'card',
  'detail:joint': 'card',
  ...{
    1: { cluesEdit: 'card' } as const,
    // The search over this list grabs customers and converts clues.
    2: { guest: 'refill', 'detail:guest': 'refill', snatch: 'rebuild', cluesEdit: 'rebuild' } as const,
    3: { snatch: 'refill' } as const,
  }[kind],
})

export const overdueRefresh: RefreshRules = {
  ...shared,
  guest: 'rebuild',
  followEdit: 'rebuild',
  'detail:guest': 'rebuild',
  'detail:followEdit': 'rebuild',
}
