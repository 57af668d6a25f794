/*
 * Creates a share record for the chosen sentences and passes its id to the channel that was
 * tapped: a copied link, a chat message, a poster or the list of colleagues. The link, the poster
 * and that list need the id, so they depend on one request that starts first. Showing and closing
 * are left to the views that the caller hands in. The handler that is returned wraps the whole
 * path, so a failure at any step ends in its one catch.
 */
import { createAudioShareRecord } from '@/api/audioApi'
import {
  createCaseLink,
  originText,
  shareCaseToChat,
  type SharedPassage,
} from '@/components/recording/sharing/caseShare'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { copyText } from '@/platform/share'
import { failureText } from '@/qv-base/http/failure'
import { splitList } from '@/utils/looseFields'
import { voiceOutsideShareUrl } from '@/utils/shareLinks'
import type { SentenceChoice } from '../commands'
import type { ShareContentChoice } from '../components/ShareContentPopup.vue'
import type { ShareChannel } from '@/components/recording/sharing/SharePopup.vue'
import { useVoiceDetail } from '../context'
import { endOf } from '../transcriptRules'

interface Views {
  showPoster(passage: SharedPassage, reason: string): void
  showColleagues(caseShareRecordId: string): void
  /** Closes the sheet in which this choice is shared. */
  close(choice: SentenceChoice): void
}

/** The chosen sentences as a link, a poster, or a case for colleagues. */
export function usePassageShare(views: Views) {
  const detail = useVoiceDetail()

  // The span runs from the start of the first sentence to the latest end among them. Sentences
  // 1000–4000 and 2000–3000 give begin 1000, end 4000 and duration 3000; with no sentence the
  // three are 0.
  function getShareVoiceBaseInfo({ texts }: SentenceChoice): SharedPassage {
    const { audioId, userInfo, durationInfo } = detail.audioInfo
    const beginTime = texts[0]?.beginTime ?? 0
    const endTime = endOf(texts)
    return {
      audioId,
      beginTime,
      endTime,
      duration: endTime - beginTime,
      majorName: userInfo.name ?? '',
      startTime: durationInfo.startTime ?? '',
    }
  }
  // An empty result means that no summary goes along; both users below then send undefined instead
  // of an empty string.
  const summariesOf = ({ modeOptions }: SentenceChoice) =>
    splitList((modeOptions.shareContent as ShareContentChoice | undefined)?.summaryIds).join(',')

  const createLink = (choice: SentenceChoice, caseShareRecordId: string) =>
    createCaseLink(caseShareRecordId, voiceOutsideShareUrl, {
      hasAll: choice.isAllSelected,
      shareSummaryId: summariesOf(choice) || undefined,
    })

  // The sheet closes after the channel has done its part, so a failed request, copy or chat leaves
  // it open for another try.
  async function shareTo(choice: SentenceChoice, { type }: ShareChannel, title: string, reason: string) {
    const passage = getShareVoiceBaseInfo(choice)
    const shareSummaryId = summariesOf(choice)
    // Not awaited here: an await would put the copying below outside the tap. The promise is
    // shared, so the link and the steps after it use the same record.
    const record = createAudioShareRecord({
      audioId: passage.audioId,
      remark: reason,
      beginTime: passage.beginTime,
      endTime: passage.endTime,
      shareConfig: shareSummaryId ? JSON.stringify({ shareSummaryId }) : undefined,
    })
    const link = async () => createLink(choice, (await record).data)
    // Copying must begin within the tap, so the clipboard gets the link as a promise.
    const copying = type === 'copyLink' && copyText(link())
    // For other channels copying is false and passes straight through. Waiting for both together
    // means that a failed copy also goes to the catch, before any success is shown.
    const [{ data }] = await Promise.all([record, copying])
    // Returns before the close below, so the sheet stays open under the list of colleagues.
    if (type === 'shareFriend') return views.showColleagues(data)
    // Without a reason the chat message describes the passage by its origin.
    if (type === 'wechat') await shareCaseToChat(await link(), title, reason || originText(passage))
    views.close(choice)
    if (type === 'copyLink') showToast('复制成功')
    if (type === 'saveImage') {
      detail.openVideo = false
      views.showPoster({ ...passage, caseShareRecordId: data }, reason)
    }
  }
  const { submit: onItemShare } = useSubmit(async (...asked: Parameters<typeof shareTo>) => {
    try {
      await shareTo(...asked)
    } catch (thrown: any) {
      // Reported before the check below, so a cancelled share is logged too, though the person
      // sees no message for it.
      reportError('share passage', thrown)
      // A refused request has said so already.
      if (thrown?.reason === 'cancelled' || thrown?.msg) return
      showToast(failureText(thrown, '分享失败'))
    }
  })

  return { onItemShare }
}
