/*
 * Turns the speech hits behind some match records into clips for the audio player. `play` takes a
 * loader, so that fetching the records also runs behind the loading indicator, then looks up the
 * hits and opens the player.
 */
import { ref, shallowRef } from 'vue'
import { getSpeechHitList } from '@/api/speechModelApi'
import type { FragmentItem } from '@/components/recording/AudioFragment.vue'
import { useSubmit } from '@/composables/useSubmit'
import { masked } from '@/platform/masked'
import type { HitMatches } from './api/dailyReport'

/** Runs one task at a time behind the loading indicator; the HTTP layer toasts a failure. */
export const useWithLoading = <A extends unknown[]>(task: (...args: A) => Promise<unknown>) =>
  useSubmit(async (...args: A) => {
    await masked('', () => task(...args))
    // The task's own result is dropped; true tells the caller that it went through.
    return true
  }).submit

async function clipsOf(records: HitMatches[] | null | undefined): Promise<FragmentItem[]> {
  const matches = (records ?? []).flatMap(record => record?.matches ?? [])
  if (!matches.length) return []
  // The two lists are parallel: position n in both belongs to match n. A missing id becomes ''
  // instead of being left out, which would shift the rest.
  const { data } = await getSpeechHitList({
    fileIdList: matches.map(match => match.fileId?.id ?? ''),
    speechIdList: matches.map(match => match.speechId ?? ''),
  })
  return (data ?? []).flatMap(({ fileId, hitItemList }) =>
    (hitItemList ?? []).map(hit => ({
      ...hit,
      id: fileId?.audioId,
      url: fileId?.url,
      beginTime: Number(hit.beginTime),
      endTime: Number(hit.endTime),
      text: hit.textContext || hit.text,
    })),
  )
}

/** The state of an `AudioFragment` that plays the hits behind some records. */
export function useHitClips() {
  const clips = shallowRef<FragmentItem[]>([])
  const showClips = ref(false)
  const play = useWithLoading(
    async (load: () => Promise<HitMatches[] | null | undefined>, label?: object) => {
      // The label is spread last, so its fields win over those of the clip. The clips are in place
      // before the player shows.
      clips.value = (await clipsOf(await load())).map(clip => ({ ...clip, ...label }))
      showClips.value = true
    },
  )
  return { clips, showClips, play }
}
