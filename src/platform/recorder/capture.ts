import captureCode from './capture.worklet.js?raw'
import captureUrl from './capture.worklet.js?url&no-inline'
import { loadEncoder } from './encoder'
import type { EncoderStart, FromEncoder, ToEncoder } from './encoder.worker'
import { openMicrophone, watchMicrophone } from './microphone'
import { kbpsFor } from './rates'

export interface Capture {
  kbps: number
  pause(): void
  resume(): void
  /** Gives the microphone back; the last piece has then been handed over. */
  end(): Promise<void>
}

interface Hearers {
  piece(data: Blob, seconds: number): void
  /** 1 ended by itself, 101 taken by somebody else. The sound so far still waits for `end`. */
  broken(code: 1 | 101): void
}

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

let captureCopy: string | undefined
async function addCapture({ audioWorklet }: AudioContext) {
  captureCopy ??= URL.createObjectURL(new Blob([captureCode], { type: 'text/javascript' }))
  // The copy needs no network, but a site's security policy may forbid it.
  await audioWorklet.addModule(captureCopy).catch(() => audioWorklet.addModule(captureUrl))
}

async function openContext(options: AudioContextOptions) {
  const context = new AudioContext(options)
  try {
    await addCapture(context)
    return context
  } catch (thrown) {
    void context.close()
    throw thrown
  }
}

/** Browsers that cannot record at any other rate than the sound card's throw: then it is that one. */
async function connect(stream: MediaStream, wanted: Promise<AudioContext>) {
  let context: AudioContext | undefined
  try {
    context = await wanted
    return { context, source: context.createMediaStreamSource(stream) }
  } catch {
    void context?.close()
    const own = await openContext({})
    return { context: own, source: own.createMediaStreamSource(stream) }
  }
}

/** From the microphone over the encoder to MP3, in pieces of a second. */
export async function startCapture(rate: number, hear: Hearers): Promise<Capture> {
  // Made ready while the microphone opens: the first words count.
  const wanted = openContext({ sampleRate: rate })
  wanted.catch(() => {})
  const stream = await openMicrophone().catch(thrown => {
    wanted.then(context => context.close()).catch(() => {})
    throw thrown
  })
  const open = [() => stream.getTracks().forEach(track => track.stop())]
  const close = () => open.splice(0).forEach(end => end())
  try {
    const { context, source } = await connect(stream, wanted)
    open.push(() => void context.close())
    const sound = new MessageChannel()
    const node = new AudioWorkletNode(context, 'capture', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    node.port.postMessage(sound.port2, [sound.port2])
    source.connect(node)
    if (context.state !== 'running') await Promise.race([context.resume(), wait(1000)])

    // Until the encoder is there, the sound waits in its channel.
    const encoder = await loadEncoder()
    const control = new MessageChannel()
    open.push(() => control.port2.close())
    const kbps = kbpsFor(context.sampleRate)
    const start: EncoderStart = { rate: context.sampleRate, kbps, sound: sound.port1, control: control.port1 }
    encoder.postMessage(start, [sound.port1, control.port1])
    const tell = (message: ToEncoder) => control.port2.postMessage(message)

    const stopWatching = watchMicrophone(stream, hear.broken)
    let finished = () => {}
    const over = new Promise<void>(resolve => (finished = resolve))
    control.port2.onmessage = ({ data }: MessageEvent<FromEncoder>) => {
      if (data.data.size) hear.piece(data.data, data.seconds)
      if (data.last) finished()
    }
    const failed = () => {
      finished()
      hear.broken(1)
    }
    encoder.addEventListener('error', failed)
    open.push(() => encoder.removeEventListener('error', failed))
    // A call stops all sound of the page, on some phones without a word about the microphone.
    context.onstatechange = async () => {
      if (context.state === 'running' || context.state === 'closed') return
      await Promise.race([context.resume().catch(() => {}), wait(3000)])
      if ((context.state as string) !== 'running') hear.broken(document.hidden ? 1 : 101)
    }

    return {
      kbps,
      pause: () => tell('pause'),
      resume: () => tell('resume'),
      async end() {
        stopWatching()
        context.onstatechange = null
        // Reaches the encoder after the last piece of sound, but never from a suspended context.
        node.port.postMessage('end')
        await Promise.race([over, wait(500)])
        tell('end')
        await Promise.race([over, wait(2000)])
        close()
      },
    }
  } catch (thrown) {
    close()
    throw thrown
  }
}
