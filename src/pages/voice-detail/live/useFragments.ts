import { getVisitFragments, type VisitAudioFragment } from '@/api/realTimeApi'
import { useLatest } from '@/composables/useLatest'
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { useVoiceDetail } from '../context'
import { keepPlaying, receptionFileName, receptionSpan } from './receptionSound'

/** The sound of a reception, as far as the badge has sent it. */
export function useFragments(visitId: () => string) {
  const detail = useVoiceDetail()
  const { begin } = useLatest()

  function apply(answer: VisitAudioFragment[]) {
    const current = detail.currentAudioFragment
    const pieces = keepPlaying(answer, current)
    detail.audioIds = pieces.map(({ fileId }) => fileId.id)
    const newest = pieces.at(-1)
    if (current) {
      // An earlier piece may arrive late.
      const index = detail.audioIds.indexOf(current.fileId.id)
      if (index >= 0) detail.activeAudioIndex = index
    } else if (newest) {
      detail.activeAudioIndex = pieces.length - 1
      detail.currentAudioFragment = newest
      Object.assign(detail.audioInfo, {
        audioId: pieces[0].fileId.id,
        audioName: receptionFileName(pieces[0].startTime),
        fileId: newest.fileId,
        audioType: '1',
      })
    }
    detail.audioInfo.durationInfo = receptionSpan(pieces)
    // Last: the player takes its place as soon as there are pieces.
    detail.fragmentsList = pieces
  }

  return async function fetchAudioFragment(options?: Pick<HttpRequestOptions, 'isShowToast'>) {
    const isLatest = begin()
    const { data } = await getVisitFragments(visitId(), options)
    // An answer without pieces takes nothing back.
    if (isLatest() && data?.length) apply(data)
  }
}
