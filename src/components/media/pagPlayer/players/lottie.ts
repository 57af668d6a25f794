/*
 * Plays a Lottie text as an SVG in the element, behind the `Player` interface. The library starts
 * paused and without repeats; `apply` and `play` follow from the renderer. `end` and `repeat` come
 * from the library's events, while `start` and `cancel` are told by the methods here.
 */
import player from 'lottie-web/build/player/lottie_light'
import type { ScaleMode } from '../config'
import type { CreatePlayer } from './player'

/**
 * Values of the SVG attribute `preserveAspectRatio`: `meet` shows the whole picture, `slice` fills
 * the box and crops, `none` distorts.
 */
const fits: Record<ScaleMode, string> = {
  none: 'xMidYMid meet',
  stretch: 'none',
  'letter-box': 'xMidYMid meet',
  zoom: 'xMidYMid slice',
}

export const createLottiePlayer: CreatePlayer = async (bytes, element, config, tell) => {
  const animationData = JSON.parse(new TextDecoder().decode(bytes))
  const animation = player.loadAnimation({
    container: element,
    renderer: 'svg',
    autoplay: false,
    loop: false,
    animationData,
  })
  animation.addEventListener('complete', () => tell('end'))
  animation.addEventListener('loopComplete', () => tell('repeat'))

  // 0 becomes true, which loops for ever; 1 becomes 0, no further round; 3 becomes 2.
  const setRepeatCount = (count: number) => {
    // The player counts the rounds after the first.
    animation.loop = (count === 0 || count - 1) as boolean
  }
  const setScaleMode = (mode: ScaleMode) =>
    element.querySelector('svg')?.setAttribute('preserveAspectRatio', fits[mode])
  // Never 0, because `progress` divides by it.
  const frames = () => animation.totalFrames || 1

  return {
    width: animationData.w || 0,
    height: animationData.h || 0,
    get isPlaying() {
      return !animation.isPaused
    },
    get progress() {
      return animation.currentFrame / frames()
    },
    get durationMs() {
      return animation.getDuration() * 1000
    },
    apply({ repeatCount, scaleMode }) {
      setRepeatCount(repeatCount)
      setScaleMode(scaleMode)
    },
    play() {
      // Leaves a running animation alone, so that `start` isn't told twice.
      if (!animation.isPaused) return
      // An animation that has ended starts again from its first frame.
      if (animation.currentFrame >= frames() - 1) animation.goToAndStop(0)
      animation.play()
      tell('start')
    },
    pause: () => animation.pause(),
    stop() {
      // Read before `stop()`, which pauses the animation. Stopping one that already stands still
      // tells nothing.
      const played = !animation.isPaused
      animation.stop()
      if (played) tell('cancel')
    },
    setProgress(progress) {
      // Frames count from 0: of 60, progress 1 goes to frame 59. The `true` below marks the number
      // as a frame, not a time.
      const frame = progress * (frames() - 1)
      if (animation.isPaused) animation.goToAndStop(frame, true)
      else animation.goToAndPlay(frame, true)
    },
    setRepeatCount,
    setScaleMode,
    freeCache: () => {},
    resize: () => animation.resize(),
    destroy: () => animation.destroy(),
  }
}
