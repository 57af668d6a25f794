export interface Part {
  filePath: string
  startIndex: number
  endIndex: number
  url: string
  headers?: Record<string, string>
  tag: string
  /** The bytes of the range, when they are at hand: each reading costs as much as half a part. */
  bytes?: Blob
  signal?: AbortSignal
}

/** Bytes of all running parts that the browser has handed over to the phone. */
let underWay = 0
/** The phone sends them at 15 kB a second at least, and the browser doesn't report how many it has sent. */
const longestSilence = () => Math.min(600_000, 30_000 + underWay / 15)
/** Counts for all parts: one that stands still may only be waiting for its turn on the same line. */
let progressCount = 0

/** Only `XMLHttpRequest` reports the progress of an upload. Returns the status, 0 without a response. */
export function putBytes(
  bytes: Blob,
  { url, headers = {}, signal }: Pick<Part, 'url' | 'headers' | 'signal'>,
): Promise<number> {
  return new Promise(resolve => {
    // The upload has ended while these bytes were being read.
    if (signal?.aborted) return resolve(0)
    const request = new XMLHttpRequest()
    request.open('PUT', url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    const abort = () => request.abort()
    let handedOver = 0
    let known = progressCount
    let silence = 0
    // Counted, as by the clock a phone that has slept would give up at once.
    const watch = setInterval(() => {
      silence = progressCount === known ? silence + 5000 : 0
      known = progressCount
      if (silence >= longestSilence()) abort()
    }, 5000)
    request.upload.onprogress = ({ loaded }) => {
      underWay += loaded - handedOver
      handedOver = loaded
      progressCount++
    }
    request.onloadend = () => {
      clearInterval(watch)
      signal?.removeEventListener('abort', abort)
      underWay -= handedOver
      if (request.status) progressCount++
      resolve(request.status)
    }
    signal?.addEventListener('abort', abort)
    request.send(bytes)
  })
}
