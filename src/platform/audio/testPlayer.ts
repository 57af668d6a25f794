/*
 * Gives a test one fake player, installed through `standIn` as what `createPlayer` returns, along
 * with its inner state and `report` to raise events by hand. Each `createPlayer` call yields the
 * same object.
 */
import { standIn } from '../phone'
import type { Player, PlayerEvents } from './player'

/** For tests: a player that does what it is told, and reports when the test says so. */
export function standInPlayer() {
  const hearers = new Map<string, ((about: unknown) => void)[]>()
  const sound = { src: '', at: 0, runs: false }
  const report = (event: keyof PlayerEvents, about?: unknown) =>
    hearers.get(event)?.forEach(hear => hear(about))
  const player = {
    title: '',
    startTime: 0,
    get src() {
      return sound.src
    },
    set src(to: string) {
      // The start time is read at this moment, so a test sees an effect only if it was set before
      // `src`.
      Object.assign(sound, { src: to, at: player.startTime })
    },
    play() {
      sound.runs = true
      report('play', { duration: 0 })
    },
    pause() {
      // Pausing an idle player reports nothing, so `stop()` then just resets the position.
      if (!sound.runs) return
      sound.runs = false
      report('pause')
    },
    stop() {
      player.pause()
      sound.at = 0
    },
    seek: (to: number) => void (sound.at = to),
    destroy: () => {},
    on: (event: string, hear: (about: unknown) => void) =>
      hearers.set(event, [...(hearers.get(event) ?? []), hear]),
  }
  const restore = standIn('audio', { createPlayer: () => player as unknown as Player })
  return { player, sound, report, restore }
}
