/*
 * Brings the rows of a customer search into one shape and names the event that carries a chosen
 * customer to the order form. The rows may hold their data themselves or in a nested customer; a
 * missing list gives an empty page, and a missing page count gives 1.
 */
import { visitStatusEnum } from '@/utils/visitLabels'

export const visitorOrderSelectCustomer = 'visitorOrderSelectCustomer'

/**
 * Ties the event to its payload, so that emitting and listening are checked against
 * PickedCustomer.
 */
declare module '@/platform/events' {
  interface Events {
    [visitorOrderSelectCustomer]: PickedCustomer
  }
}

/** A row of the customer search; `id` is the platform-wide id, `cusId` that of the badge service. */
export interface PickedCustomer {
  id?: string
  cusId?: string
  cusName?: string
  cusPhone?: string
  internationalAreaCode?: string
  consultantName?: string
  gender?: number
  visitStatus?: number | string
  visitStatusText?: string
  avatarInfo?: { gender?: number; avatar?: any }
}

/**
 * The row is spread first, so the fields worked out here replace its own: with id 5 and customerId
 * 12 the result has id 12.
 */
function toPickedCustomer(row: Record<string, any>): PickedCustomer {
  const customer = row.customer ?? {}
  // With ?? a gender of 0 in the row counts as an answer and hides the nested one; the status
  // below uses ||, which passes over 0 and an empty text.
  const gender = row.gender ?? row.customerGender ?? customer.gender ?? 0
  const visitStatus = row.visitStatus || row.visit?.visitStatus || customer.visitStatus || ''
  const pictureOf = (person: Record<string, any>) =>
    person.avatar || person.customerAvatar || person.avatarFileId
  const avatar = pictureOf(row) || pictureOf(customer)
  return {
    ...row,
    id: row.customerId || row.id || customer.id || '',
    gender,
    visitStatus,
    visitStatusText: visitStatusEnum[visitStatus] ?? '',
    avatarInfo: { gender, avatar: avatar || {} },
  }
}

/** The list arrives bare or under one of three names. */
export function toCustomerPage(data: any) {
  const rows = Array.isArray(data) ? data : (data?.content ?? data?.list ?? data?.records ?? [])
  return {
    content: rows.map(toPickedCustomer) as PickedCustomer[],
    totalPages: data?.totalPages ?? data?.pages ?? 1,
  }
}
