import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'

/** Whether the current project has golden quotes; a failure counts as no. */
export async function checkGoldenSquarePermission(): Promise<boolean> {
  const { data } = await serviceGet<boolean>({
    prefix: servicePrefixes.VORANE_AUDIO,
    url: '/app/rhetoric/goldenQuotes/hasAuth',
    isShowToast: 'none',
  })
  return data === true
}

