/** The body of every statistics request. */
import { isRecord, type LooseRecord, textOf, isEmpty, numberOf } from '@/utils/looseFields'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { opIdForEstate, publishedTeamId, type StatEstate } from './selectedEstate'
import type { StatPeriod } from './statPeriod'
import { toValueList, withoutEmpty } from './statValues'

export interface StatRequestParams extends LooseRecord {
  estateId: string
  opId: string
  /**
   * 0 when no period is given.
   */
  startTime: number
  endTime: number
}

export interface DealKindPayload {
  kind?: string
  lastKing?: string
  estateStage?: string
  buildId?: string
}

export interface NewCustomerFilterValue {
  intent: (string | number)[]
  visitCount: string | number
  dealKind: DealKindPayload | null
  dealKindValue?: string
  dealKindText?: string
}

/** The parts of the customer filter that a page offers. */
export interface FilterOffer {
  showIntent?: boolean
  showVisitCount?: boolean
  showDealKind?: boolean
}

export interface StatListFilter {
  intentLevels?: number[]
  /**
   * 0 is a real filter value; no filter means that the key is absent.
   */
  visitNumber?: number
  dealKind?: DealKindPayload
}

/**
 * Read from the session on each call, so a change of role takes effect with the next request. The
 * case of the code doesn't matter.
 */
export const isTeamLeader = () => getCurrentIdsSync().roleCode.toUpperCase() === 'TDJL'

export function buildStatRequestParams({
  selectDate,
  selectEstate,
  teamId = '',
  extra = {},
}: {
  selectDate?: Partial<StatPeriod>
  selectEstate?: Partial<StatEstate>
  /** In place of the published team. */
  teamId?: string
  /**
   * Spread last, so a value here replaces the field of the same name. Empty values are dropped
   * first and replace nothing.
   */
  extra?: LooseRecord
}): StatRequestParams {
  const session = getCurrentIdsSync()
  const estateId = textOf(selectEstate?.estateId || session.estateId)
  // A blank `opId` on the selected project falls through to the cached project list, and then to
  // the session's.
  const params: StatRequestParams = {
    estateId,
    opId: textOf(selectEstate?.opId).trim() || opIdForEstate(estateId) || textOf(session.opId),
    startTime: numberOf(selectDate?.startTime),
    endTime: numberOf(selectDate?.endTime),
    ...withoutEmpty(extra),
  }
  // Looked up with the final `estateId`, which `extra` may have replaced. For other roles, or when
  // no team holds for this project, the result is falsy and no team is added.
  const published = isTeamLeader() && publishedTeamId(textOf(params.estateId))
  // A team in `extra` wins, then the `teamId` argument, then the published one: with 'T9'
  // published, an extra of 'T1' sends 'T1'. The argument counts only while a team is published.
  if (published) params.teamId ??= teamId || published
  return params
}

/** The codes that have a value; null when there is none. */
export function dealKindPayload(source: unknown): DealKindPayload | null {
  if (!isRecord(source)) return null
  // Only these four codes are taken over, so labels or children on the source don't reach the
  // request.
  const { kind, lastKing, estateStage, buildId } = source
  const payload = withoutEmpty({ kind, lastKing, estateStage, buildId })
  return Object.keys(payload).length ? payload : null
}

/** 1 to 5 for the intent levels "A" to "E", otherwise 0. */
export const letterLevel = (level: string) => [...'ABCDE'].indexOf(level) + 1

export function buildStatListFilter(filter: Partial<NewCustomerFilterValue> = {}): StatListFilter {
  // A level is a letter or a number: 'A' gives 1 and 3 stays 3. `letterLevel` returns 0 for a
  // lower-case 'c', `Number` then gives NaN, and the filter drops it.
  const intentLevels = toValueList(filter.intent)
    .map(one => String(one).trim())
    .map(level => letterLevel(level) || Number(level))
    .filter(Number.isFinite)
  // The test for empty comes first because `Number('')` is 0, which would pass as a real filter.
  const visitNumber = isEmpty(filter.visitCount) ? NaN : Number(filter.visitCount)
  return withoutEmpty({
    intentLevels: intentLevels.length ? intentLevels : null,
    visitNumber: Number.isFinite(visitNumber) ? visitNumber : null,
    dealKind: dealKindPayload(filter.dealKind),
  })
}

export const fullOffer: FilterOffer = { showIntent: true, showVisitCount: true, showDealKind: true }

/** A complete filter value that holds only what is offered. */
export const offeredFilter = (value: LooseRecord, offer: FilterOffer = {}): NewCustomerFilterValue => ({
  intent: offer.showIntent ? toValueList(value.intent) : [],
  visitCount: offer.showVisitCount ? (value.visitCount ?? '') : '',
  dealKind: offer.showDealKind ? dealKindPayload(value.dealKind) : null,
  dealKindValue: offer.showDealKind ? textOf(value.dealKindValue) : '',
  dealKindText: offer.showDealKind ? textOf(value.dealKindText) : '',
})

/**
 * Two of the parts narrow by the customer's status, the other two by the kind of visit, each under
 * its own request field.
 */
const visitFilters: Record<string, LooseRecord | undefined> = {
  new: { customStatus: 'NEW' },
  old: { customStatus: 'OLD' },
  onsite: { type: 'VISIT_COURT' },
  channel: { type: 'VISIT_CHANNEL' },
}
/**
 * An unknown id gives an empty record, so the request isn't narrowed.
 */
export const visitMetricParams = (id: string) => visitFilters[id] ?? {}
