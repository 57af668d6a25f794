/** Cards that the server configures for the customer's page. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customerApi'

const prefix = servicePrefixes.CUSTOMER

export interface DetailCardCfg {
  id: string
  /** The kind of card; `id` where it is empty. */
  cardId?: string
  cardName: string
  cardDesc?: string
  icon?: string
  dataUrl?: string
  /** 2: the server decides for each customer; else `isShow` does. */
  showType?: number
  isShow?: boolean | string
  sort?: number
  scene?: string
  isThird?: boolean
  /** JSON text with placeholders. */
  customParams?: string
}

export interface CardRequest {
  cardId: string
  body: Record<string, any>
  queryParams: Record<string, any>
}

/** `scene` "cus_detail_card": the tab "更多"; "cus_detail_bottom": the toolbar. */
export const getDetailCardConfigs = (
  params: { scene: string; vorId?: VorId },
  options?: { isShowToast: 'none' },
) => serviceGet<DetailCardCfg[]>({ prefix, url: '/cus-detail-card-cfg/list', params, ...options })

export const checkDetailCardVisible = (params: CardRequest, options?: { isShowToast: 'none' }) =>
  servicePost<boolean>({ prefix, url: '/cus-detail-card-cfg/visible', params, ...options })

/** The data of a card, which the customer's service fetches from wherever it lies. */
export const fetchDetailCardData = (params: CardRequest) =>
  servicePost({ prefix, url: '/cus-detail-card-cfg/data/proxy', params })
