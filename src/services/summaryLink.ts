import { createCaseShareBaseToken } from '@/api/caseShareApi'
import { createShortLink } from '@/api/shortLink'
import { pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { summaryShareUrl } from '@/utils/shareLinks'

const noLink = '生成分享链接失败'

/**
 * A link that shows chosen summaries of a recording to whoever has it. `summaryId`: one or several, joined by ",".
 * `noShortLink` is the message when the link can't be shortened and the server doesn't say why.
 */
export async function createSummaryLink(
  { bizId, summaryId }: { bizId: string; summaryId: string },
  noShortLink = noLink,
): Promise<string> {
  if (!summaryId) throw new Error('缺少总结信息')
  const { tenantId = '', id: estateId = '' } = getEstateInfoSync()
  const userId = getUserInfoSync().id ?? ''
  const { data: token } = await createCaseShareBaseToken({ bizId, tenantId, estateId, userId })
  if (!token) throw new Error(noLink)
  const { code, data, msg } = await createShortLink({ url: pageUrl(summaryShareUrl, { token, summaryId }) })
  if (!isOk(code) || !data?.shortUrl) throw new Error(msg || noShortLink, { cause: code })
  return data.shortUrl
}
