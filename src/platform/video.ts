import { takeSound } from './audio/oneSound'
import { sourceUrl } from './files'
import { facility, PhoneError } from './phone'

const isHls = (source: string) => /\.m3u8(?:$|[?#])/i.test(source)
const playsHls = (element: HTMLVideoElement) => !!element.canPlayType('application/vnd.apple.mpegurl')

const video = facility('video', {
  /** The answer unloads. What fails later comes as the element's own `error`. */
  async loadVideo(element: HTMLVideoElement, source: string): Promise<() => void> {
    const over = new AbortController()
    let leave = () => {}
    element.addEventListener(
      'playing',
      () => element.muted || (leave = takeSound(() => element.pause())),
      over,
    )
    element.addEventListener('pause', () => leave(), over)
    const unload = (more?: () => void) => () => {
      if (over.signal.aborted) return
      over.abort()
      leave()
      more?.()
      element.removeAttribute('src')
      element.load()
    }
    if (!isHls(source) || playsHls(element)) {
      element.src = await sourceUrl(source)
      return unload()
    }
    const { default: Hls } = await import('hls.js')
    if (!Hls.isSupported()) throw new PhoneError('notAvailable', '当前浏览器无法播放该视频')
    const stream = new Hls()
    stream.on(Hls.Events.ERROR, (_, { fatal, type }) => {
      if (!fatal) return
      if (type === Hls.ErrorTypes.MEDIA_ERROR) return stream.recoverMediaError()
      stream.destroy()
      element.dispatchEvent(new Event('error'))
    })
    stream.loadSource(source)
    stream.attachMedia(element)
    return unload(() => stream.destroy())
  },
})
export const { loadVideo } = video
