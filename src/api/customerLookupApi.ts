/** Customers of the badge service. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

interface CustomerPage {
  content: Record<string, any>[]
  totalPages: number
  total: number
}

/** Takes the query of a customer list as it is. */
export const getCustomerPage = (params: object) =>
  POST<CustomerPage>({ url: `${servicePrefixes.DEFAULT}/app/customer/page`, params })

export const getPortraitSimpleTree = (params: object = {}) =>
  GET<unknown[]>({ url: `${servicePrefixes.DEFAULT}/portrait/simple/tree`, params })

/** Returns the `vorId` for the badge service's customer id, or nothing. */
export const getCustomerVorId = (customerId: string) =>
  GET<string>({ url: `${servicePrefixes.DEFAULT}/app/customer/get-vor-id`, params: { customerId } })
