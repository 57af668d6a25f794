import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import { quickAnswer } from '@/services/lastAnswer'

export const getGoldenSquarePermission = () =>
  serviceGet<boolean>({
    prefix: servicePrefixes.VORANE_AUDIO,
    url: '/app/rhetoric/goldenQuotes/hasAuth',
    isShowToast: 'none',
  })

/** Whether the current project has golden quotes; a failure counts as no. */
export const checkGoldenSquarePermission = async () =>
  (await quickAnswer('goldenSquare', getGoldenSquarePermission)) === true
