let pauseCurrent: (() => void) | undefined

export const isSounding = () => !!pauseCurrent

/** One sound at a time: whoever starts pauses the one before. The answer says that the sound is over. */
export function takeSound(pause: () => void): () => void {
  const before = pauseCurrent
  pauseCurrent = pause
  if (before !== pause) before?.()
  return () => {
    if (pauseCurrent === pause) pauseCurrent = undefined
  }
}
