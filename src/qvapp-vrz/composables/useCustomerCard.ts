/*
 * Turns a customer record into what a card shows: flags, stage and intent, a warning about
 * deadlines and a line about the last event. The plain functions work on a record alone, while
 * `useCustomerCard` wraps them and the lookup tables in computed values that follow the props.
 * Taps leave through `emit`, with the record that the receiver should act on.
 */
import { computed } from 'vue'
import { shorten } from '@/utils/cutText'
import type { CardButton } from '../components/customerActions/actions'
import type { CustomerCard } from '../util/api/records'
import { customerEnums } from '../util/customerEnums'

/** Chip backgrounds by `cusStatus`. */
export const CUS_STATUS: Record<string, string | undefined> = {
  20: '#B0B6C8',
  31: '#48CEAC',
  32: '#F3BB6D',
  40: '#938CE9',
  50: '#6189FE',
  60: '#44D2E6',
}

/**
 * Shown for a missing or unlisted intent level, and also the source of the colours for level 3.
 */
const unknownIntent = { text: '意向未知', bgColor: '#EFF0F5', color: 'var(--ink-3)' }

const INTENT_STATUS: Record<string, typeof unknownIntent | undefined> = {
  0: { text: '必买', bgColor: '#FFAF40', color: 'var(--on-fill)' },
  1: { text: '高意向', bgColor: '#2F60F1', color: 'var(--on-fill)' },
  2: { text: '一般意向', bgColor: '#EAEFFE', color: 'var(--accent)' },
  3: { ...unknownIntent, text: '无意向' },
}

const CUS_STAGE = customerEnums.cusStage

/** The list that a card stands in: "0" public pool, "1" following, "2" dustbin, "" the default list. */
export type CardType =
  | ''
  | '0'
  | '1'
  | '2'
  | '3'
  | '4'
  | 'overdue'
  | 'noOverdue'
  | 'clue'
  | 'toBeFollowed'
  | 'soonToExpire'
  | 'soonToRecycle'

/**
 * `type` changes behaviour as well as looks: "clue" changes the record that taps send, and "0" and
 * "2" hide the deadline text.
 */
export interface CustomerCardProps {
  cardInfo: CustomerCard
  type?: CardType
  isCheckMode?: boolean
  isCheck?: boolean
  match?: string
  matchKeys?: ('phone' | 'name')[]
  showMoreAction?: boolean
  showQuickAction?: boolean
}

/** For a card's `withDefaults`. */
export const customerCardDefaults = {
  type: '' as CardType,
  match: '',
  // A function, because `withDefaults` wants array defaults made anew for each component.
  matchKeys: (): ('phone' | 'name')[] => ['phone'],
  showMoreAction: true,
  showQuickAction: true,
}

export interface CustomerCardEmits {
  (event: 'item', tap: { info: CustomerCard; isCheck: boolean; isCheckMode: boolean }): void
  (event: 'action', tap: { info: CustomerCard; type: CardButton }): void
}

/**
 * With 2 days the text is the number and the suffix, and with 0 or -1 it is `todayText`. Anything
 * below -1 is long past and gives an empty text.
 */
export const getDateFriendlyTextByDay = (days: number, todayText: string, suffix: string) =>
  days > 0 ? `${days}${suffix}` : days < -1 ? '' : todayText

/** Warns when the customer is recycled, or else becomes overdue, within three days. */
export function getDateFriendlyText(card: CustomerCard): string {
  // An exemption hides both deadlines, however close they are.
  if (Number(card.exemptionLate)) return '免逾期'
  // A missing value becomes -1, which the checks below read as "no such deadline".
  const [overDay, waitDay] = [card.overDay, card.waitExpiredDay].map(days => Number(days ?? -1))
  // Recycling goes first: 2 days to recycling and 1 to overdue gives "2天后回收". With 5 and 3 days
  // recycling is too far off, and the result is "3天后逾期".
  if (overDay !== -1 && overDay <= 3) return getDateFriendlyTextByDay(overDay, '今日回收', '天后回收')
  return waitDay !== -1 && waitDay <= 3 ? getDateFriendlyTextByDay(waitDay, '今日逾期', '天后逾期') : ''
}

export function getTextFromLastLocus({ lastLocus }: CustomerCard): string {
  if (!lastLocus) return ''
  // Keeps month, day, hour and minute, and cuts the year and the seconds. A time in another form
  // gives undefined, which the filter below removes along with empty parts, so no stray spaces
  // remain.
  const time = /^\d{4}-(\d{2}-\d{2} \d{2}:\d{2})/.exec(String(lastLocus.locusTime))?.[1]
  return [time, lastLocus.locusTitle, lastLocus.locusDesc].filter(Boolean).join(' ')
}

/** What all customer cards of the module derive from their record, and their two events. */
export function useCustomerCard(props: CustomerCardProps, emit: CustomerCardEmits) {
  // Compares as numbers, because the record may hold the status as a number or as text.
  const hasStatus = (status: number) => computed(() => Number(props.cardInfo.cusStatus) === status)
  const isPledgeSubScription = hasStatus(40)
  // In the clue list a tap sends the original clue if the record carries one, although the card
  // itself is drawn from `cardInfo`.
  const info = () => (props.type === 'clue' && props.cardInfo.clueOriginal) || props.cardInfo
  return {
    isHidePhone: computed(() => Number(props.cardInfo.ifHidePhone) === 1),
    isPledgeSubScription,
    isSubScription: hasStatus(50),
    isSignContract: hasStatus(60),
    isSubordinateCustomer: computed(() => props.cardInfo.oppType === 'JOINT_FOLLOWER'),
    currentIntentStatus: computed(() => INTENT_STATUS[props.cardInfo.intentLevel ?? ''] ?? unknownIntent),
    stageText: computed(() => CUS_STAGE[props.cardInfo.cusStage ?? ''] ?? ''),
    intentLevelText: computed(() => {
      const text = props.cardInfo.intentLevelDesc ?? ''
      return shorten(text, 5)
    }),
    pledgeText: computed(() =>
      isPledgeSubScription.value && props.type !== '0' && props.type !== '2'
        ? getDateFriendlyText(props.cardInfo)
        : '',
    ),
    // The flags are optional props, and `!!` turns a missing one into the false that the event's
    // type asks for.
    tapItem: () => emit('item', { info: info(), isCheck: !!props.isCheck, isCheckMode: !!props.isCheckMode }),
    /** Pass the tap's event, so that it does not count as a tap on the card too. */
    tapAction(type: CardButton, event?: Event) {
      event?.stopPropagation()
      emit('action', { info: info(), type })
    },
  }
}
