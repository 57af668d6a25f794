/*
 * Tracks the recording that is open and the ids before and after it, with 0 where there is no
 * neighbour. Several ids are walked by index; a single id has its neighbours asked from the server
 * after each step.
 */
import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import { getAdjacentAudios } from './api'

type Id = string | number

/** The current recording and its neighbours: from the list of ids or, for a single id, from the server. */
export function useRecordingSequence(idList: string) {
  const ids = idList.split(',').filter(Boolean)
  const state = reactive({ id: '', preAudioId: 0 as Id, nextAudioId: 0 as Id })
  const { begin } = useLatest()
  let audioIndex = 0

  async function select(id: string) {
    Object.assign(state, { id, preAudioId: ids[audioIndex - 1] ?? 0, nextAudioId: ids[audioIndex + 1] ?? 0 })
    if (ids.length !== 1) return
    Object.assign(state, { preAudioId: 0, nextAudioId: 0 })
    // Steps may follow each other faster than the answers, so an answer to an earlier one is
    // dropped. A failed request is reported and leaves both neighbours at 0.
    const isLatest = begin()
    const response = await getAdjacentAudios(id).catch(error => reportError('adjacent recordings', error))
    if (isLatest())
      Object.assign(state, { preAudioId: response?.data?.pre ?? 0, nextAudioId: response?.data?.next ?? 0 })
  }

  function clickAudio(direction: 'pre' | 'next') {
    audioIndex += direction === 'pre' ? -1 : 1
    return select(String(direction === 'pre' ? state.preAudioId : state.nextAudioId))
  }

  void select(ids[0] ?? '')
  return { state, firstId: ids[0] ?? '', clickAudio }
}
