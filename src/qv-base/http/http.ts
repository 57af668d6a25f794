/** The one way the app's pages talk to the back end: `hlv.http`. */
import { AppConfig, BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { send, upload, type Task } from '@/platform/http'
import { logNote, reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { isRecord } from '@/utils/looseFields'
import { joinArrayParams } from '@/utils/query'
import { inSession, SessionOver } from '../sessionWork'
import { getThirdAuthProjectInfo, getThirdResoureTag, getToken, startSession } from '../utils/store'
import { isAskingAhead, keepAhead, takeAhead } from './ahead'
import { dropNullRecords } from './dataOf'
import { failureToast, isForUsers, noteOutcome, offlineText } from './failure'
import { checkOptions, type CheckedOptions, type HttpRequestOptions } from './options'

declare module '@/platform/events' {
  interface Events {
    /** The server has refused the current token. The payload is its message. */
    sessionExpired: string | undefined
  }
}

export type { HttpRequestOptions } from './options'

export interface HttpAnswer<T = any> {
  code: number | string
  data: T
  msg: string
  /** A failure's text for developers. Pages show `msg` as it is, so it never holds one. */
  devMsg?: string
  /** Set only when the session has expired (401). */
  error?: string
}

type Method = CheckedOptions['method']
export type CallbackOptions = HttpRequestOptions & {
  primitive: true
  success?(answer: HttpAnswer): void
  fail?(answer: HttpAnswer): void
}
export interface RequestTask {
  abort(): void
}

export const isOk = (code: unknown) => code === 0 || code === '0'

export const withReadableMsg = (answer: HttpAnswer): HttpAnswer =>
  isOk(answer.code) || !answer.msg || isForUsers(answer.msg)
    ? answer
    : { ...answer, msg: '', devMsg: answer.msg }

export const invalidOptions = (): HttpAnswer => ({ code: -1, msg: '传入参数不正确', data: {} })

/** Throws for a URL on another host than its base, which would leak the token. */
function addressOf({ serverKey, url, disCache }: CheckedOptions) {
  const base = String((AppConfig as Record<string, unknown>)[serverKey] || AppConfig.vorane)
  const address = base + url
  const expected = new URL(base, location.href)
  const actual = new URL(address, location.href)
  if (actual.host !== expected.host || actual.protocol !== expected.protocol || actual.username)
    throw new Error(`"${url}" leaves ${expected.host}`)
  return disCache ? `${address}${address.includes('?') ? '&' : '?'}_t=${Date.now()}` : address
}

function requestHeaders({ header, token: isTokenWanted }: CheckedOptions, token: string) {
  const headers: Record<string, string> = {
    ...header,
    'X-Source-Platform': AppConfig.sourcePlatform,
    'X-Platform-Client': BaseUrlOem.sourcePlatform.toLowerCase(),
  }
  if (!isTokenWanted) return headers
  headers['X-Auth-Token'] = token
  if (getThirdResoureTag()) Object.assign(headers, outsideHeaders(token))
  return headers
}

function outsideHeaders(token: string) {
  const project = getThirdAuthProjectInfo()
  return { Authorization: `Bearer ${token}`, ...(project && { 'X-Project': project }) }
}

/** Shows the toast, if any, and returns whether the request succeeded. */
function announce(options: CheckedOptions, answer: HttpAnswer) {
  const isSuccess = isOk(answer.code)
  if (!isSuccess && options.isShowToast === 'error')
    showToast({ title: failureToast(answer, options), unlessOnPage: true })
  if (isSuccess && options.isShowToast === 'success') showToast(answer.msg || options.successToastText)
  return isSuccess
}

function transportFailure(options: CheckedOptions, thrown: any): HttpAnswer {
  if (options.isShowToast === 'error') showToast({ title: options.errorToastText, unlessOnPage: true })
  return {
    code: thrown?.code || '-88',
    data: thrown?.data || thrown,
    // Pages show `msg` as it is; the technical reason stays in `data`.
    msg: offlineText,
  }
}

/** A running request and its outcome; `isFailure` selects the caller's failure path. */
interface Running {
  task?: Task<unknown>
  outcome: Promise<{ isFailure: boolean; answer: HttpAnswer }>
}

function run(
  options: CheckedOptions,
  start: (token: string) => Task<any>,
  settle: (response: any, token: string) => HttpAnswer | Promise<HttpAnswer>,
) {
  const token = options.token ? getToken() : ''
  let task: Task<unknown> | undefined
  const begin = () => (task = start(token))
  const send = async () => settle(await (options.token ? inSession(begin) : begin()), token)
  const outcome = (async () => {
    let answer: HttpAnswer
    try {
      answer = await (options.isShowLoading
        ? masked(options.loadingText, send, { taps: !options.loadingMask })
        : send())
    } catch (thrown) {
      // Whether the server has carried it out is not known.
      if (thrown instanceof SessionOver)
        return { isFailure: true, answer: { code: '-88', data: {}, msg: '' } }
      reportError('request', thrown, options.method, options.url)
      answer = transportFailure(options, thrown)
      noteOutcome(options, answer)
      return { isFailure: true, answer }
    }
    noteOutcome(options, answer)
    if (answer.error === sessionEnded) return { isFailure: true, answer }
    return { isFailure: !announce(options, answer), answer }
  })()
  return { task, outcome } as Running
}

const sessionEnded = 'token失效'

/** A late 401 from an earlier session must not end the current one. */
function endSession(token: string, reason?: string) {
  if (token === getToken()) events.emit('sessionExpired', reason)
}

/** Reports a server that fails. Any other response is noted, since it may explain a later fault. */
function logAnswer({ method, url }: CheckedOptions, status: number, code: unknown) {
  const path = url.split('?')[0]
  if (status >= 500) reportError('server', new Error(`${method} ${path}: status ${status}`))
  else logNote('request', method, path, status, code)
}

const asAnswer = (data: unknown): HttpAnswer =>
  isRecord(data) ? withReadableMsg(dropNullRecords(data as HttpAnswer)) : { code: '-88', data: {}, msg: '' }

function request(options: CheckedOptions) {
  const isLogin = isRecord(options.params) && options.params._LOGIN_TAG === true
  let params = options.params
  if (isRecord(params)) {
    const entries = Object.entries(params).filter(
      ([key, value]) =>
        key !== '_LOGIN_TAG' &&
        !(options.isFormatParams && (value === null || value === undefined || value === '')),
    )
    params = Object.fromEntries(entries)
  }
  const start = (token: string) =>
    send({
      url: addressOf(options),
      method: options.method,
      data: params,
      header: requestHeaders(options, token),
      timeout: options.timeout,
      redirect: options.redirect,
    })
  const asked = [options.method, options.url, params]
  if (isAskingAhead()) return { outcome: keepAhead(asked, start(getToken())) }
  return run(
    options,
    token => takeAhead(asked) ?? start(token),
    ({ status, data }, token) => {
      logAnswer(options, status, data?.code)
      if (status === 401) {
        endSession(token, asAnswer(data).msg)
        return { code: 401, data: {}, msg: '', error: sessionEnded }
      }
      const answer = asAnswer(data)
      // After a gateway that gave up waiting, the server may have carried it out.
      if (status >= 400 && answer.code == null)
        return { ...answer, code: status > 501 ? '-88' : status, msg: answer.msg ?? '' }
      return isLogin && isOk(answer.code) ? startSession(answer.data).then(() => answer) : answer
    },
  )
}

function uploadFile(options: CheckedOptions) {
  return run(
    options,
    token =>
      upload({
        url: addressOf(options),
        header: {
          ...options.header,
          ...(options.token && { 'X-Auth-Token': token, ...outsideHeaders(token) }),
        },
        timeout: options.timeout,
        ...(options.params as object),
      }),
    ({ data }, token) => {
      const answer = asAnswer(parsed(data))
      if (String(answer.code) === '-1001') endSession(token, answer.msg)
      return answer
    },
  )
}

function parsed(text: unknown) {
  try {
    return typeof text === 'string' ? JSON.parse(text) : text
  } catch {
    return undefined
  }
}

interface Operation {
  (options: CallbackOptions): RequestTask
  <T = any>(options: HttpRequestOptions): Promise<HttpAnswer<T>>
}

function operation(method: Method, start: typeof request, adapt = (options: HttpRequestOptions) => options) {
  return ((given: HttpRequestOptions | CallbackOptions) => {
    if (!isRecord(given)) {
      if (start === request) showToast('传入参数不正确')
      return invalidOptions()
    }
    const options = checkOptions(adapt({ ...given, params: given.params ?? {}, method }))
    const { task, outcome } = start(options)
    if ('primitive' in given && given.primitive === true) {
      void outcome.then(({ isFailure, answer }) =>
        isFailure && options.isReject ? given.fail?.(answer) : given.success?.(answer),
      )
      return { abort: () => task?.abort() }
    }
    return outcome.then(({ isFailure, answer }) =>
      isFailure && options.isReject ? Promise.reject(answer) : answer,
    )
  }) as Operation
}

export const GET = operation('GET', request, options => ({
  ...options,
  params: isRecord(options.params) ? joinArrayParams(options.params) : options.params,
}))
export const POST = operation('POST', request)
export const PUT = operation('PUT', request)
export const PATCH = operation('PATCH', request)
export const DELETE = operation('DELETE', request)
/** A multipart upload; `params` holds the file path, its form field `name` and further fields. */
export const FILE = operation('POST', uploadFile)
