/*
 * Gives the list of steps one set of controls for two ways of playing. With the recording page
 * beneath, orders go out as events and that page reports back the current file and play state;
 * otherwise the calls go to the list's own player. Choosing a step may first load its sound, and a
 * newer choice cancels what is left of an older one.
 */
import { computed, nextTick, ref, type Ref } from 'vue'
import type { RealTimeRecordStep, VisitAudioFragment } from '@/api/realTimeApi'
import { useLatest } from '@/composables/useLatest'
import { type Events, events, useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { routeBeneath } from '../pageBeneath'
import type { Player } from '../usePlayback'
import { pieceOf } from './hourGroups'

/**
 * Plays pieces of a reception from the list of its steps: through the recording page when the list was opened from
 * there, else by a player of its own.
 */
export function usePieceControl(
  pieces: Readonly<Ref<VisitAudioFragment[]>>,
  loadPieces: () => Promise<unknown>,
  own: Readonly<Ref<Player | null>>,
) {
  // Decided once during setup; the listeners below and every control rely on it staying the same.
  const isRemote = routeBeneath(usePage()) === 'pages/voice-detail/index'

  const { begin } = useLatest()
  const currentFileId = ref('')
  const playStatus = ref(false)
  const rate = ref(1)
  const tell = (order: Events[typeof voiceDetailEvents.changeAudio]) =>
    events.emit(voiceDetailEvents.changeAudio, order)

  if (isRemote) {
    useEvent(voiceDetailEvents.detailChangeAudio, fileId => (currentFileId.value = fileId))
    useEvent(voiceDetailEvents.detailChangeAudioStatus, playing => (playStatus.value = playing))
  }

  return {
    isRemote,
    currentFileId,
    playStatus,
    rate,
    /** Where the own player begins. */
    firstIndex: computed(() => {
      // Ids are compared as text, since either side may be a number. Without a match the player
      // begins at 0.
      const index = pieces.value.findIndex(({ fileId }) => String(fileId.id) === String(currentFileId.value))
      return Math.max(0, index)
    }),
    async choose(step: RealTimeRecordStep) {
      const isLatest = begin()
      // Set before any loading, so the chosen step is marked at once, even if its sound comes
      // later.
      currentFileId.value = step.fileId
      // A step may be known before its sound.
      if (pieceOf(pieces.value, step) < 0) {
        await loadPieces()
        // Lets Vue pass the loaded pieces on before an index into them is used.
        await nextTick()
        // Another step was chosen during the wait. Going on would play the older one over it.
        if (!isLatest()) return
      }
      // Searched again, because loading may have added pieces and moved the places.
      const index = pieceOf(pieces.value, step)
      // The recording page counts places from 1, so index 1 is sent as 2. A step whose sound was
      // not found is sent as 0.
      if (isRemote) return tell({ type: 'index', index: index + 1 })
      if (index < 0) return
      // The speed may have been set while there was no player yet, so it is applied again with
      // each choice.
      own.value?.setSpeed(rate.value)
      own.value?.reset(index)
      own.value?.play()
    },
    play: () => (isRemote ? tell({ type: 'play' }) : own.value?.play()),
    pause: () => (isRemote ? tell({ type: 'pause' }) : own.value?.pauseAudio()),
    setRate(now: number) {
      // Kept here as well, so that the next choice can hand it to the own player.
      rate.value = now
      if (isRemote) tell({ type: 'rate', rate: now })
      else own.value?.setSpeed(now)
    },
  }
}
