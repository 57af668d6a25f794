/*
 * Draws a sharing poster and saves it as a temporary JPEG. `makePoster` starts the encoder, has
 * `drawPoster` load the pictures and paint them, then lets `cutPosterImg` encode the canvas and
 * write the file. Positions are given in poster units, which the pen's scale turns into pixels.
 * The default pictures and the avatar have fallbacks, while a failure of another background or of
 * the code fails the whole poster. `loadPosterFonts` is a separate warm-up that `makePoster`
 * doesn't wait for.
 */
import { promiseTimeout } from '@vueuse/core'
import { sourceUrl, writeFile } from '@/platform/files'
import { freshPath } from '@/platform/files/paths'
import { loadPicture } from '@/platform/media/picture'
import { pictureOptions } from '@/qvapp-vrz/util/contentShare'
import { drawRoundImage } from '@/qvapp-vrz/util/util'
import { defFaces, hostPicture } from '@/utils/pictures'
import { ossPicture } from '@/vorenza/qv-base/utils/ossPicture'
import { startJpegEncoder, type JpegEncoder } from './jpegEncoder'

/**
 * The texts may be missing and are then left blank. Without `qrImg` no code is drawn.
 */
export interface PosterContent {
  bgUrl: string
  avatar?: string
  saleName?: string
  post?: string
  qrImg?: string
  qrTxt: string
  /** A white disc behind the code. */
  hasDisc?: boolean
}
type Pictures = { background: HTMLImageElement; avatar: HTMLImageElement; qr?: HTMLImageElement }

const width = 360
const exportWidth = 375
/**
 * The white strip below the background, in poster units. It holds the avatar and the texts.
 */
const footerHeight = 112
/** Pixels per poster unit, which makes the picture 1080 wide. */
const scale = 3
/**
 * Shared by the warm-up and the drawing, so that both ask for the same font.
 */
const fontOf = (size: number) => `bold ${size}px sans-serif`

export const posterPicture = (url?: string) => ossPicture(url, 'image/resize,m_fixed,h_400,w_360')
/**
 * `drawPoster` recognises the default backgrounds by comparing addresses, so callers must pass
 * these very constants to get the fallback.
 */
export const dailyBackground = posterPicture(hostPicture('/vazaviv/poster/daily.png'))
export const recruitBackground = hostPicture('/vazaviv/poster/recruit.png')

export const posterShareProps = {
  shareUrl: 'noUrl',
  shareText: '去推广',
  showUser: false,
  shareOptions: pictureOptions,
}

/**
 * Keeps the proportions at the poster's width: a picture of 720 by 1000 becomes 500 units high.
 */
const posterHeight = (picture: { naturalWidth: number; naturalHeight: number }) =>
  (picture.naturalHeight * width) / picture.naturalWidth

/**
 * Expects a pen already scaled to poster units. Later shapes cover earlier ones, so the disc must
 * come before the code.
 */
export function drawBuilding(
  pen: CanvasRenderingContext2D,
  content: PosterContent,
  { background, avatar, qr }: Pictures,
) {
  const top = posterHeight(background)
  // `y` counts from the top of the footer, so the texts move along with the height of the
  // background.
  function write(text: string | undefined, color: string, size: number, x: number, y: number) {
    pen.fillStyle = color
    pen.font = fontOf(size)
    pen.fillText(text ?? '', x, top + y)
  }
  pen.drawImage(background, 0, 0, width, top)
  pen.fillStyle = '#FFFFFF'
  pen.fillRect(0, top, width, footerHeight)
  drawRoundImage(pen, avatar, 16, top + 16, 26)
  write(content.saleName, '#1D2541', 16, 76, 38)
  write(content.post, '#606266', 12, 76, 59)
  write(content.qrTxt, '#C0C4CC', 12, 87, 92)
  if (content.hasDisc) {
    pen.fillStyle = '#FFFFFF'
    pen.beginPath()
    // The disc has the same centre as the code: 250 + 48 = 298 across and -22 + 48 = 26 down from
    // `top`. Its radius of 50 leaves a rim of 2 units.
    pen.arc(298, top + 26, 50, 0, 2 * Math.PI)
    pen.fill()
  }
  if (qr) drawRoundImage(pen, qr, 250, top - 22, 48)
}

async function cutPosterImg(canvas: HTMLCanvasElement, encoder: JpegEncoder) {
  // The encoder reports failure as null. Throwing here keeps an empty result from being written as
  // a file.
  const blob = await encoder.encode(canvas)
  if (!blob) throw new Error('海报生成失败')
  return (await writeFile(freshPath('_temp', '海报.jpg'), blob)).path
}

const load = async (source: string) => loadPicture(await sourceUrl(source))

const plain =
  '<svg xmlns="http://www.w3.org/2000/svg" width="360" height="400"><path fill="#dbe7ff" d="M0 0h360v400H0" /></svg>'
/** The static-file host may lack the default pictures: then the surface is plain. If it can't be reached, this fails. */
const loadDefault = (source: string) =>
  load(source).catch(async lost => {
    // A no-cors request succeeds on any answer, even a 404, so it fails only when the host can't
    // be reached, and then the first error is passed on. `no-store` keeps a cached copy from
    // hiding a lost connection.
    await fetch(source, { mode: 'no-cors', cache: 'no-store' }).catch(() => Promise.reject(lost))
    // The host answered, so the picture gets a second try before the plain surface takes its
    // place.
    return load(source).catch(() => load(`data:image/svg+xml,${encodeURIComponent(plain)}`))
  })

/** The first use of a Chinese font is slow, so it is done while the poster's content and pictures are on their way. */
export async function loadPosterFonts() {
  // Lets the caller's current work finish before the slow measuring blocks the main thread.
  await promiseTimeout(0)
  const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!
  // These are the sizes that `drawBuilding` writes in. A size added there belongs here too.
  for (const size of [16, 12]) {
    pen.font = fontOf(size)
    pen.measureText('长按二维码')
  }
}

async function drawPoster(content: PosterContent) {
  const canvas = document.createElement('canvas')
  // The canvas is only exported, so it stays off the GPU.
  const pen = canvas.getContext('2d', { willReadFrequently: true })!
  // The pictures load side by side. An avatar that is missing or fails to load gives way to the
  // default face.
  const [background, avatar, qr] = await Promise.all([
    [dailyBackground, recruitBackground].includes(content.bgUrl)
      ? loadDefault(content.bgUrl)
      : load(content.bgUrl),
    load(ossPicture(content.avatar, 'image/resize,h_400,m_lfit/circle,r_400') || defFaces[0]).catch(() =>
      loadDefault(defFaces[0]),
    ),
    content.qrImg ? load(content.qrImg) : undefined,
  ])
  // Setting a canvas's size clears it and resets its pen, so the fill and the scale must come
  // afterwards. The height needs the loaded background: 400 units give (400 + 112) * 3 = 1536
  // pixels.
  canvas.width = exportWidth * scale
  canvas.height = Math.round((posterHeight(background) + footerHeight) * scale)
  // A JPEG shows unpainted places black.
  pen.fillStyle = '#FFFFFF'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  // Comes after the fill, which is measured in real pixels.
  pen.scale(scale, scale)
  drawBuilding(pen, content, { background, avatar, qr })
  return canvas
}

/** Resolves to the path of a temporary picture file. */
export async function makePoster(content: PosterContent) {
  // Started before the drawing, so that the worker can get ready while the pictures load.
  const encoder = startJpegEncoder()
  try {
    // The `await` matters: without it `finally` would stop the worker before the JPEG is done.
    return await cutPosterImg(await drawPoster(content), encoder)
  } finally {
    encoder.stop()
  }
}
