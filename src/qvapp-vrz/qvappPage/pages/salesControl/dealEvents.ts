/** The records that the pages of a deal hand to one another. */
import { pageUrl } from '@/platform/pages'
import type { SaleBelongCustomer } from '@/qvapp-vrz/util/api/dealRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { DealHouse } from '@/qvapp-vrz/util/houseRecords'
import type { HouseColors } from '@/qvapp-vrz/util/houseStatus'

export const salesControlPath = '/qvapp-vrz/qvappPage/pages/salesControl'

/** A pledge (kind 40) has a page of its own. */
export const applicationUrl = (applyId: unknown, kind: unknown) =>
  pageUrl(`${salesControlPath}/transaction/${Number(kind) === 40 ? 'pre-unocss' : 'detail-unocss'}`, {
    applyId,
  })

export type TransactionType = 'preSubscription' | 'subscription' | 'signing'

export interface TransactionParams {
  type: TransactionType
  houses: DealHouse[]
  /** Customers to preselect. */
  cus?: SaleBelongCustomer[]
  /** The subscription that is being turned into a signing. */
  tradeId?: Id
  colorObj?: HouseColors
}

export interface DealStart extends Pick<TransactionParams, 'type' | 'houses' | 'tradeId'> {
  customers: SaleBelongCustomer[]
}

declare module '@/platform/events' {
  interface Events {
    transactionParams: TransactionParams
    preSubscriptionChooseCustomer: DealStart
  }
}
