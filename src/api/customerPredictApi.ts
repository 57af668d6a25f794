/** The customer type that the AI expects. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customerApi'

const prefix = servicePrefixes.CUSTOMER

/** An empty list: the project has no types yet. */
export const getPredictCategories = () =>
  servicePost<{ list?: { id: string; categoryName: string; reason?: string }[] }>({
    prefix,
    url: '/predict/category/list/visible',
  })

/** A prediction of this customer is still under way. */
export const predictIsSingleRun = ({ vorId }: { vorId: VorId }, options?: { isShowToast: 'none' }) =>
  serviceGet<boolean>({ prefix, url: `/predict/running/${encodeURIComponent(vorId)}`, ...options })
