import { sourceUrl, writeFile } from '@/platform/files'
import { freshPath } from '@/platform/files/paths'
import { loadPicture } from '@/platform/media/picture'
import { ossPicture } from '@/qvapp-vrz/util/ossPicture'
import { drawRoundImage } from '@/qvapp-vrz/util/util'
import { defFaces, hostPicture } from '@/utils/pictures'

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
const footerHeight = 112
/** Pixels per poster unit, which makes the picture 1080 wide. */
const scale = 3

export const posterPicture = (url?: string) => ossPicture(url, 'image/resize,m_fixed,h_400,w_360')
export const dailyBackground = posterPicture(hostPicture('/vazaviv/poster/daily.png'))
export const recruitBackground = hostPicture('/vazaviv/poster/recruit.png')

export const posterShareProps = {
  shareUrl: 'noUrl',
  shareText: '去推广',
  showUser: false,
  shareOptions: { shareImg: true, saveImg: true },
}

export const posterHeight = (picture: { naturalWidth: number; naturalHeight: number }) =>
  (picture.naturalHeight * width) / picture.naturalWidth

export function drawBuilding(
  pen: CanvasRenderingContext2D,
  content: PosterContent,
  { background, avatar, qr }: Pictures,
) {
  const top = posterHeight(background)
  function write(text: string | undefined, color: string, size: number, x: number, y: number) {
    pen.fillStyle = color
    pen.font = `bold ${size}px sans-serif`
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
    pen.arc(298, top + 26, 50, 0, 2 * Math.PI)
    pen.fill()
  }
  if (qr) drawRoundImage(pen, qr, 250, top - 22, 48)
}

async function cutPosterImg(canvas: HTMLCanvasElement) {
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 1))
  if (!blob) throw new Error('海报生成失败')
  return (await writeFile(freshPath('_temp', '海报.jpg'), blob)).path
}

const load = async (source: string) => loadPicture(await sourceUrl(source))

/** Resolves to the path of a temporary picture file. */
export async function makePoster(content: PosterContent) {
  const [background, avatar, qr] = await Promise.all([
    load(content.bgUrl),
    load(ossPicture(content.avatar, 'image/resize,h_400,m_lfit/circle,r_400') || defFaces[0]).catch(() =>
      load(defFaces[0]),
    ),
    content.qrImg ? load(content.qrImg) : undefined,
  ])
  const canvas = document.createElement('canvas')
  canvas.width = exportWidth * scale
  canvas.height = Math.round((posterHeight(background) + footerHeight) * scale)
  const pen = canvas.getContext('2d')!
  // A JPEG shows unpainted places black.
  pen.fillStyle = '#FFFFFF'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.scale(scale, scale)
  drawBuilding(pen, content, { background, avatar, qr })
  return cutPosterImg(canvas)
}
