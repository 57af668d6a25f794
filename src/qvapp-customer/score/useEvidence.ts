/*
 * Fills the state of the evidence popup. `openEvidence` shows an item's texts at once and adds the
 * addresses of its recordings when they have all been answered. Openings can overlap, so an answer
 * counts only for the latest one and only while the popup is shown.
 */
import { reactive } from 'vue'
import { getAudioInfo } from '@/api/audioApi'
import type { EvidenceDetail } from '@/components/recording/useEvidencePlayer'
import { useLatest } from '@/composables/useLatest'
import type { GridItem } from './scoreSheet'

/** The inputs of the evidence popup; the recordings' addresses load after it has opened. */
export function useEvidence() {
  const { begin } = useLatest()
  const evidence = reactive({
    show: false,
    title: '',
    description: '',
    achievement: '',
    reason: '',
    detail: {} as EvidenceDetail,
    audioUrls: {} as Record<string, string>,
    audioLoading: false,
  })

  async function openEvidence(item: GridItem) {
    // Taken before any waiting, so that a later opening makes this one outdated.
    const isLatest = begin()
    const segments = (item.evidences ?? []).map(one => ({
      audioId: one.audioId,
      startOffset: one.beginTime,
      endOffset: one.endTime,
      text: one.originalText,
    }))
    // Replaces every field, so nothing of the item shown before remains, its addresses included.
    Object.assign(evidence, {
      show: true,
      title: item.title,
      description: item.judgementDescription,
      achievement: item.levelName,
      reason: item.judgementReason,
      detail: { segments },
      audioUrls: {},
      audioLoading: true,
    })
    // Segments that share a recording cause one request. A failed one gives an empty address and
    // does not hold up the others.
    const addresses = await Promise.all(
      [...new Set(segments.map(({ audioId }) => audioId))].map(async id => {
        const answer = await getAudioInfo({ id, audioType: 1 }).catch(() => undefined)
        return [id, answer?.data?.fileId?.url ?? '']
      }),
    )
    // An outdated opening must leave `audioLoading` alone too, as it now belongs to the newer one.
    if (!isLatest() || !evidence.show) return
    evidence.audioUrls = Object.fromEntries(addresses.filter(([, url]) => url))
    evidence.audioLoading = false
  }
  return { evidence, openEvidence }
}
