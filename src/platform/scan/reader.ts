/** Finds a QR code in a picture of the camera; '' when there is none. */
export type Reader = (video: HTMLVideoElement) => Promise<string>

interface Detector {
  detect(source: CanvasImageSource): Promise<{ rawValue: string }[]>
}
interface DetectorClass {
  new (options: { formats: string[] }): Detector
  getSupportedFormats(): Promise<string[]>
}

async function browserReader(): Promise<Reader | undefined> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: DetectorClass }
  // A failing query counts as no formats, and without the class the result is undefined. Both lead
  // to the packaged reader.
  const formats = await BarcodeDetector?.getSupportedFormats().catch((): string[] => [])
  if (!BarcodeDetector || !formats?.includes('qr_code')) return undefined
  const detector = new BarcodeDetector({ formats: ['qr_code'] })
  return async video => (await detector.detect(video))[0]?.rawValue ?? ''
}

/** Enough for a badge's code at 20 cm: many cameras can't focus closer. */
const longestSide = 1920

async function packagedReader(): Promise<Reader> {
  const [{ prepareZXingModule, readBarcodes }, { default: wasm }] = await Promise.all([
    import('zxing-wasm/reader'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  // Has to come before the first read, because the library loads its module then and must know the
  // bundled address by that time.
  prepareZXingModule({ overrides: { locateFile: () => wasm } })
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  return async video => {
    // Only ever shrinks: 3840 × 2160 gets the factor 0.5 and is read as 1920 × 1080, while 1280 ×
    // 720 keeps its size. The video must already know its dimensions, since getImageData throws
    // for a canvas of 0 × 0.
    const scale = Math.min(1, longestSide / Math.max(video.videoWidth, video.videoHeight))
    canvas.width = video.videoWidth * scale
    canvas.height = video.videoHeight * scale
    context.drawImage(video, 0, 0, canvas.width, canvas.height)
    const picture = context.getImageData(0, 0, canvas.width, canvas.height)
    const [code] = await readBarcodes(picture, { formats: ['QRCode'], maxNumberOfSymbols: 1 })
    return code?.text ?? ''
  }
}

/**
 * The library and its wasm file are downloaded only where the browser has no QR detector of its
 * own.
 */
export const loadReader = async (): Promise<Reader> => (await browserReader()) ?? (await packagedReader())
