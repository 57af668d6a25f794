import type { PhoneError } from '../phone'

export interface PlayerEvents {
  canplay: void
  play: { duration: number }
  pause: void
  stop: void
  ended: void
  timeupdate: { currentTime: number }
  waiting: void
  error: PhoneError
}
/** Times in seconds. */
export interface Player {
  src: string
  title: string
  autoplay: boolean
  /** Where the next new source starts. */
  startTime: number
  /** Stops there with `ended`: the end of a passage. */
  until: number | undefined
  playbackRate: number
  volume: number
  readonly currentTime: number
  readonly duration: number
  readonly paused: boolean
  play(): void
  pause(): void
  stop(): void
  seek(seconds: number): void
  destroy(): void
  on<E extends keyof PlayerEvents>(event: E, hear: (about: PlayerEvents[E]) => void): () => void
  off<E extends keyof PlayerEvents>(event: E, hear?: (about: PlayerEvents[E]) => void): void
}
