/** What the more-action menu offers, by page, role and stage. */
import { getExtConfig } from '@/vorenza/qv-base/utils/gutils'
import type { Permits } from '../../composables/usePermits'
import type { CustomerCard } from '../../util/api/records'
import type { CustomerAction } from './actions'

type Offer = CustomerAction | false | null | undefined | 0 | ''
/**
 * Lets the lists below write conditions inline as `condition && code`; whatever is falsy drops out
 * and the order stays.
 */
export const offered = (...offers: Offer[]) => offers.filter((offer): offer is CustomerAction => !!offer)

/**
 * A missing stage becomes -1, which is no index of the byStage arrays, so the `?? []` after them
 * yields an empty list instead of stage 0's.
 */
const stageOf = (card: CustomerCard) => Number(card.cusStage ?? -1)
/**
 * Going through Number makes the text '0' count as not exempt, which plain truthiness would not.
 */
const isExempt = (card: CustomerCard) => !!Number(card.exemptionLate)

export const pinOffer = (card: CustomerCard): CustomerAction => (card.toppingFlag ? 'qxzd' : 'zdkh')

/**
 * lmkh needs stage 1 unless the caller passes mayJoin itself; bqyh needs both the permit and a
 * hidden number.
 */
const optionalOffers = (card: CustomerCard, permits: Permits, mayJoin = stageOf(card) === 1) =>
  offered(
    getExtConfig()?.hasConfig && 'aidc',
    mayJoin && permits.jointBtnPermissions && 'lmkh',
    permits.hiddenCompletePermit?.enableFlag && card.ifHidePhone && 'bqyh',
  )

/**
 * The position in the array is the stage, so the order of the rows matters. Stage 2, the dustbin,
 * leaves pkjy alone, and a stage above 3 gives an empty list.
 */
function managerStageOffers(card: CustomerCard): CustomerAction[] {
  const byStage: CustomerAction[][] = [
    ['yrljx', 'pkjy'],
    [isExempt(card) ? 'qxmyq' : 'szmyq', 'yrljx', 'yrgkc', 'pkjy'],
    ['pkjy'],
    ['yrljx', 'pkjy'],
  ]
  return byStage[stageOf(card)] ?? []
}

export const managerOffers = (card: CustomerCard, permits: Permits): CustomerAction[] => [
  ...managerStageOffers(card),
  ...optionalOffers(card, permits),
  pinOffer(card),
]

export function teamOffers(card: CustomerCard, permits: Permits, isTeamTab: boolean): CustomerAction[] {
  // There is no row for stage 3, so such a card keeps just the optional offers and, on the team
  // tab, the pin.
  const byStage: CustomerAction[][] = [
    ['yrljx', 'pkjy'],
    ['yrgkc', 'yrljx', 'pkjy'],
    ['yrljx', 'pkjy'],
  ]
  return offered(
    ...(byStage[stageOf(card)] ?? []),
    ...optionalOffers(card, permits),
    isTeamTab && pinOffer(card),
  )
}

export function detailOffers(card: CustomerCard, permits: Permits, role: string): CustomerAction[] {
  // This role's menu doesn't depend on the stage, hence the true that lets lmkh through at any
  // stage.
  if (role === 'ZYGW')
    return offered(
      'bq',
      permits.cusTypePermit?.enterpriseCusEnable && 'editEnterprise',
      'yrgkc',
      'pkjy',
      permits.applyBtnState && 'fqrc',
      ...optionalOffers(card, permits, true),
    )
  if (stageOf(card) !== 1) return [0, 3].includes(stageOf(card)) ? ['yrljx'] : []
  // For TDJL an exemption takes away all optional offers, while XSJL keeps them.
  const hasOptional = role === 'XSJL' || (role === 'TDJL' && !isExempt(card))
  return offered(
    'yrgkc',
    'yrljx',
    role === 'XSJL' && (isExempt(card) ? 'qxyq' : 'szyq'),
    'pkjy',
    ...(hasOptional ? optionalOffers(card, permits) : []),
  )
}

/** The lists behind the dashboards' figures; one of them offers the hidden number before the joint customers. */
export function statisticOffers(card: CustomerCard, permits: Permits, role: string, isNumberFirst = false) {
  const byRole: Record<string, CustomerAction[] | undefined> = {
    XSJL: managerStageOffers(card),
    ZYGW: ['txgj', 'bq', 'bjzl', 'yrgkc', 'pkjy'],
    TDJL: ['yrljx', 'yrgkc', 'pkjy'],
  }
  const optional = optionalOffers(card, permits)
  // lmkh compares as 1 and the rest as 0, and sorting is stable: aidc, lmkh, bqyh becomes aidc,
  // bqyh, lmkh. The array is fresh from optionalOffers, so sorting in place changes nothing
  // elsewhere.
  if (isNumberFirst) optional.sort((a, b) => Number(a === 'lmkh') - Number(b === 'lmkh'))
  return [...(byRole[role] ?? []), ...optional]
}

export function olderDetailOffers(card: CustomerCard, role: string): CustomerAction[] {
  if (role === 'ZYGW') return offered('bq', 'bjzl', !card.ifHidePhone && 'lmkh', 'yrgkc')
  if (role !== 'XSJL' && role !== 'TDJL') return []
  // Rows exist for stages 0 and 1; any other stage gives an empty menu.
  const byStage: CustomerAction[][] = [['yrljx'], ['yrgkc', 'yrljx', isExempt(card) ? 'qxyq' : 'szyq']]
  return byStage[stageOf(card)] ?? []
}
