/*
 * Lets the user pick, crop, compress, preview and save pictures and films with what the browser
 * offers. Picked files pass through optional cropping or compression in memory and are then stored
 * by `keepPicked`, so callers receive paths instead of `File` objects. The methods are wrapped by
 * `facility`, as are the sample pictures that are asked for before the browser's own picker.
 */
import {
  fileInfo,
  fileUrl,
  keepPicked,
  saveToDownloads,
  sourceUrl,
  writeFile,
  readFile,
  type FileInfo,
} from './files'
import { freshPath, nameOf } from './files/paths'
import { pickFromBrowser } from './files/pick'
import { loadPicture, redraw, shrink, type Part } from './media/picture'
import { showLayerView } from './layerView'
import { permissionState } from './permissions'
import { facility, PhoneError } from './phone'
import { afterTap } from './share/afterTap'

interface Picked {
  path: string
  size: number
  name: string
  type: string
}
type From = 'album' | 'camera' | 'both'
interface Crop {
  width: number
  height: number
  /** 100 */
  quality?: number
}

const longestCompressed = 1920

/** Pictures to choose from besides one's own; only the simulated phone has some. */
const samples = facility('samplePictures', {
  /** Nothing: the person wants the album. */
  async choose(): Promise<File[] | undefined> {
    throw new PhoneError('notAvailable', '没有示例图片')
  },
})

/**
 * Turns "not available" into undefined, which sends `choosePictures` on to the browser's picker.
 * Other failures pass through and end the choice.
 */
const sampleOf = () =>
  samples.choose().catch(thrown => {
    if (thrown.reason === 'notAvailable') return undefined
    throw thrown
  })

/**
 * Shows the cropper over all pages and waits for a part to be cut. The object URL serves both the
 * cropper and the decoded picture, so it is released only after the redraw or a failure.
 */
async function cropped(
  file: File,
  { width, height, quality = 100 }: Crop,
  onChosen?: (count: number) => void,
): Promise<File> {
  const url = URL.createObjectURL(file)
  try {
    const picture = await loadPicture(url)
    const { default: PictureCropper } = await import('./media/PictureCropper.vue')
    const part = await new Promise<Part>((resolve, reject) => {
      const close = showLayerView(
        PictureCropper,
        {
          url,
          width,
          height,
          onCut(cut: Part) {
            // Must come before `close()`, which runs the callback that rejects. A promise settles
            // once, so that rejection then has no effect; after a system back it is the first and
            // means a cancel.
            resolve(cut)
            close()
          },
        },
        () => reject(new PhoneError('cancelled', 'chooseImage:fail cancel')),
      )
    })
    onChosen?.(1)
    const cut = await redraw(picture, part, { width, height }, quality)
    return new File([cut], file.name.replace(/(\.[^.]*)?$/, '.jpg'), { type: cut.type })
  } finally {
    URL.revokeObjectURL(url)
  }
}

/** The smaller of the two; a moving picture stays as it is. */
async function compressed(file: File): Promise<File> {
  if (file.type === 'image/gif') return file
  const url = URL.createObjectURL(file)
  try {
    const picture = await loadPicture(url).catch(() => {
      // Such as an iPhone's HEIC picture on Android: it would look broken wherever it is shown.
      throw new PhoneError('refused', '请选择正确的图片格式（jpg、png、gif等）')
    })
    // PNG pictures may be transparent, which JPEG cannot store, so they become WebP.
    const type = file.type === 'image/png' ? 'image/webp' : 'image/jpeg'
    // When shrinking fails, `file` itself comes back. It is not smaller than itself, so the size
    // check below returns the original with its old name.
    const small = await shrink(picture, longestCompressed, 80, type).catch(() => file)
    // Browsers that write no WebP return a PNG.
    const name = file.name.replace(/(\.[^.]*)?$/, `.${small.type.slice(6).replace('jpeg', 'jpg')}`)
    return small.size < file.size ? new File([small], name, { type: small.type }) : file
  } finally {
    URL.revokeObjectURL(url)
  }
}
const picked = ({ path, size, name, type }: FileInfo): Picked => ({ path, size, name, type })

const media = facility('media', {
  async choosePictures(
    options: {
      count?: number
      from?: From
      size?: 'original' | 'compressed'
      crop?: Crop
      /** Runs when the user is done, before the pictures are compressed and stored. */
      onChosen?: (count: number) => void
    } = {},
  ): Promise<Picked[]> {
    const { from = 'both', size = 'compressed', crop, onChosen } = options
    // The cropper handles one picture, so `crop` overrules `count`.
    const count = crop ? 1 : (options.count ?? 9)
    const chosen =
      (from !== 'camera' && (await sampleOf())) ||
      (await pickFromBrowser({ accept: 'image/*', multiple: count > 1, camera: from === 'camera' }))
    // The picker is only told whether several files are allowed, not how many, so the surplus is
    // cut off here.
    const taken = chosen.slice(0, count)
    // With a crop the user is not done yet; `cropped` calls `onChosen` after the cut.
    if (!crop) onChosen?.(taken.length)
    const files: File[] = []
    // One after another, so that large pictures are not all decoded at the same time.
    for (const file of taken)
      files.push(
        crop ? await cropped(file, crop, onChosen) : size === 'compressed' ? await compressed(file) : file,
      )
    return (await keepPicked(files)).map(picked)
  },

  async chooseVideo(
    options: { from?: From; compressed?: boolean; onChosen?: (count: number) => void } = {},
  ): Promise<Picked> {
    const files = await pickFromBrowser({ accept: 'video/*', camera: options.from === 'camera' })
    options.onChosen?.(1)
    return picked((await keepPicked(files.slice(0, 1)))[0])
  },

  /** Settles when the preview is open. */
  async previewPictures(options: {
    urls: string[]
    current?: number | string
    loop?: boolean
    pageMark?: boolean
    menu?: { items: string[]; onChoose(item: number, picture: number): void }
  }): Promise<void> {
    const { urls, current = 0, loop = false, pageMark = urls.length > 1, menu } = options
    const { openPreview } = await import('./media/preview')
    // An address missing from `urls` gives -1, which becomes 0, so the preview starts at the first
    // picture.
    const startPosition = Math.max(0, typeof current === 'string' ? urls.indexOf(current) : current)
    // `Promise.all` keeps the order, so `startPosition` still points to the same picture.
    const images = await Promise.all(urls.map(url => sourceUrl(url)))
    openPreview({ images, startPosition, loop, showIndex: pageMark, menu })
  },

  async compressPicture(path: string, options: { quality?: number; width?: number }): Promise<string> {
    const { quality = 80, width = Infinity } = options
    const small = await shrink(await loadPicture(await fileUrl(path)), width, quality)
    // The ending is replaced or added: `a.b.png` becomes `a.b.jpg`, and `a` becomes `a.jpg`.
    const to = freshPath('_temp', nameOf(path).replace(/(\.[^.]*)?$/, '.jpg'))
    return (await writeFile(to, small)).path
  },

  /**
   * A download; on iPhones the share sheet, which can save pictures and films. Resolves to true after the share sheet;
   * closing that is a cancel.
   */
  async saveToAlbum(path: string): Promise<boolean | void> {
    if ((await permissionState('android.permission.WRITE_EXTERNAL_STORAGE')) === 'denied')
      throw new PhoneError('denied', 'saveImageToPhotosAlbum:fail auth deny')
    const { name, type } = await fileInfo(path)
    if (/iPhone|iPad/.test(navigator.userAgent) && navigator.canShare) {
      const files = [new File([await readFile(path)], name, { type })]
      // A browser can have `canShare` and still refuse files of this type; those go on to the
      // download below.
      if (navigator.canShare({ files })) {
        // Browsers open the share sheet only shortly after a tap, and reading the file may have
        // taken longer than that.
        await afterTap(() => navigator.share({ files }), '内容已准备好，点击保存', '保存')
        return true
      }
    }
    await saveToDownloads(path, name)
  },
})
export const { choosePictures, chooseVideo, previewPictures, compressPicture, saveToAlbum } = media
