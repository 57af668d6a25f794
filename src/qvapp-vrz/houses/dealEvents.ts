/** The records that the pages of a deal hand to one another. */
import type { SaleBelongCustomer } from '@/qvapp-vrz/util/api/dealRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { DealHouse } from './houseRecords'
import type { HouseColors } from './houseStatus'

export const salesControlPath = '/qvapp-vrz/qvappPage/pages/salesControl'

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
    /** Without a `type` the pledge begins at a house, which it brings along. */
    preSubscriptionChooseCustomerByPreSubscription: {
      customers: Partial<Pick<SaleBelongCustomer, 'oppId' | 'cusId'>>[]
      houses?: DealHouse[]
      type?: string
    }
    /** The state of an application has changed. */
    detailUnocssRefresh: undefined
  }
}
