/*
 * Plays one source at a time through a browser audio element and turns the element's events into
 * the player's own. Setting a source looks up its address where needed, hands it to the element
 * and starts it if playing is wanted. A start or a pause is mostly announced only when the element
 * reports it, which is later than the call. A position asked for too early waits in `kept` until
 * the metadata is there.
 */
import { sourceUrl } from '../files'
import { reportError } from '../log'
import { PhoneError } from '../phone'
import { leaveLockScreen, showOnLockScreen } from './lockScreen'
import { takeSound } from './oneSound'
import type { Player, PlayerEvents } from './player'

type Hear = (about: any) => void

const errors: Record<number, [PhoneError['reason'], string]> = {
  2: ['offline', '音频加载失败，请检查网络'],
  3: ['failed', '音频无法解码'],
  4: ['failed', '音频无法播放'],
}

export function createBrowserPlayer(): Player {
  const element = new Audio()
  element.preload = 'auto'
  const hearers = new Map<keyof PlayerEvents, Set<Hear>>()
  // Aborting this removes the element's listeners and mutes `emit`.
  const over = new AbortController()

  let source = ''
  /** The address of `source` is still being looked up. */
  let looking = false
  let failed = false
  // Playing has been asked for, though the element may still be loading; `sounding` turns true
  // only once it reports `playing`.
  let wanted = false
  let sounding = false
  let reachedCanplay = false
  // Position in seconds to apply once the metadata is loaded; undefined when nothing waits.
  let kept: number | undefined
  // The event that the element's next pause will be reported as.
  let pausedBy: 'pause' | 'stop' | 'ended' = 'pause'
  let until: number | undefined
  let endTimer: ReturnType<typeof setTimeout> | undefined
  let atEnd = false
  let leave = () => {}

  function emit<E extends keyof PlayerEvents>(event: E, about?: PlayerEvents[E]) {
    if (over.signal.aborted) return
    for (const hear of [...(hearers.get(event) ?? [])]) {
      try {
        hear(about)
      } catch (thrown) {
        reportError('player listener', thrown, event)
      }
    }
  }
  const fail = (error: PhoneError) => {
    failed = true
    wanted = sounding = false
    emit('error', error)
  }

  async function load(at = player.startTime) {
    const asked = source
    failed = sounding = reachedCanplay = atEnd = false
    kept = at || undefined
    if (!asked) {
      wanted = false
      // Emptied, the element reports no pause any more.
      leave()
      leaveLockScreen(player)
      element.removeAttribute('src')
      return element.load()
    }
    // A web address is taken at once, so that a start in the same tap counts as the user's.
    if (/^https?:/.test(asked)) return begin(asked)
    looking = true
    // The old source falls silent now. With `looking` set, its pause event leaves `wanted` alone,
    // so `begin` can still start the new one.
    element.pause()
    try {
      const url = await sourceUrl(asked)
      // Another source may have been set during the lookup; the late address is then dropped.
      if (asked === source) begin(url)
    } catch (thrown) {
      if (asked === source) fail(thrown as PhoneError)
    }
  }
  function begin(url: string) {
    looking = false
    if (over.signal.aborted) return
    element.src = url
    if (wanted) start()
  }
  function start() {
    leave = takeSound(player.pause)
    element.play().catch((thrown: DOMException) => {
      if (thrown.name !== 'NotAllowedError') return // An abort is a pause, the rest comes as the element's own error.
      wanted = false
      emit('error', new PhoneError('denied', '浏览器需要点击后才能播放'))
    })
  }

  /** `timeupdate` comes four times a second; a passage ends more exactly. */
  function watchEnd() {
    clearTimeout(endTimer)
    if (until === undefined || element.paused || element.currentTime >= until) return
    // Media seconds become real milliseconds: from 10 to 12 at rate 2 gives 1000.
    const left = ((until - element.currentTime) / element.playbackRate) * 1000
    endTimer = setTimeout(() => {
      if (until === undefined || element.paused) return
      // Playback may have lagged behind the timer. With `until` at 12, a position of 11.9 waits
      // again, while 11.98 counts as the end.
      if (element.currentTime < until - 0.03) return watchEnd()
      atEnd = true
      pauseFor('ended')
    }, left)
  }
  function pauseFor(reason: typeof pausedBy) {
    wanted = false
    clearTimeout(endTimer)
    // A paused element sends no pause event, so `pausedBy` stays untouched; false tells `stop` to
    // emit by itself.
    if (element.paused) return false
    pausedBy = reason
    element.pause()
    return true
  }

  const heard: Partial<Record<keyof HTMLMediaElementEventMap, () => void>> = {
    loadedmetadata() {
      if (kept !== undefined) element.currentTime = kept
      kept = undefined
    },
    canplay() {
      // The element can report this again after a seek or a stall; listeners hear it once per
      // load.
      if (reachedCanplay) return
      reachedCanplay = true
      emit('canplay')
      if (player.autoplay && element.paused) player.play()
    },
    playing() {
      watchEnd()
      if (sounding) return
      sounding = true
      showOnLockScreen(player)
      emit('play', { duration: player.duration })
    },
    pause() {
      const reason = pausedBy
      // Back to the default, for pauses that the browser itself causes.
      pausedBy = 'pause'
      sounding = false
      // A new source may have been asked to play since.
      if (element.paused && !looking) wanted = false
      leave()
      // At its end the element reports a pause first.
      if (element.ended) return
      showOnLockScreen(player)
      emit(reason)
    },
    ended() {
      sounding = wanted = false
      leave()
      emit('ended')
    },
    seeked: watchEnd,
    ratechange: watchEnd,
    timeupdate() {
      // Until the waiting position is applied, the element's own time would be misleading.
      if (kept === undefined) emit('timeupdate', { currentTime: element.currentTime })
    },
    waiting: () => emit('waiting'),
    error() {
      if (!source || looking) return
      const [reason, message] = errors[element.error?.code ?? 0] ?? ['failed', '音频无法播放']
      // Playing again continues from here.
      kept ??= element.currentTime
      fail(new PhoneError(reason, message, element.error?.code ?? 0))
    },
  }
  for (const [event, hear] of Object.entries(heard)) element.addEventListener(event, hear, over)

  const player: Player = {
    title: '',
    autoplay: false,
    startTime: 0,
    get src() {
      return source
    },
    set src(to) {
      // Setting the same source again does nothing, except after a failure, when it loads anew.
      if (to === source && !failed) return
      source = to
      wanted = player.autoplay
      void load()
    },
    get until() {
      return until
    },
    set until(to) {
      until = to
      atEnd = false
      watchEnd()
    },
    get playbackRate() {
      return element.defaultPlaybackRate
    },
    set playbackRate(to) {
      // Loading a source resets the rate to the default one, so both are set.
      element.defaultPlaybackRate = element.playbackRate = to
    },
    get volume() {
      return element.volume
    },
    set volume(to) {
      element.volume = Math.min(1, Math.max(0, to))
    },
    get currentTime() {
      return kept ?? element.currentTime
    },
    get duration() {
      return element.duration || 0
    },
    get paused() {
      return !wanted && element.paused
    },
    play() {
      if (over.signal.aborted || !source) return
      if (atEnd) player.seek(player.startTime)
      // `load` clears `failed` and sets a web address at once. `wanted` turns true only
      // afterwards, so that `begin` does not start it a second time.
      if (failed) void load(kept)
      wanted = true
      if (!looking) start()
    },
    pause() {
      pauseFor('pause')
    },
    stop() {
      if (!pauseFor('stop')) emit('stop')
      player.seek(player.startTime)
    },
    seek(seconds) {
      atEnd = false
      const to = Math.max(0, seconds)
      if (failed || looking || element.readyState < HTMLMediaElement.HAVE_METADATA) kept = to
      else element.currentTime = to
    },
    destroy() {
      // Comes first, so that the pause and the emptying below reach no listener.
      over.abort()
      hearers.clear()
      clearTimeout(endTimer)
      leave()
      leaveLockScreen(player)
      element.pause()
      element.removeAttribute('src')
      element.load()
    },
    on(event, hear) {
      if (!hearers.has(event)) hearers.set(event, new Set())
      hearers.get(event)!.add(hear)
      return () => player.off(event, hear)
    },
    off(event, hear) {
      if (hear) hearers.get(event)?.delete(hear)
      else hearers.delete(event)
    },
  }
  return player
}
