import { ref } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { usePlayer } from '@/platform/audio'
import { reportError } from '@/platform/log'
import { onPageHide } from '@/platform/pages'
import { underLoading } from '@/qvapp-vrz/components/customerActions/actionSteps'
import { fetchRecordUrl } from '@/qvapp-vrz/util/api/customerHistory'
import type { Id } from '@/qvapp-vrz/util/api/records'

/** Plays the recordings of calls. While one plays, a tap on any recording pauses. */
export function useCallPlayback() {
  const player = usePlayer()
  const playRecordId = ref<Id>()
  let curSrc = ''
  const stopped = () => (playRecordId.value = undefined)

  function pause() {
    player.pause()
    stopped()
  }

  const { submit: playAudio } = useSubmit(async (recordId: Id) => {
    const { data } = await underLoading(fetchRecordUrl({ recordId }))
    if (!data) return
    const wasPlaying = playRecordId.value !== undefined
    // A plain address keeps the escapes in its signature.
    const address = data.includes('://') ? data : decodeURIComponent(data)
    if (address !== curSrc) player.src = curSrc = address
    if (wasPlaying) return pause()
    player.play()
    playRecordId.value = recordId
  })

  player.on('ended', stopped)
  // A call or another app may pause it.
  player.on('pause', stopped)
  player.on('error', error => {
    reportError('call recording', error)
    stopped()
  })
  onPageHide(pause)
  return { playRecordId, playAudio }
}
