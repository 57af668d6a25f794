import { copyFile, fileInfo, readFile, removeFile } from './files'
import { freshPath } from './files/paths'
import { nameOfAnswer, writeAnswer } from './http/download'
import { fetchAnswer, withoutAnswer, withQuery } from './http/fetch'
import { putBytes, type Part } from './http/sendPart'
import { isServerAnswering, judgeNetworkBy, startTask, type Task } from './http/task'
import { asPhoneError, facility } from './phone'

export { isServerAnswering, judgeNetworkBy, type Task }
export interface HttpRequest {
  url: string
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** GET: the query; else the JSON body, or a Blob or a text as it is. */
  data?: unknown
  header?: Record<string, string>
  /** ms; none when absent. */
  timeout?: number
  /** "error": a redirect rejects. Set it where the request carries a secret and outside input named the address. */
  redirect?: 'follow' | 'error'
  /** A browser sends its own cookies with the request and keeps those of the response; it ignores a `Cookie` header. */
  withCookies?: boolean
}
export interface HttpResponse<T> {
  status: number
  data: T
  header: Record<string, string>
  /** What a shell has read from `Set-Cookie`. A browser shows its cookies to no script, so there it is empty. */
  cookies: string[]
}
export interface Upload {
  url: string
  withCookies?: boolean
  header?: Record<string, string>
  timeout?: number
  filePath?: string
  name?: string
  files?: { name: string; uri: string }[]
  formData?: Record<string, unknown>
}
export interface Download {
  url: string
  header?: Record<string, string>
  /** Where to put it; a temporary file when absent. */
  filePath?: string
  onProgress?(bytes: number, of: number): void
}

const asText = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

function parsed(text: string) {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

async function read<T>(answer: Response, parse: (text: string) => T): Promise<HttpResponse<T>> {
  const text = await answer.text().catch(thrown => Promise.reject(withoutAnswer(thrown)))
  return {
    status: answer.status,
    data: parse(text),
    header: Object.fromEntries(answer.headers),
    cookies: [],
  }
}

const http = facility('http', {
  async send(
    { url, method = 'GET', data, header, redirect, withCookies }: HttpRequest,
    signal: AbortSignal,
  ): Promise<HttpResponse<any>> {
    const options = { method, header, redirect, withCookies, signal }
    if (method === 'GET') return read(await fetchAnswer(withQuery(url, data), options), parsed)
    const asItIs = typeof data === 'string' || data instanceof Blob
    const body = asItIs ? data : data === undefined ? undefined : JSON.stringify(data)
    const type = body === undefined || data instanceof Blob ? undefined : 'application/json'
    return read(await fetchAnswer(url, { ...options, body, type }), parsed)
  },

  async upload(request: Upload, signal: AbortSignal): Promise<HttpResponse<string>> {
    const form = new FormData()
    for (const [name, value] of Object.entries(request.formData ?? {}))
      if (value !== undefined && value !== null) form.append(name, asText(value))
    const files = [...(request.files ?? [])]
    if (request.filePath) files.push({ name: request.name || 'file', uri: request.filePath })
    for (const { name, uri } of files) {
      const bytes = await readFile(uri)
      form.append(name, new File([bytes], (await fileInfo(uri)).name, { type: bytes.type }))
    }
    // The browser itself names the boundary between the fields.
    const header = Object.fromEntries(
      Object.entries(request.header ?? {}).filter(([name]) => !/^content-type$/i.test(name)),
    )
    const { url, withCookies } = request
    const answer = await fetchAnswer(url, { method: 'POST', header, body: form, withCookies, signal })
    return read(answer, text => text)
  },

  async download(request: Download, signal: AbortSignal): Promise<{ status: number; filePath: string }> {
    const answer = await fetchAnswer(request.url, { header: request.header, signal })
    // What a server says instead of the file never takes the file's place.
    if (!answer.ok) return { status: answer.status, filePath: '' }
    const path = freshPath('_temp', nameOfAnswer(answer, request.url))
    try {
      await writeAnswer(answer, path, request.onProgress)
      if (!request.filePath) return { status: answer.status, filePath: path }
      const { path: filePath } = await copyFile(path, request.filePath)
      await removeFile(path)
      return { status: answer.status, filePath }
    } catch (thrown) {
      await removeFile(path).catch(() => {})
      throw thrown
    }
  },

  async sendPart(part: Part): Promise<{ code: '0' | string; data: string; msg: string }> {
    const bytes = part.bytes ?? (await readFile(part.filePath, part.startIndex, part.endIndex))
    // Without a type of its own, a piece brings no header that the server has not asked for.
    const status = await putBytes(bytes.slice(0, bytes.size, ''), part)
    if (status >= 200 && status < 300) return { code: '0', data: part.tag, msg: '' }
    return { code: String(status || -1), data: part.tag, msg: status ? `HTTP ${status}` : '网络错误' }
  },
})

/** A status is never a failure: it rejects only when no answer came. */
export function send<T = any>(request: HttpRequest): Task<HttpResponse<T>> {
  return startTask(request, signal => http.send(request, signal))
}

export function upload(request: Upload): Task<HttpResponse<string>> {
  return startTask(request, signal => http.upload(request, signal))
}

export function download(request: Download): Task<{ status: number; filePath: string }> {
  return startTask(request, signal => http.download(request, signal))
}

/** Sends the bytes [startIndex, endIndex) of a file. Never rejects; fails when no part moves for long: see `putBytes`. */
export async function sendPart(part: Part): Promise<{ code: '0' | string; data: string; msg: string }> {
  try {
    return await http.sendPart(part)
  } catch (thrown) {
    const { code, message } = asPhoneError(thrown)
    return { code: String(code || -1), data: part.tag, msg: message }
  }
}
