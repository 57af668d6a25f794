import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

/** A value that the review product found for one of the customer's fields. */
export interface PankeUpdateField {
  tagName?: string
  tagValue?: string
  /** Chosen for the update. */
  flag?: boolean
}

export type PankeKey = Record<'oppId' | 'extTenantId' | 'extEstateId', string>

const panke = `${vrzServicePrefixes.vazavivCrm}/crm/customer-center/app/v1/panke`

export const getPankeFields = vrzEndpoint<PankeUpdateField[] | null, PankeKey>('GET', `${panke}/cus-fields`)
export const updatePankeFields = vrzEndpoint<void, PankeKey & { fields: PankeUpdateField[] }>(
  'POST',
  `${panke}/update-cus`,
)
