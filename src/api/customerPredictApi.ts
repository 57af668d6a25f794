/** The customer type that the AI expects. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customerApi'

const prefix = servicePrefixes.CUSTOMER
const of = (vorId: VorId) => encodeURIComponent(vorId)

/** An empty list: the project has no types yet. */
export const getPredictCategories = () =>
  servicePost<{ list?: { id: string; categoryName: string; reason?: string }[] }>({
    prefix,
    url: '/predict/category/list/visible',
  })

/** A prediction of this customer is still under way. */
export const predictIsSingleRun = ({ vorId }: { vorId: VorId }) =>
  serviceGet<boolean>({ prefix, url: `/predict/running/${of(vorId)}`, isShowToast: 'none' })

/** Starts a prediction, the first one too. */
export const startPrediction = ({ vorId }: { vorId: VorId }) =>
  servicePost({ prefix, url: `/predict/re-predict/${of(vorId)}`, params: { vorId } })
