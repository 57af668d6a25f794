/** Replies to a bitmap with its JPEG, or with null when this browser cannot encode in a worker. */
async function encode(bitmap: ImageBitmap) {
  // eslint-disable-next-line app/phones -- phones without it never start this worker and use `toBlob`
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height)
  canvas.getContext('2d', { willReadFrequently: true })!.drawImage(bitmap, 0, 0)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 1 })
}

addEventListener('message', async ({ data }: MessageEvent<ImageBitmap>) =>
  postMessage(await encode(data).catch(() => null)),
)

export {}
