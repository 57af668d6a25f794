/*
 * The contract between the renderer and the two players, so that it can drive either without
 * knowing the file's format.
 */
import type { PagConfig, PagState, ScaleMode } from '../config'

export type AnimationEvent = 'start' | 'end' | 'cancel' | 'repeat'

/** What both kinds of animation file can do. */
export interface Player extends Readonly<PagState> {
  readonly width: number
  readonly height: number
  apply(config: PagConfig): void
  play(): unknown
  pause(): void
  stop(): unknown
  setProgress(progress: number): unknown
  setRepeatCount(count: number): void
  setScaleMode(mode: ScaleMode): void
  freeCache(): void
  resize(): void
  destroy(): void
}

/**
 * Rejects when the bytes can't be played. Whoever receives the player has to destroy it.
 */
export type CreatePlayer = (
  bytes: ArrayBuffer,
  element: HTMLElement,
  config: PagConfig,
  tell: (event: AnimationEvent) => void,
) => Promise<Player>
