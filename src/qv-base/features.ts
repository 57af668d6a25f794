/**
 * What features hand to the base, which imports none of them. A feature calls `provideFeature` in its `*.start.ts`;
 * until then `feature` answers nothing, and there is no guard to ask and nothing to wake.
 */
export interface Features {
  recordingSync: {
    initRecordingSyncCoordinator(): void
    requestRecordingSync(trigger: string): Promise<unknown> | void
    markRecordingSyncHidden(): void
    persistTasks(): void
    resetRecordingSyncForAccount(): Promise<unknown>
  }
  voiceSales: {
    isNavigationRestricted(): boolean
    requestFinishConfirmation(): void
  }
}

const provided: Partial<Features> = {}

export function provideFeature<N extends keyof Features>(name: N, functions: Features[N]) {
  provided[name] = functions
}

export const feature = <N extends keyof Features>(name: N): Features[N] | undefined => provided[name]
