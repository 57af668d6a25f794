/** The module's HTTP client, `hlvQV.http`: like the app's, but with a cookie session instead of a token. */
import { AppConfig } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { type HttpResponse, send, upload } from '@/platform/http'
import { masked } from '@/platform/masked'
import { systemInfo } from '@/platform/system'
import { dropNullRecords } from '@/qv-base/http/dataOf'
import { failureText, failureToast, noteOutcome } from '@/qv-base/http/failure'
import { type HttpAnswer, invalidOptions, isOk, withReadableMsg } from '@/qv-base/http/http'
import { inSession, SessionOver } from '@/qv-base/sessionWork'
import { isRecord } from '@/utils/looseFields'
import { joinArrayParams } from '@/utils/query'
import { checkSubAppRequestOptions, type SubAppRequestOptions } from './options'
import { expireSubAppSession, subAppSession } from './session'

export type { SubAppRequestOptions }
type Checked = Required<SubAppRequestOptions>

/**
 * An unknown or empty `serverKey` falls back to `AppConfig.vorane`. The path is appended with no
 * separator, so it has to bring its own leading slash.
 */
export function buildSubAppUrl(path: string, serverKey = 'vorane'): string {
  const base = String((AppConfig as Record<string, unknown>)[serverKey] || AppConfig.vorane)
  return base + path
}

/** The cookies must not follow a path that changes the host. */
function addressOf({ url, serverKey }: Checked) {
  // A base without a closing slash lets a path such as `.other/x` extend the host name, so the
  // finished address is compared with the bare base. A relative base resolves against the current
  // page. The throw happens inside `begin`, so `run` turns it into a failed answer like any
  // transport failure.
  const address = buildSubAppUrl(url, serverKey)
  const originOf = (text: string) => new URL(text, location.href).origin
  if (originOf(address) !== originOf(buildSubAppUrl('', serverKey))) throw new Error('网络错误')
  return address
}

/** Empty texts stay: the module's servers read them as "cleared". */
const dropEmptyParams = (params: object) =>
  Object.fromEntries(Object.entries(params).filter(([, value]) => value !== null && value !== undefined))

function joinArrayParamsOnHarmony(params: Record<string, unknown>) {
  if (systemInfo().platform !== 'harmonyos') return params
  // Gaps are taken out of lists before joining, but 0 and false stay: `[1, null, '', 0]` becomes
  // `[1, 0]`. Values that are not lists pass through unchanged.
  const filled = (value: unknown) => (Array.isArray(value) ? value.filter(one => (one ?? '') !== '') : value)
  return joinArrayParams(
    Object.fromEntries(Object.entries(params).map(([key, value]) => [key, filled(value)])),
  )
}

/**
 * Gives a request that got no response the same shape as a server answer, so callers handle one
 * kind of failure. A failure without a code, or with a falsy one, gets `-98`, which
 * `isClientFailure` recognises.
 */
function transportFailureAnswer({ isShowToast, errorToastText }: Checked, failure: any): HttpAnswer {
  if (isShowToast === 'error') showToast({ title: errorToastText, unlessOnPage: true })
  return {
    code: failure?.code || '-98',
    data: failure?.data || failure || {},
    // Pages show it as it is; the technical reason stays in `data`.
    msg: failureText(failure, '网络错误'),
  }
}

/**
 * Accepts a body that is already parsed or still JSON text. Anything that is not a record with a
 * `code`, including text that fails to parse, falls through to the `-98` answer at the end.
 */
function readAnswer(body: unknown, keepsGaps: boolean): HttpAnswer {
  try {
    const answer = typeof body === 'string' ? JSON.parse(body) : body
    if (isRecord(answer) && answer.code != null)
      return withReadableMsg((keepsGaps ? answer : dropNullRecords(answer)) as HttpAnswer)
  } catch {
    // A gateway's error page, for example.
  }
  return { code: '-98', data: {}, msg: '' }
}

/**
 * The common path of requests and uploads: send, read the answer, then either fail or keep the
 * login cookies and return. `options` must already be checked, since its members are used without
 * defaults.
 */
async function run(options: Checked, begin: () => Promise<HttpResponse<unknown>>): Promise<HttpAnswer> {
  // With `isReject` the promise rejects with the answer itself, not with an Error. Otherwise the
  // failed answer is returned and the caller has to look at its code.
  const fail = (answer: HttpAnswer) => {
    noteOutcome(options, answer)
    return options.isReject ? Promise.reject(answer) : answer
  }
  // Read before sending. If two requests leave in generation 3 and the first reports the loss, the
  // generation becomes 4, and the second one's late `-1001` no longer matches and expires nothing.
  const sentIn = subAppSession.generation()
  // A login runs outside `inSession`, because the session it belongs to only begins when `capture`
  // handles its answer.
  const start = () => (subAppSession.isLogin(options.url) ? begin() : inSession(begin, { hasTimeout: false }))
  let response: HttpResponse<unknown>
  try {
    response = await (options.isShowLoading
      ? masked(options.loadingText, start, { taps: !options.loadingMask })
      : start())
  } catch (failure) {
    // Work cut off by the end of its session fails without a toast and with an empty message.
    if (failure instanceof SessionOver) return fail({ code: '-98', data: {}, msg: '' })
    return fail(transportFailureAnswer(options, failure))
  }
  const answer = readAnswer(response.data, options.keepsGaps)
  if (!isOk(answer.code)) {
    const isLost = String(answer.code) === '-1001'
    // The page that would show a lost session is left at once.
    if (options.isShowToast === 'error')
      showToast({ title: failureToast(answer, options), unlessOnPage: !isLost })
    if (isLost) expireSubAppSession(sentIn)
    return fail(answer)
  }
  // Runs before the answer is returned, so code that awaits a login already finds its cookies
  // stored.
  subAppSession.capture(options.url, response.cookies ?? [])
  if (options.isShowToast === 'success') showToast(answer.msg || options.successToastText)
  return answer
}

async function subAppRequest<T = any>(given: SubAppRequestOptions): Promise<HttpAnswer<T>> {
  // Such a call resolves with the invalid-options answer; it does not reject, as there are no
  // options to read `isReject` from.
  if (!isRecord(given as unknown)) {
    showToast('传入参数不正确')
    return invalidOptions()
  }
  const options = checkSubAppRequestOptions(given)
  const { method } = options
  const params = dropEmptyParams(options.params)
  // The address and the cookies are worked out when `run` starts the request, not when the options
  // are checked.
  return run(options, () => {
    const url = addressOf(options)
    // The changing `_t` keeps a GET from being answered out of a cache; `/list?a=1` becomes
    // `/list?a=1&_t=…`. The `Cookie` entry comes after the caller's headers and so replaces one of
    // the same name.
    return send({
      url: method === 'GET' ? `${url}${url.includes('?') ? '&' : '?'}_t=${Date.now()}` : url,
      method,
      data: method === 'GET' ? joinArrayParamsOnHarmony(params) : params,
      header: { ...options.header, Cookie: subAppSession.cookieHeader() },
      withCookies: subAppSession.usesCookies(options.url),
    })
  })
}

/**
 * `method` is spread last and wins over one in the options. A value that is not a record is handed
 * on as it is, so that `subAppRequest` can report it.
 */
const verb =
  (method: Checked['method']) =>
  <T = any>(options: SubAppRequestOptions) =>
    subAppRequest<T>(isRecord(options as unknown) ? { ...options, method } : options)

export const subAppHttp = {
  GET: verb('GET'),
  POST: verb('POST'),
  PUT: verb('PUT'),
  DELETE: verb('DELETE'),
  /** A multipart upload; `params` holds `filePath` and `name`, or `files`, and `formData`. */
  async FILE<T = any>(given: SubAppRequestOptions): Promise<HttpAnswer<T>> {
    if (!isRecord(given as unknown)) return invalidOptions()
    const options = checkSubAppRequestOptions({ ...given, method: 'POST' })
    // The params are spread first, so a `url` or `header` among them cannot replace the checked
    // address and the options' headers.
    return run(options, () =>
      upload({
        ...dropEmptyParams(options.params),
        url: addressOf(options),
        header: options.header,
        withCookies: subAppSession.usesCookies(options.url),
      }),
    )
  },
}
