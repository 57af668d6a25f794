import type { Component } from 'vue'

export interface ClosingOptions {
  savesGoOn?: boolean
  endsRecording?: boolean
}

/**
 * Functions that features provide to the base, which can't import them. A feature calls `provideFeature` in its `*.start.ts`;
 * until then `feature` returns undefined.
 */
export interface Features {
  /** Forms that people have filled in. */
  forms: { hasInput(): Promise<boolean>; mayCloseAll(options?: ClosingOptions): Promise<boolean> }
  /** Memos that were typed without a network. */
  memos: { sendUnsent(): Promise<unknown> | undefined }
  phoneRecording: { isSending(): boolean }
  /** The review of a customer, which goes on outside the pages. Resolves to false when it could not be sent. */
  reviews: { sendRunning(): Promise<boolean> }
  /** Installs the sales module as the whole app and resolves to its first page. */
  standaloneModule: { install(): Promise<string> }
  /** The sales module's own session, which must not outlast the app's. */
  moduleSession: { end(): Promise<void> }
  recordingSync: {
    initRecordingSyncCoordinator(): void
    requestRecordingSync(trigger: string): Promise<unknown> | void
    markRecordingSyncHidden(): void
    persistTasks(): void
    resetRecordingSyncForAccount(): Promise<unknown>
  }
  /** The customer's service score in a popup, for the guided review. */
  serviceScore: { loadDetailPopup(): Promise<Component> }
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
