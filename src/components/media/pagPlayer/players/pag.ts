/*
 * Plays a PAG file on a canvas that it adds to the element, behind the `Player` interface.
 * Creating a player waits for the shared library, then loads the file, sizes the canvas and makes
 * a view on it. From then on the methods pass through to that view, and its four events are told
 * to the renderer.
 */
import wasm from '/node_modules/libpag/lib/libpag.wasm?url'
import { PAGInit } from 'libpag'
import type { ScaleMode } from '../config'
import type { CreatePlayer } from './player'

const scaleModes: Record<ScaleMode, number> = { none: 0, stretch: 1, 'letter-box': 2, zoom: 3 }

/**
 * Holds the promise, not its result, so players created at the same time share one start of the
 * library.
 */
let library: ReturnType<typeof PAGInit> | undefined

/**
 * Sizes the drawing buffer in device pixels, at most two for a CSS pixel: a box 300 wide at ratio
 * 3 gets 600. A hidden box measures 0 and still gets 1.
 */
function fitCanvas(canvas: HTMLCanvasElement) {
  const { clientWidth, clientHeight } = canvas.parentElement ?? canvas
  const ratio = Math.min(devicePixelRatio || 1, 2)
  canvas.width = Math.max(1, Math.round(clientWidth * ratio))
  canvas.height = Math.max(1, Math.round(clientHeight * ratio))
}

export const createPagPlayer: CreatePlayer = async (bytes, element, config, tell) => {
  const PAG = await (library ??= PAGInit({ locateFile: () => wasm }))
  const file = await PAG.PAGFile.load(bytes)
  if (!file) throw new Error('no PAG file')
  const canvas = element.appendChild(document.createElement('canvas'))
  fitCanvas(canvas)
  const view = await PAG.PAGView.init(file, canvas, { firstFrame: config.webFirstFrame, useCanvas2D: true })
  // The renderer gets no player to destroy when this throws, so the file and the canvas are
  // released here.
  if (!view) {
    file.destroy()
    canvas.remove()
    throw new Error('no PAG view')
  }
  view.addListener('onAnimationStart' as never, () => tell('start'))
  view.addListener('onAnimationEnd' as never, () => tell('end'))
  view.addListener('onAnimationCancel' as never, () => tell('cancel'))
  view.addListener('onAnimationRepeat' as never, () => tell('repeat'))

  return {
    width: file.width(),
    height: file.height(),
    get isPlaying() {
      return view.isPlaying
    },
    get progress() {
      return view.getProgress()
    },
    get durationMs() {
      // The library counts in microseconds: 5,000,000 is 5000 ms.
      return view.duration() / 1000
    },
    apply({ repeatCount, scaleMode, maxFrameRate, cacheEnabled, videoEnabled }) {
      view.setRepeatCount(repeatCount)
      view.setScaleMode(scaleModes[scaleMode])
      view.setMaxFrameRate(maxFrameRate)
      view.setCacheEnabled(cacheEnabled)
      view.setVideoEnabled(videoEnabled)
    },
    play: () => view.play(),
    pause: () => view.pause(),
    stop: () => view.stop(),
    setProgress(progress) {
      view.setProgress(progress)
      // Draws the new position, also while paused. The result is handed back for the renderer to
      // await.
      return view.flush()
    },
    setRepeatCount: count => view.setRepeatCount(count),
    setScaleMode: mode => view.setScaleMode(scaleModes[mode]),
    freeCache: () => view.freeCache(),
    resize() {
      // The canvas changes first, then the view is told to take over its size.
      fitCanvas(canvas)
      view.updateSize()
    },
    destroy() {
      // The view goes before the file that it plays.
      view.destroy()
      file.destroy()
      canvas.remove()
    },
  }
}
