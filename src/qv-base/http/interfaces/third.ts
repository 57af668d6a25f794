/** Ids of outside systems as ids of the app. None of these rejects: test `code`. */
import { GET, POST } from '../http'
import { servicePrefixes } from '../servicePrefixes'

export const bIdToVorId = ({ bId, trace = 'third' }: { bId: string; trace?: string }) =>
  GET<string>({
    url: `${servicePrefixes.CUSTOMER}/customer/b-id/to/vor-id`,
    params: { bId, trace },
    isReject: false,
  })

/** The sales module's customer in a tenant and project of the app. */
export const exchangeVorId = (key: { oppId: string; tenantId: string; estateId: string }) =>
  GET<string>({
    url: `${servicePrefixes.CUSTOMER}/customer/b-id/to/vor-id`,
    params: { bId: key.oppId, trace: 'third', ...key },
    isReject: false,
  })

/** The app's visit of an outside visit id. */
export const getVisitByThird = ({ visitId }: { visitId: string }) =>
  POST<{ id: string; visitStartTime: string }>({
    url: `/customer/visit/get-visit-by-third?visitId=${encodeURIComponent(visitId)}`,
    params: { visitId },
    isReject: false,
  })

/** The review record of a visit. */
export const getPankeIdByVisitId = (params: { visitId: string }) =>
  GET<string>({ url: '/panke/app/panke/get-pankeId-by-visitId', params, isReject: false })
