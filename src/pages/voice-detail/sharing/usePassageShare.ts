import { createAudioShareRecord } from '@/api/audioApi'
import { getCaseShareToken } from '@/api/caseShareApi'
import { createShortLink } from '@/api/shortLink'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { pageUrl } from '@/platform/pages'
import { copyText, share } from '@/platform/share'
import { isOk } from '@/qv-base/http/http'
import { hostPicture } from '@/utils/pictures'
import { voiceOutsideShareUrl } from '@/utils/shareLinks'
import type { SentenceChoice } from '../commands'
import type { ShareContentChoice } from '../components/ShareContentPopup.vue'
import type { ShareChannel } from '../components/SharePopup.vue'
import { useVoiceDetail } from '../context'
import { idsOf } from '@/components/recording/summaries/summaryRules'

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
interface Views {
  showPoster(passage: SharedPassage, reason: string): void
  showColleagues(caseShareRecordId: string): void
  close(): void
}

const sharePicture = hostPicture('/vazaviv/vorane/voice-share.png')
const noLink = '生成分享链接失败'

/** The chosen sentences as a link, a poster, or a case for colleagues. */
export function usePassageShare(views: Views) {
  const detail = useVoiceDetail()

  function getShareVoiceBaseInfo({ texts }: SentenceChoice): SharedPassage {
    const { audioId, userInfo, durationInfo } = detail.audioInfo
    const beginTime = texts[0]?.beginTime ?? 0
    const endTime = texts.at(-1)?.endTime ?? 0
    return {
      audioId,
      beginTime,
      endTime,
      duration: endTime - beginTime,
      majorName: userInfo.name ?? '',
      startTime: durationInfo.startTime ?? '',
    }
  }
  const summariesOf = ({ modeOptions }: SentenceChoice) =>
    idsOf((modeOptions.shareContent as ShareContentChoice | undefined)?.summaryIds).join(',')

  async function createLink(choice: SentenceChoice, caseShareRecordId: string): Promise<string> {
    const { data: token } = await getCaseShareToken(caseShareRecordId)
    const url = pageUrl(voiceOutsideShareUrl, {
      token,
      hasAll: choice.isAllSelected,
      shareSummaryId: summariesOf(choice) || undefined,
    })
    const { code, data } = await createShortLink({ url })
    if (!token || !isOk(code) || !data?.shortUrl) throw new Error(noLink)
    return data.shortUrl
  }

  async function toChat(href: string, passage: SharedPassage, title: string, reason: string) {
    const summary = reason || `来自 ${passage.majorName} ${passage.startTime}的接待录音`
    await share('chat', { href, title: title || '录音分享', summary, imageUrl: sharePicture })
    views.close()
  }
  async function toClipboard(link: Promise<string>) {
    // The clipboard wants the tap: it gets the link while that is still being made.
    await copyText(link)
    views.close()
    showToast('复制成功')
  }

  async function shareTo(choice: SentenceChoice, { type }: ShareChannel, title: string, reason: string) {
    const passage = getShareVoiceBaseInfo(choice)
    const shareSummaryId = summariesOf(choice)
    const { data } = await createAudioShareRecord({
      audioId: passage.audioId,
      remark: reason,
      beginTime: passage.beginTime,
      endTime: passage.endTime,
      shareConfig: shareSummaryId ? JSON.stringify({ shareSummaryId }) : undefined,
    })
    if (type === 'wechat') await toChat(await createLink(choice, data), passage, title, reason)
    else if (type === 'copyLink') await toClipboard(createLink(choice, data))
    else if (type === 'shareFriend') views.showColleagues(data)
    else {
      detail.commands.closeVideo()
      views.showPoster({ ...passage, caseShareRecordId: data }, reason)
    }
  }
  const { submit: onItemShare } = useSubmit(async (...asked: Parameters<typeof shareTo>) => {
    try {
      await shareTo(...asked)
    } catch (thrown: any) {
      console.warn('share passage', thrown)
      // A refused request has said so already.
      if (thrown?.reason === 'cancelled' || thrown?.msg) return
      showToast(thrown?.message || '分享失败')
    }
  })

  return { onItemShare }
}
