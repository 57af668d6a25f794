/** Planned and received payments, house by house. */
export interface PaymentRecord {
  houseName?: string
  totalPlanAmount?: unknown
  currentPaidAmount?: unknown
  returnDetailList?: { payName?: string; payReally?: string; payType?: unknown; payCloseTime?: string }[]
}
export interface Payment {
  name: string
  plannedAmount: number
  receivedAmount: number
  type: string
  dueTime: string
}
export interface Room {
  roomNumber: string
  totalPlannedAmount: number
  totalReceivedAmount: number
  /**
   * True when at least one payment has a name other than "-".
   */
  showDivider: boolean
  paymentDetails: Payment[]
}

/**
 * Looked up by `String(payType)`, so 1 and "1" both give "首付"; a code outside the table becomes
 * "未知类型".
 */
const payTypes: Record<string, string> = { 0: '其他', 1: '首付', 2: '尾款' }

/**
 * Numbers pass through unchanged. Text loses its ￥ signs and commas first, because `parseFloat`
 * would stop at them: "￥1,234.5" gives 1234.5, while null, "" and "x" give 0.
 */
export function readAmount(value: unknown): number {
  if (typeof value === 'number') return value
  return parseFloat(String(value ?? '').replace(/[￥,]/g, '')) || 0
}

/** "￥1,200,000(已回款￥300,000)", also with cents. */
export function readPayReally(text = ''): Pick<Payment, 'plannedAmount' | 'receivedAmount'> {
  // Matches only if the bracket follows the planned amount directly. Otherwise the next line takes
  // the first ￥ amount as planned and nothing counts as received: "￥80,000" gives 80000 and 0, and
  // "80000" without the sign gives 0 and 0.
  const both = /￥([\d,.]+)\(已回款￥([\d,.]+)\)/.exec(text)
  const planned = both?.[1] ?? /￥([\d,.]+)/.exec(text)?.[1]
  return { plannedAmount: readAmount(planned), receivedAmount: readAmount(both?.[2]) }
}

/** A payment without a name stands for none. */
export const isNamed = ({ name }: Pick<Payment, 'name'>) => name !== '-'

/**
 * Takes the list itself or an object that holds it in `data`; anything else gives no rooms.
 */
export function roomsOf(cardData: { data?: unknown } | unknown[] | undefined): Room[] {
  const records = Array.isArray(cardData) ? cardData : cardData?.data
  if (!Array.isArray(records)) return []
  return records.map((record: PaymentRecord) => {
    const details = Array.isArray(record.returnDetailList) ? record.returnDetailList : []
    const paymentDetails = details.map(({ payName = '', payReally, payType, payCloseTime }) => ({
      name: payName,
      ...readPayReally(payReally),
      type: payTypes[String(payType)] ?? '未知类型',
      dueTime: payCloseTime || '-',
    }))
    return {
      roomNumber: record.houseName ?? '',
      totalPlannedAmount: readAmount(record.totalPlanAmount),
      totalReceivedAmount: readAmount(record.currentPaidAmount),
      showDivider: paymentDetails.some(isNamed),
      paymentDetails,
    }
  })
}
