/*
 * Registers the recording centre as a kind of page, with loading, transcript and retry taken from
 * one `useRecordingCenter` call.
 */
import { definePart } from '../context'
import { useRecordingCenter } from '../useRecordingCenter'

export default definePart(detail => {
  const { load, transcript, retryTranscription } = useRecordingCenter()
  detail.add('kinds', { id: 'recordingCenter', when: () => detail.isRecordingCenterType, load, transcript })
  return { retryTranscription }
})
