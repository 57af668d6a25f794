import { definePart } from '../context'
import { useRecordingCenter } from '../useRecordingCenter'

export default definePart(detail => {
  const { load, transcript, retryTranscription } = useRecordingCenter()
  detail.add('kinds', { id: 'recordingCenter', when: () => detail.isRecordingCenterType, load, transcript })
  detail.offer({ retryTranscription })
})

declare module '../commands' {
  interface Commands {
    /** Of a recording of the recording centre whose transcription has failed. */
    retryTranscription(): Promise<unknown>
  }
}
