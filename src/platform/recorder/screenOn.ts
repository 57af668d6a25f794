/** Browsers stop the microphone of a locked phone. The answer lets the screen go dark again. */
export function keepScreenOn(): () => void {
  const over = new AbortController()
  let lock: WakeLockSentinel | undefined
  async function hold() {
    if (document.hidden) return
    const held = await navigator.wakeLock?.request('screen').catch(() => undefined)
    if (over.signal.aborted) void held?.release()
    else lock = held
  }
  // The browser takes it back whenever the page is hidden.
  document.addEventListener('visibilitychange', hold, over)
  void hold()
  return () => {
    over.abort()
    void lock?.release()
  }
}
