import { serviceGet } from '@/qv-base/http/serviceRequest'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface Area {
  id: string
  name: string
  cname?: string
}

/** Provinces (level 1, parent 1), cities (2) and districts (3). The server spells it `partentId`. */
export const getAreaList = (params: { level: 1 | 2 | 3; partentId: string | number }) =>
  serviceGet<Area[]>({ prefix: servicePrefixes.MARK, url: '/area/list', params })
