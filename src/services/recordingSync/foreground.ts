/** Each time the app comes to the front, it looks once for what happened on the badge meanwhile. */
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

export interface Registration {
  pending?: ForegroundRecovery
  /** Of now. */
  generation: number
  registeredGeneration: number
  /** That of the pass under way. */
  runningGeneration?: number
  estateId: string
  forceRecovery: boolean
}

/** The recovery of this time in front; nothing when it has had its own already. */
export function registerForegroundRecovery(now: Registration): ForegroundRecovery | undefined {
  const { pending, generation, estateId, forceRecovery } = now
  const again = { waitForExternalWake: false, retryAttempt: 0 }
  if (pending?.generation === generation)
    return Object.assign(
      pending,
      again,
      forceRecovery && { estateId, retryFileList: true, reconcileConnection: true },
    )
  if (!forceRecovery && (now.registeredGeneration >= generation || now.runningGeneration === generation))
    return undefined
  // At the very first show nothing is known that could be outdated.
  const looksAgain = forceRecovery || generation > 0
  return {
    generation,
    estateId,
    retryFileList: looksAgain,
    reconcileConnection: looksAgain,
    completed: false,
    retainOnFailure: false,
    ...again,
  }
}
