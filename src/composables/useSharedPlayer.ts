import { onScopeDispose } from 'vue'
import { obtainAudioContext } from '@/qv-base/composables/useGlobalBGPlayer'
import type { AudioEvents } from '@/qv-base/utils/audioAdapter'

export type SharedPlayerHears = { [Name in keyof AudioEvents]?: (about: AudioEvents[Name]) => void }

/** Several pages live at once, each with its bar; the bar that played last has the app's one player. */
let owner: object | undefined

/** The app's shared player for one bar, which hears it only while it is the bar's own. `lost`: another took it. */
export function useSharedPlayer(hears: SharedPlayerHears, lost: () => void = () => {}) {
  const bar = { lost }
  const player = obtainAudioContext()
  const isOwn = () => owner === bar

  const leave = Object.entries(hears).map(([name, hear]) => {
    const event = name as keyof AudioEvents
    const own = (about: any) => void (isOwn() && (hear as (about: any) => void)(about))
    player.on(event, own)
    return () => player.off(event, own)
  })
  onScopeDispose(() => {
    leave.forEach(off => off())
    if (!isOwn()) return
    player.stop()
    // The lock screen would start it again without its page.
    player.player.src = ''
    owner = undefined
  })

  return {
    player,
    isOwn,
    take() {
      const before = owner as typeof bar | undefined
      owner = bar
      if (before !== bar) before?.lost()
    },
  }
}
