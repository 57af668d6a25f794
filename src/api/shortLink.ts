import { BaseUrlOem } from '@/config/baseUrl'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** Resolves with a failure's answer too: the caller takes the long link or says that sharing failed. */
export const createShortLink = ({
  url,
  appId = BaseUrlOem.sourcePlatform.toLowerCase(),
}: {
  url: string
  appId?: string
}) =>
  POST<{ shortUrl: string }>({
    url: `${servicePrefixes.SHORTLINK}/create`,
    params: { url, appId },
    isReject: false,
  })
