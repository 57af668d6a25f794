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

const stillness = 30_000

/** Only `XMLHttpRequest` reports the progress of an upload. Returns the status, 0 without a response. */
export function putBytes(
  bytes: Blob,
  { url, headers = {}, signal }: Pick<Part, 'url' | 'headers' | 'signal'>,
): Promise<number> {
  return new Promise(resolve => {
    const request = new XMLHttpRequest()
    let timer: ReturnType<typeof setTimeout>
    const moves = () => {
      clearTimeout(timer)
      timer = setTimeout(() => request.abort(), stillness)
    }
    request.upload.onprogress = moves
    request.onloadend = () => {
      clearTimeout(timer)
      resolve(request.status)
    }
    signal?.addEventListener('abort', () => request.abort())
    request.open('PUT', url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    moves()
    request.send(bytes)
  })
}
