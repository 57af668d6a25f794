import { getCurrentScope, onScopeDispose } from 'vue'
import { createBrowserPlayer } from './audio/browserPlayer'
import type { Player } from './audio/player'
import { facility } from './phone'

export type { Player }

/** Lives until `destroy()`. */
export const { createPlayer } = facility('audio', { createPlayer: (): Player => createBrowserPlayer() })

/** Ends with the page or component that is being set up. */
export function usePlayer(): Player {
  const player = createPlayer()
  if (getCurrentScope()) onScopeDispose(() => player.destroy())
  return player
}
