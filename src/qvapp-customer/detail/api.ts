/** Requests of the actions on the customer's page. */
import type { VorId } from '@/api/customerApi'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

const prefix = servicePrefixes.CUSTOMER

/** Takes the place of the customer's masked or missing number. */
export const completeCustomerPhone = (params: {
  vorId: VorId
  phone: string
  internationalAreaCode?: string
}) => servicePost({ prefix, url: '/customer/phone/complete', params })

/** May the user give the customer to somebody else? */
export const getRedistributePermission = (vorId: VorId) =>
  serviceGet<{ canRedistribute?: boolean }>({
    prefix,
    url: `/sevc/${encodeURIComponent(vorId)}/redistribute-permission`,
    isShowToast: 'none',
  })

/** A salesperson who may receive the customer. */
export interface Receiver {
  id: string
  name?: string
  phone?: string
  /** A picture's address or its record; digits alone are a file's id. */
  avatar?: string | { url?: string } | null
  /** 0 not known, 1 man, 2 woman. */
  gender?: number
  avatarUrl?: string
}
export const getRedistributeTargets = (vorId: VorId) =>
  GET<Receiver[]>({ url: `${prefix}/sevc/${encodeURIComponent(vorId)}/redistribute-targets` })

export const redistributeCustomer = ({ vorId, userId }: { vorId: VorId; userId: string }) =>
  POST({
    url: `${prefix}/sevc/update-batch`,
    params: { userId, vorIds: [vorId], source: 'APP' },
    isFormatParams: true,
  })
