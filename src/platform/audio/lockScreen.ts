/*
 * Mirrors one player into the browser's media session and routes the session's buttons back to
 * that player. `shown` remembers whose handlers are installed, so a repeated call for the same
 * player refreshes title, state and position, while another player first replaces the handlers.
 */
import type { Player } from './player'

const actions = ['play', 'pause', 'stop', 'seekto', 'seekbackward', 'seekforward'] as const
let shown: Player | undefined

/** Title and controls of the player that sounds, on the lock screen and in the notifications. */
export function showOnLockScreen(player: Player) {
  const session = navigator.mediaSession
  if (!session) return
  // Stepping back 15 s from second 6 lands at 0, not at -9.
  const step = (seconds: number) => player.seek(Math.max(0, player.currentTime + seconds))
  const act: Record<(typeof actions)[number], MediaSessionActionHandler> = {
    play: () => player.play(),
    pause: () => player.pause(),
    stop: () => player.stop(),
    seekto: ({ seekTime }) => player.seek(seekTime ?? 0),
    seekbackward: ({ seekOffset }) => step(-(seekOffset ?? 15)),
    seekforward: ({ seekOffset }) => step(seekOffset ?? 15),
  }
  if (shown !== player)
    for (const action of actions) attempt(() => session.setActionHandler(action, act[action]))
  shown = player
  session.metadata = new MediaMetadata({ title: player.title || document.title })
  session.playbackState = player.paused ? 'paused' : 'playing'
  const { duration, currentTime, playbackRate } = player
  // `setPositionState` throws for a position beyond the duration, hence the cap below: 30.2 of 30
  // is reported as 30.
  if (duration > 0 && Number.isFinite(duration))
    attempt(() =>
      session.setPositionState({ duration, playbackRate, position: Math.min(currentTime, duration) }),
    )
}

export function leaveLockScreen(player: Player) {
  // A replaced player must not clear its successor's controls. Without a media session `shown`
  // stays undefined, so the lines below aren't reached either.
  if (shown !== player) return
  shown = undefined
  const session = navigator.mediaSession
  session.metadata = null
  session.playbackState = 'none'
  for (const action of actions) attempt(() => session.setActionHandler(action, null))
}

/** Browsers know different actions and throw at the others. */
function attempt(work: () => void) {
  try {
    work()
  } catch {}
}
