import { createCaseShareBaseToken } from '@/api/caseShareApi'
import { createShortLink } from '@/api/shortLink'
import { pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { summaryShareUrl } from '@/utils/shareLinks'

/** A link that shows chosen summaries of a recording to whoever has it. `summaryId`: one or several, joined by ",". */
export async function createSummaryLink({
  bizId,
  summaryId,
}: {
  bizId: string
  summaryId: string
}): Promise<string> {
  if (!summaryId) throw new Error('缺少总结信息')
  const { tenantId = '', id: estateId = '' } = getEstateInfoSync()
  const userId = getUserInfoSync().id ?? ''
  const { data: token } = await createCaseShareBaseToken({ bizId, tenantId, estateId, userId })
  if (!token) throw new Error('生成分享链接失败')
  const { code, data } = await createShortLink({ url: pageUrl(summaryShareUrl, { token, summaryId }) })
  if (!isOk(code) || !data?.shortUrl) throw new Error('生成短链失败', { cause: code })
  return data.shortUrl
}
