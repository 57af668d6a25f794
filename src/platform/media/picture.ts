import { PhoneError } from '../phone'

export function loadPicture(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image()
    if (/^https?:/.test(url)) picture.crossOrigin = 'anonymous'
    // `decode()` refuses pictures that are large for the phone, though they can be drawn.
    picture.onload = () => resolve(picture)
    picture.onerror = () => reject(new PhoneError('failed', '图片加载失败'))
    picture.src = url
  })
}

export interface Part {
  left: number
  top: number
  width: number
  height: number
}

/** Draws a part of a picture anew. Transparent places of a JPEG are white. */
export async function redraw(
  picture: HTMLImageElement,
  part: Part,
  size: { width: number; height: number },
  quality: number,
  type = 'image/jpeg',
): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(size.width))
  canvas.height = Math.max(1, Math.round(size.height))
  const pen = canvas.getContext('2d')!
  if (type === 'image/jpeg') {
    pen.fillStyle = 'white'
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, part.left, part.top, part.width, part.height, 0, 0, canvas.width, canvas.height)
  const drawn = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality / 100))
  if (!drawn) throw new PhoneError('failed', '图片处理失败')
  return drawn
}

/** The whole picture, at most `width` wide. */
export function shrink(picture: HTMLImageElement, width: number, quality: number, type?: string) {
  const { naturalWidth, naturalHeight } = picture
  const by = Math.min(1, width / naturalWidth)
  const whole = { left: 0, top: 0, width: naturalWidth, height: naturalHeight }
  return redraw(picture, whole, { width: naturalWidth * by, height: naturalHeight * by }, quality, type)
}
