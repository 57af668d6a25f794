/** Requests about badge visits. */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { servicePut } from '@/qv-base/http/serviceRequest'

export interface VisitSpecialForm {
  visitId: string
  visitSpecial: boolean
  visitType?: string
  visitLabel?: string
  specialReason?: string
}

/** `data` 1: an approval has been started. */
export const submitVisitSpecial = (params: VisitSpecialForm) =>
  POST<number>({ url: `${servicePrefixes.DEFAULT}/visit/special`, params })

/** Makes a special visit an ordinary one again. */
export const restoreVisit = (visitId: string) =>
  POST({
    url: `${servicePrefixes.LUNEX_AI_VOICE}/visit/special`,
    params: { visitId, visitSpecial: false, specialReason: '' },
    isShowToast: 'none',
  })

export const changeVisitMajorSale = (params: { visitId: string; majorSaleUserId: string }) =>
  servicePut({ url: '/visit/major-sale', params })

/** An empty list removes everybody. */
export const changeVisitMinorSales = (params: { visitId: string; minorUserIds: string[] }) =>
  servicePut({ url: '/visit/minor-sales', params, isFormatParams: false })
