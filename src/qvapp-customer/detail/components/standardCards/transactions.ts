/** Pre-orders, subscriptions and contracts of a customer. */
import { formatDate } from '@/utils/date'

export type DealKind = 'subscription' | 'purchase' | 'contract'
export interface Deal {
  type: DealKind
  roomName: string
  consultant: string
  phone: string
  amount: number
  /**
   * `dealsOf` fills just one of the three times, the one named after `type`; `dealTime` builds the
   * same name to read it.
   */
  subscriptionTime?: string
  purchaseTime?: string
  contractTime?: string
  status: string
  /** Which look the status has. */
  statusStyle: 'normal' | 'closed' | 'to-purchase' | 'to-contract' | 'default'
  closeReason: string
  originalData: Record<string, any>
}

/**
 * Tells how to read one kind of deal: `list` is the key of its records in the answer, and
 * `amount`, `time` and `status` are the names of fields in such a record.
 */
interface Kind {
  kind: DealKind
  text: string
  list: string
  amount: string
  time: string
  status: string
  /**
   * The position is the status number, so the order matters. The same number can differ by kind: 2
   * is "转认购" for a pre-order but "转签约" for a subscription.
   */
  statuses: string[]
}
/**
 * The order here is also the order of the deals in `dealsOf` and the preference of `firstKind`.
 */
export const dealKinds: readonly Kind[] = [
  {
    kind: 'subscription',
    text: '认筹',
    list: 'pres',
    amount: 'preMoney',
    time: 'preDate',
    status: 'preStatus',
    statuses: ['关闭', '正常', '转认购', '转签约'],
  },
  {
    kind: 'purchase',
    text: '认购',
    list: 'subs',
    amount: 'subMoney',
    time: 'subDate',
    status: 'subStatus',
    statuses: ['关闭', '正常', '转签约'],
  },
  {
    kind: 'contract',
    text: '签约',
    list: 'signs',
    amount: 'signMoney',
    time: 'signDate',
    status: 'signStatus',
    statuses: ['关闭', '正常'],
  },
]

/**
 * Keyed by the text instead of the number, since the numbers mean different things from kind to
 * kind.
 */
const statusStyles: Record<string, Deal['statusStyle']> = {
  正常: 'normal',
  关闭: 'closed',
  转认购: 'to-purchase',
  转签约: 'to-contract',
}

/** "许诺 13800000001": the last piece is the phone. */
export function readStaff(text: unknown): { consultant: string; phone: string } {
  const whole = String(text ?? '').trim()
  const pieces = whole.split(' ')
  // A single piece is taken as the name, never as the phone.
  if (pieces.length < 2) return { consultant: whole, phone: '' }
  return { consultant: pieces.slice(0, -1).join(' '), phone: pieces.at(-1)! }
}

type Records = Partial<Record<string, Record<string, any>[]>>

/** A list is one of ready entries. */
export function dealsOf(data: unknown): Deal[] {
  // The same array is returned, not a copy, so passing deals through a second time changes
  // nothing.
  if (Array.isArray(data)) return data
  if (!data || typeof data !== 'object') return []
  return dealKinds.flatMap(kind =>
    ((data as Records)[kind.list] ?? []).map((record): Deal => {
      // A missing or unknown number finds no entry; the status is then empty and the look
      // "default".
      const status = kind.statuses[record[kind.status]] ?? ''
      return {
        type: kind.kind,
        roomName: record.houseName || '',
        ...readStaff(record.sale || record.belong),
        amount: record[kind.amount] || 0,
        [`${kind.kind}Time`]: record[kind.time] || '',
        status,
        statusStyle: statusStyles[status] ?? 'default',
        closeReason: record.closeReason || '',
        originalData: record,
      }
    }),
  )
}

export const countOf = (deals: readonly Deal[], kind: DealKind) =>
  deals.filter(({ type }) => type === kind).length

/** The first kind that there is something of. */
export const firstKind = (deals: readonly Deal[]) => dealKinds.find(({ kind }) => countOf(deals, kind))?.kind

export function dealTime(deal: Deal) {
  const time = deal[`${deal.type}Time` as const]
  return { date: formatDate(time, 'MM/DD'), time: formatDate(time, 'HH:mm:ss') }
}
