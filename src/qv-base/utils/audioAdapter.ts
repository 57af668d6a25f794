import type { Player } from '@/platform/audio'
import { reportError } from '@/platform/log'
import type { PhoneError } from '@/platform/phone'

export interface AudioEvents {
  /** The track's duration; times are seconds. */
  onPlay: number
  /** Whole seconds since the last start, as at the end and the stop. */
  onPause: number
  onStop: number
  onPlayCompletion: number
  onPlayError: PhoneError
  onProgressChanged: number
  onCanplay: undefined
}
type Name = keyof AudioEvents
type Hear<N extends Name> = (about: AudioEvents[N]) => void
export type PlayReport = 'play' | 'pause' | 'end' | 'stop'

const step = 15
/** An address that is loaded already is not announced again. */
const canplayLimit = 2000

/** One set of actions and events over a player of the phone. */
export function createAudioAdapter(player: Player, report?: (what: PlayReport, seconds: number) => void) {
  const listeners: { [N in Name]: Hear<N>[] } = {
    onPlay: [],
    onPause: [],
    onStop: [],
    onPlayCompletion: [],
    onPlayError: [],
    onProgressChanged: [],
    onCanplay: [],
  }
  let startedAt = 0
  let canplayTimer: ReturnType<typeof setTimeout> | undefined

  const send = <N extends Name>(name: N, about: AudioEvents[N]) => {
    for (const hear of [...listeners[name]]) hear(about)
  }
  const seconds = () => (startedAt ? Math.floor((Date.now() - startedAt) / 1000) : 0)
  const canplay = () => {
    clearTimeout(canplayTimer)
    send('onCanplay', undefined)
  }

  player.on('play', ({ duration }) => {
    send('onPlay', duration || player.duration)
    startedAt = Date.now()
    report?.('play', 0)
  })
  player.on('pause', () => {
    send('onPause', seconds())
    report?.('pause', seconds())
  })
  player.on('stop', () => send('onStop', seconds()))
  player.on('ended', () => {
    send('onPlayCompletion', seconds())
    report?.('end', seconds())
  })
  player.on('error', error => {
    reportError('audio', error)
    send('onPlayError', error)
  })
  player.on('timeupdate', ({ currentTime }) => send('onProgressChanged', currentTime))
  player.on('canplay', canplay)

  const adapter = {
    player,
    on<N extends Name>(name: N, hear: Hear<N>): void {
      listeners[name]?.push(hear)
    },
    /** Without a function: everybody's listeners of that name. */
    off<N extends Name>(name: N, hear?: Hear<N>): void {
      if (!hear) listeners[name]?.splice(0)
      else if (listeners[name]?.includes(hear)) listeners[name].splice(listeners[name].indexOf(hear), 1)
    },
    /** Without an address it goes on where it was. */
    play(address = player.src, title?: string, start?: number): void {
      if (title) player.title = title
      if (address !== player.src) {
        player.startTime = start ?? 0
        player.src = address
      } else if (start !== undefined) player.seek(start)
      player.play()
    },
    pause: () => player.pause(),
    stop(): void {
      report?.('stop', seconds())
      player.stop()
    },
    destroy(): void {
      player.pause()
      adapter.stop()
    },
    preload(address: string): void {
      player.autoplay = false
      if (address !== player.src) {
        player.startTime = 0
        player.src = address
      }
      clearTimeout(canplayTimer)
      canplayTimer = setTimeout(canplay, canplayLimit)
    },
    seekTo: (to: number) => player.seek(to),
    fastForward: () => player.seek(player.currentTime + step),
    rewind: () => player.seek(Math.max(0, player.currentTime - step)),
    setPlaybackSpeed(rate: number): void {
      player.playbackRate = rate
    },
    getAudioSrc: () => player.src,
    setAutoPlay(is: boolean): void {
      player.autoplay = is
    },
    /** A finger on the slider: this player needs no word of it. */
    setTouching(_is: boolean): void {},
  }
  return adapter
}
export type AudioAdapter = ReturnType<typeof createAudioAdapter>
