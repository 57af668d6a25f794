import { getCaseShareToken } from '@/api/caseShareApi'
import { createShortLink } from '@/api/shortLink'
import { pageUrl } from '@/platform/pages'
import { share } from '@/platform/share'
import { isOk } from '@/qv-base/http/http'
import { hostPicture } from '@/utils/pictures'

/** The passage of a recording that somebody shares. */
export interface SharedPassage {
  audioId?: string
  /** ms */
  beginTime: number
  endTime: number
  duration: number
  majorName: string
  startTime: string
  caseShareRecordId?: string
}

const sharePicture = hostPicture('/vazaviv/vorane/voice-share.png')
const noLink = '生成分享链接失败'

export const originText = ({ majorName, startTime }: Partial<SharedPassage>) =>
  `来自 ${majorName ?? ''} ${startTime ?? ''}的接待录音`

/** The short link to a shared case. Rejects without a token: such a link would open nothing. */
export async function createCaseLink(caseShareRecordId: string, page: string, query: object = {}) {
  const { data: token } = await getCaseShareToken(caseShareRecordId)
  if (!token) throw new Error(noLink)
  const { code, data } = await createShortLink({ url: pageUrl(page, { token, ...query }) })
  if (!isOk(code) || !data?.shortUrl) throw new Error(noLink, { cause: code })
  return data.shortUrl
}

export const shareCaseToChat = (href: string, title: string, summary: string) =>
  share('chat', { href, title: title || '录音分享', summary, imageUrl: sharePicture })
