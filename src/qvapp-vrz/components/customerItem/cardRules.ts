/** What differs between the customer cards of the sales manager, team leader, consultant and statistics. */
import { dialablePhones } from '@/utils/phoneWay'
import { shortTime } from '@/vorenza/qv-base/utils/shortTime'
import {
  type CardType,
  getDateFriendlyText,
  getDateFriendlyTextByDay,
} from '../../composables/useCustomerCard'
import type { CustomerCard } from '../../util/api/records'
import { flattenTags } from '../../util/customerTags'
import type { CustomerAction } from '../customerActions/actions'

/**
 * 'statistics' shares the manager's rules in `cardRules` and differs in `trackOf`, where an empty
 * second line is dropped.
 */
export type CardVariant = 'manager' | 'team' | 'consultant' | 'statistics'

/** The statistics lists choose the two time lines themselves. */
export interface TrackOptions {
  /**
   * Switches the default labels and the card's own times: assignment and latest visit for a clue,
   * follow-up and visit otherwise.
   */
  isClue?: boolean
  trackPrimaryLabel?: string
  trackSecondaryLabel?: string
  /**
   * Goes before the card's own `trackPrimaryValue`, unless it is null, undefined or an empty
   * string; 0 counts as a value.
   */
  trackPrimaryValue?: string | number
  trackSecondaryValue?: string | number
  /**
   * Removes the second line for any variant, even when it has a value.
   */
  hideTrackSecondary?: boolean
}

interface CardRules {
  /**
   * Null, undefined and an empty string all stand for no label.
   */
  dueLabel(card: CustomerCard, type: CardType): string | null | undefined
  quickAction(card: CustomerCard, type: CardType): CustomerAction | undefined
  showsConsultant(card: CustomerCard): boolean
}

/**
 * `Number` lets a status that arrives as '40' match as well.
 */
const isPledged = (card: CustomerCard) => Number(card.cusStatus) === 40
/**
 * A joint follower is never due whatever the status, but `manager` and `team` look at a pledge
 * first in places, so the order of the checks matters.
 */
const isNeverDue = (card: CustomerCard) =>
  [50, 60].includes(Number(card.cusStatus)) || card.oppType === 'JOINT_FOLLOWER'
/**
 * Types '0' and '2' stay empty even for status 40. `team` relies on this: it tries the pledge text
 * first and must still reach `backReason` for type '0'.
 */
const pledgeText = (card: CustomerCard, type: CardType) =>
  isPledged(card) && type !== '0' && type !== '2' ? getDateFriendlyText(card) : ''
/**
 * A missing `overDay` is passed on as -1, the same value that `manager.dueLabel` takes as no date
 * for other statuses.
 */
const recycleText = (card: CustomerCard) =>
  getDateFriendlyTextByDay(card.overDay ?? -1, '今日回收', '天后回收')

const manager: CardRules = {
  dueLabel(card, type) {
    // Comes before the two checks below, so status 40 gets a text here even at -1 or as a joint
    // follower.
    if (type === 'overdue' && isPledged(card)) return recycleText(card)
    if (isNeverDue(card) || type === '') return
    // Converted before comparing, so '-1' is skipped like -1. Such a card falls through to
    // `pledgeText`, which is empty because status 40 has already returned.
    if (type === 'overdue' && Number(card.overDay ?? -1) !== -1) return recycleText(card)
    if (type === 'noOverdue') return '免逾期'
    if (type === '1') return getDateFriendlyText(card)
    if (type === '0') return card.backReason
    return type === '2' ? card.rubbishReason : pledgeText(card, type)
  },
  // Stage 2 leads to the pool in any list: type '' with `cusStage` 2 gives 'toPublicPool', type
  // '1' with stage 1 gives 'assign'.
  quickAction: (card, type) => (type === '2' || Number(card.cusStage) === 2 ? 'toPublicPool' : 'assign'),
  showsConsultant: card => Number(card.cusStage) !== 3,
}

const team: CardRules = {
  dueLabel(card, type) {
    const pledge = pledgeText(card, type)
    // The pledge text wins over the never-due check, so a joint follower with status 40 can still
    // show a date. Past this line the card is due and has no pledge text.
    if (pledge || isNeverDue(card)) return pledge
    return type === '' ? getDateFriendlyText(card) : type === '0' ? card.backReason : ''
  },
  quickAction: () => 'assign',
  showsConsultant: () => true,
}

const consultant: CardRules = {
  dueLabel(card, type) {
    // Here the never-due check comes first, unlike in `team`: a joint follower gets no label even
    // with status 40.
    if (isNeverDue(card) || type === 'toBeFollowed') return
    if (type === '') return getDateFriendlyText(card)
    if (type === 'soonToExpire')
      return getDateFriendlyTextByDay(card.waitExpiredDay ?? -1, '今日逾期', '天后逾期')
    if (type === 'soonToRecycle') return recycleText(card)
    return type === '0' ? card.backReason : pledgeText(card, type)
  },
  quickAction(card, type) {
    if (type === '0') return 'grab'
    // A clue is judged by its original record where the card carries one, and `ifHidePhone` plays
    // no part.
    if (type === 'clue')
      return dialablePhones((card.clueOriginal ?? card).cluePhone).length ? 'call' : undefined
    // Lists outside these four offer no call, even when the number could be dialled.
    const isOwn = ['', 'soonToExpire', 'soonToRecycle', 'toBeFollowed'].includes(type)
    const mayCall = isOwn && Number(card.ifHidePhone) !== 1
    return mayCall && dialablePhones(card.phone).length ? 'call' : undefined
  },
  showsConsultant: () => false,
}

export const cardRules: Record<CardVariant, CardRules> = { manager, team, consultant, statistics: manager }

/** Up to two tag names; only one where the intent text and both names are long. */
export function tagsOf(card: CustomerCard, isClue: boolean): string[] {
  // Accepts one string or an array of them; a clue's tags are not limited to two.
  if (isClue) return [card.knowWayStr ?? []].flat().filter(Boolean)
  const names = flattenTags(card.tagList)
    .slice(0, 2)
    .map(tag => tag.tagName ?? '')
  // Texts longer than 4 characters count as 4, so intent and two names reach 12 at most.
  const width = [card.intentLevelDesc ?? '', ...names].reduce(
    (sum, text) => sum + Math.min(text.length, 4),
    0,
  )
  // 12 needs three texts of at least 4 characters; a card with one tag or no intent text stays
  // below it and keeps its names. Empty names go last, after the width was taken.
  return (width === 12 ? names.slice(0, 1) : names).filter(Boolean)
}

export function completenessOf({ perfectScale }: CustomerCard): string {
  // Null and undefined become the words 'null' and 'undefined', which parse to NaN and end as an
  // empty text; 0 stays 0%.
  const fraction = Number.parseFloat(String(perfectScale))
  // 0.285 * 100 is 28.499…, which would round down.
  return Number.isFinite(fraction) ? `${Math.round(Number((fraction * 100).toFixed(6)))}%` : ''
}

/**
 * Keeps 0, which a plain `||` chain would skip.
 */
const firstPresent = (...values: unknown[]) => String(values.find(one => one != null && one !== '') ?? '')

/** The two time lines. The statistics card drops the second one when it has no value. */
export function trackOf(card: CustomerCard, variant: CardVariant, options: TrackOptions) {
  const { isClue } = options
  const secondLabel = options.trackSecondaryLabel || (isClue ? '最近访问时间' : '到访时间')
  // A custom label such as 认购房源 must not be filled with a visit time, so the fallback applies to
  // the two visit labels alone.
  const visit = ['到访时间', '最近访问时间'].includes(secondLabel) ? card.latestVisitTime : ''
  const contact = isClue ? card.latestAssignTime : card.latestFollowTime
  const first = {
    label: options.trackPrimaryLabel || (isClue ? '分配时间' : '跟进时间'),
    value: shortTime(firstPresent(options.trackPrimaryValue, card.trackPrimaryValue, contact, '-')),
  }
  // Has no dash among its candidates, unlike the first line: the statistics card must still see
  // that the value is empty.
  const value = shortTime(firstPresent(options.trackSecondaryValue, card.trackSecondaryValue, visit))
  if (options.hideTrackSecondary || (variant === 'statistics' && !value)) return [first]
  return [first, { label: secondLabel, value: value || '-' }]
}
