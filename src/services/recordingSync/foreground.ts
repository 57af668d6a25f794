/** Each time the app comes to the front, it looks once for what happened on the panel meanwhile. */
export interface ForegroundRecovery {
  generation: number
  estateId: string
  /** The file list is asked for more than once. */
  retryFileList: boolean
  /** The real state of the connection comes first. */
  reconcileConnection: boolean
  completed: boolean
  retainOnFailure: boolean
  /** Until a wake from outside. */
  waitForExternalWake: boolean
  retryAttempt: number
}

export interface Foreground {
  /** Grows each time the app is hidden. */
  generation: number
  registeredGeneration: number
  isHidden: boolean
  recovery?: ForegroundRecovery
  timer?: unknown
}

interface Registration {
  estateId: string
  /** Recovers again, even if it was done since the app came to the front. */
  forceRecovery?: boolean
  /** That of the pass under way. */
  runningGeneration?: number
}

/** The recovery of this time in front; nothing when it has had its own already. */
export function registerForegroundRecovery(
  foreground: Foreground,
  { estateId, forceRecovery = false, runningGeneration }: Registration,
): ForegroundRecovery | undefined {
  const { generation, registeredGeneration, recovery: pending } = foreground
  const again = { waitForExternalWake: false, retryAttempt: 0 }
  if (pending?.generation === generation) {
    Object.assign(
      pending,
      again,
      forceRecovery && { estateId, retryFileList: true, reconcileConnection: true },
    )
  } else {
    if (!forceRecovery && (registeredGeneration >= generation || runningGeneration === generation))
      return undefined
    // At the very first show nothing is known that could be outdated.
    const looksAgain = forceRecovery || generation > 0
    foreground.recovery = {
      generation,
      estateId,
      retryFileList: looksAgain,
      reconcileConnection: looksAgain,
      completed: false,
      retainOnFailure: false,
      ...again,
    }
  }
  foreground.registeredGeneration = generation
  return foreground.recovery
}
