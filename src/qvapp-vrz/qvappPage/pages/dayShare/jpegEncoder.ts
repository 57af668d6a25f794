import { reportError } from '@/platform/log'

function startWorker() {
  try {
    if ('OffscreenCanvas' in globalThis)
      return new Worker(new URL('./jpeg.worker.ts', import.meta.url), { type: 'module' })
  } catch (error) {
    reportError('jpeg worker', error)
  }
}

/**
 * Encodes one canvas at full quality. `toBlob` waits for idle time on the main thread, which is scarce while a page
 * slides in, so it is only the fallback for a worker.
 */
export function startJpegEncoder() {
  const worker = startWorker()
  const reply = new Promise<Blob | null>(resolve => {
    worker?.addEventListener('message', ({ data }) => resolve(data))
    for (const type of ['error', 'messageerror']) worker?.addEventListener(type, () => resolve(null))
  })

  async function encodeInWorker(canvas: HTMLCanvasElement) {
    if (!worker) return null
    const bitmap = await createImageBitmap(canvas)
    worker.postMessage(bitmap, [bitmap])
    return reply
  }

  return {
    encode: async (canvas: HTMLCanvasElement) =>
      (await encodeInWorker(canvas).catch(() => null)) ??
      new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 1)),
    stop: () => worker?.terminate(),
  }
}
export type JpegEncoder = ReturnType<typeof startJpegEncoder>
