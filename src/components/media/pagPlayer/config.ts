/**
 * The settings, commands and state that the renderer and its players share, with parsers for loose
 * values. A parser replaces what it can't use by a default and cuts what is out of range to a
 * limit, so players needn't check again.
 */
export type ScaleMode = 'none' | 'stretch' | 'letter-box' | 'zoom'

export interface PagConfig {
  /** A file of the app package. */
  src: string
  autoplay: boolean
  /** 0 plays without end. */
  repeatCount: number
  scaleMode: ScaleMode
  maxFrameRate: number
  cacheEnabled: boolean
  videoEnabled: boolean
  webFirstFrame: boolean
}
/**
 * The types without a payload are also method names of `Player`: the renderer calls the method by
 * that name.
 */
export type PagCommand =
  | { type: 'play' | 'pause' | 'stop' | 'freeCache' | 'destroy' }
  | { type: 'setProgress'; payload: { progress: number } }
  | { type: 'setRepeatCount'; payload: { count: number } }
  | { type: 'setScaleMode'; payload: { mode: ScaleMode } }

export interface PagState {
  isPlaying: boolean
  progress: number
  durationMs: number
}

/**
 * "2.9" gives 2, while -1 and "abc" give 1. Null counts as 0, which is endless.
 */
export const repeatCountOf = (value: unknown) => {
  const count = Number(value)
  return Number.isFinite(count) && count >= 0 ? Math.trunc(count) : 1
}

export const scaleModeOf = (value: unknown): ScaleMode => {
  const mode = String(value).trim()
  return mode === 'none' || mode === 'stretch' || mode === 'zoom' ? mode : 'letter-box'
}

/**
 * 240 gives 120, 29.97 gives 29, and 0 or text gives 60.
 */
export const frameRateOf = (value: unknown) => {
  const rate = Number(value)
  return Number.isFinite(rate) && rate > 0 ? Math.min(120, Math.trunc(rate)) : 60
}

export const progressOf = (value: unknown) => {
  const progress = Number(value)
  return Number.isFinite(progress) ? Math.min(1, Math.max(0, progress)) : 0
}
