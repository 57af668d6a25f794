/** The one request helper of the sales module, and the prefixes of its services. */
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import { subAppHttp } from '@/vorenza/qv-base/http'

export const vrzServicePrefixes = {
  basic: '/vazaviv-basic-platform',
  sale: '/vazaviv-sale',
  clue: '/vazaviv-clue',
  rep: '/vazaviv-report',
  vazavivCrm: '/vazaviv-crm',
  statistics: '/vazaviv-statistics',
  dorisData: '/vazaviv-doris-data',
  vazavivIm: '/vazaviv-im',
  dop: '',
  alioss: '/alioss',
  iot: '/iot-management-server',
  feedback: '/vazaviv-feedback',
  openapi: '/open-api',
  hlvApp: '/hlv-app',
  onlineSale: '/vazaviv-online-sale',
} as const

/** The paging envelope of the module's lists. */
export interface VrzPage<T> {
  data?: T[] | null
  pageNo?: number
  pageSize?: number
  totalPages?: number
  totalRecords?: number
}

const verbs = ['GET', 'POST', 'PUT', 'DELETE'] as const

/** A failure is toasted, and rejects with its answer unless `isReject` is false. */
export async function vrzRequest<T = any>(
  url: string,
  method = 'GET',
  params: object = {},
  isReject = true,
  isShowLoading = false,
  keepsGaps = false,
): Promise<HttpAnswer<T>> {
  const verb = verbs.find(name => name === method.toUpperCase())
  if (!verb) return { code: '-97', data: {} as T, msg: '方法不正确' }
  return subAppHttp[verb]<T>({ url, params, isReject, isShowLoading, keepsGaps })
}

/** One member of an API table: `teamUser: vrzEndpoint<Team[]>('GET', path)`. */
export const vrzEndpoint =
  <T = any, P extends object = object>(
    method: (typeof verbs)[number],
    url: string,
    { isReject = true, isShowLoading = false, keepsGaps = false } = {},
  ) =>
  (params?: P) =>
    vrzRequest<T>(url, method, params, isReject, isShowLoading, keepsGaps)

export type SafeResult<T> = [true, T] | [false, any]

export function createSafePromise<A extends unknown[], T>(promiseFn: (...args: A) => T | Promise<T>) {
  if (typeof promiseFn !== 'function') throw new Error('createSafePromise: promiseFn must be a function')
  return async (...args: A): Promise<SafeResult<T>> => {
    try {
      return [true, await promiseFn(...args)]
    } catch (error) {
      return [false, error]
    }
  }
}

/** Never throws: `[true, data]`, or `[false, …]` with the message of a refusal or what the call rejected with. */
export function createSafeRequest<A extends unknown[], T>(request: (...args: A) => Promise<HttpAnswer<T>>) {
  const safe = createSafePromise(request)
  return async (...args: A): Promise<SafeResult<T>> => {
    const result = await safe(...args)
    if (!result[0]) return result
    return isOk(result[1].code) ? [true, result[1].data] : [false, result[1].msg]
  }
}

/** The request got no answer from the server, so its failure says nothing about the record that it asked for. */
export const isClientFailure = (answer: Partial<HttpAnswer> | undefined) =>
  answer instanceof Error ||
  ['-88', '-97', '-98'].includes(String(answer?.code)) ||
  answer?.data instanceof Error
