/*
 * Shares a note as a whole through one of several channels. A share first creates a record on the
 * server, whose id goes into the state and from which a link can be made. The channel then opens a
 * popup, passes the link to a chat or copies it. `newest` ties the shared state to the note tapped
 * last.
 */
import { reactive } from 'vue'
import { createAudioShareRecord } from '@/api/audioApi'
import type { SaleNote } from '@/api/noteApi'
import {
  createCaseLink,
  originText,
  shareCaseToChat,
  type SharedPassage,
} from '@/components/recording/sharing/caseShare'
import { useRowSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { toTimestampMs } from '@/utils/date'
import { audioStatusText } from '@/utils/recordingLabels'
import { voiceOutsideShareUrl } from '@/utils/shareLinks'

/** Why a note can't be shared; '' when it can. */
export const shareRefusal = ({ status }: SaleNote) =>
  [0, 1, 5].includes(status!) ? `录音${audioStatusText[status!]}，暂不支持分享` : ''

function wholeRecording({ id, duration, userName, startTime, endTime }: SaleNote): SharedPassage {
  // Without a duration the span of the times is used: 10:00 to 10:30 gives 1,800,000 ms. If that
  // is no number, it is 0.
  const length = Number(duration) || toTimestampMs(endTime) - toTimestampMs(startTime) || 0
  return {
    audioId: id,
    beginTime: 0,
    endTime: length,
    duration: length,
    majorName: userName ?? '',
    startTime: startTime ?? '',
  }
}

/** Shares a whole note. `onShared` runs once the chosen channel has taken over. */
export function useNoteShare(onShared: (note: SaleNote) => void) {
  const state = reactive({
    reason: '',
    voiceInfo: undefined as SharedPassage | undefined,
    showPosterPopup: false,
    showSelectMemberPopup: false,
  })

  let newest: SaleNote | undefined
  // Rows are told apart by id, so two notes can be shared at the same time.
  const { submit: onItemShare } = useRowSubmit(
    async (note: SaleNote, { type }: { type: string }, title: string, content: string) => {
      newest = note
      const reason = content || title
      const passage = wholeRecording(note)
      const { audioId, beginTime, endTime } = passage
      // Not awaited here: the link and the wait below use the same promise, so one record is
      // created.
      const record = createAudioShareRecord({ audioId, remark: reason, beginTime, endTime })
      const link = async () => createCaseLink((await record).data, voiceOutsideShareUrl)
      // Copying must begin within the tap, so the clipboard gets the link as a promise.
      const copying = type === 'copyLink' && copyText(link())
      // Waits for the copying too, so a failed link ends the share before the state changes or
      // success is shown.
      const [{ data: caseShareRecordId }] = await Promise.all([record, copying])
      // The user may be sharing another note by now.
      if (newest !== note) return
      Object.assign(state, { reason, voiceInfo: { ...passage, caseShareRecordId } })

      // Returns before onShared, since the colleagues are still to be chosen.
      if (type === 'shareFriend') return void (state.showSelectMemberPopup = true)
      if (type === 'wechat') await shareCaseToChat(await link(), title, content || originText(passage))
      else if (type === 'saveImage') state.showPosterPopup = true
      else if (type === 'copyLink') showToast('复制成功')
      onShared(note)
    },
    'id',
  )
  return { state, onItemShare }
}
