import talkUrl from './sample-talk.mp3?url'

let talkFile: Promise<Blob> | undefined
/** Without a network the sample could not be fetched for a recording. */
export function fetchSampleTalk(): Promise<Blob> {
  talkFile ??= fetch(talkUrl).then(response => response.blob())
  talkFile.catch(() => (talkFile = undefined))
  return talkFile
}

/** A talk between a consultant and a visitor, over and over, as a microphone would hear it. */
export async function openSampleVoice(): Promise<MediaStream> {
  const context = new AudioContext()
  const sound = await context.decodeAudioData(await (await fetchSampleTalk()).arrayBuffer())
  const talk = new AudioBufferSourceNode(context, { buffer: sound, loop: true })
  const microphone = context.createMediaStreamDestination()
  talk.connect(microphone)
  talk.start()
  const [track] = microphone.stream.getAudioTracks()
  const stop = track.stop.bind(track)
  track.stop = () => {
    stop()
    void context.close()
  }
  return microphone.stream
}
