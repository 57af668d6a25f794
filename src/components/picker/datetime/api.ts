import { servicePost } from '@/qv-base/http/serviceRequest'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** The days that a relative time stands for today. */
export const dynamicTimePreview = (data: { timeType: string; variable?: number }) =>
  servicePost<{ startTime?: string; endTime?: string }>({
    prefix: servicePrefixes.CUSTOMER,
    url: '/customer-group/dynamics-time/preview',
    params: data,
  })
