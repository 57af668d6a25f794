/** The ids of the more-action menu, by page, role and stage. */
import { getExtConfig } from '@/vorenza/qv-base/utils/gutils'
import type { Permits } from '../../composables/usePermits'
import type { CustomerCard } from '../../util/api/records'

type Offer = string | false | null | undefined | 0
const offered = (...ids: Offer[]) => ids.filter((id): id is string => !!id)

const stageOf = (card: CustomerCard) => Number(card.cusStage ?? -1)
const isExempt = (card: CustomerCard) => !!Number(card.exemptionLate)

export const pinOffer = (card: CustomerCard) => (card.toppingFlag ? 'qxzd' : 'zdkh')

const optionalOffers = (card: CustomerCard, permits: Permits, mayJoin = stageOf(card) === 1) =>
  offered(
    getExtConfig()?.hasConfig && 'aidc',
    mayJoin && permits.jointBtnPermissions && 'lmkh',
    permits.hiddenCompletePermit?.enableFlag && card.ifHidePhone && 'bqyh',
  )

function managerStageOffers(card: CustomerCard): string[] {
  const byStage = [
    ['yrljx', 'pkjy'],
    [isExempt(card) ? 'qxmyq' : 'szmyq', 'yrljx', 'yrgkc', 'pkjy'],
    ['pkjy'],
    ['yrljx', 'pkjy'],
  ]
  return byStage[stageOf(card)] ?? []
}

export const managerOffers = (card: CustomerCard, permits: Permits): string[] => [
  ...managerStageOffers(card),
  ...optionalOffers(card, permits),
  pinOffer(card),
]

export function teamOffers(card: CustomerCard, permits: Permits, isTeamTab: boolean): string[] {
  const byStage = [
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

export function detailOffers(card: CustomerCard, permits: Permits, role: string): string[] {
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
  const byRole: Record<string, string[] | undefined> = {
    XSJL: managerStageOffers(card),
    ZYGW: ['txgj', 'bq', 'bjzl', 'yrgkc', 'pkjy'],
    TDJL: ['yrljx', 'yrgkc', 'pkjy'],
  }
  const optional = optionalOffers(card, permits)
  if (isNumberFirst) optional.sort((a, b) => Number(a === 'lmkh') - Number(b === 'lmkh'))
  return [...(byRole[role] ?? []), ...optional]
}

export function olderDetailOffers(card: CustomerCard, role: string): string[] {
  if (role === 'ZYGW') return offered('bq', 'bjzl', 'gkc', !card.ifHidePhone && 'lmkh', 'yrgkc')
  if (role !== 'XSJL' && role !== 'TDJL') return []
  return [['yrljx'], ['yrgkc', 'yrljx', isExempt(card) ? 'qxyq' : 'szyq']][stageOf(card)] ?? []
}
