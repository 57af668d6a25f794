/** Requests to a service by its path prefix. They never reject, and return `{ error, data, result }`. */
import { DELETE, GET, PATCH, POST, PUT, type HttpAnswer, type HttpRequestOptions } from './http'
import { servicePrefixes } from './servicePrefixes'

export interface ServiceOptions extends Omit<HttpRequestOptions, 'method'> {
  /** One of `servicePrefixes`; "/ai-voice" when absent. */
  prefix?: string
  /** Overrides `prefix`. */
  service?: string
}

/** `error` is set on a failure only, `data` on a success only: test `error` first. */
export interface ServiceAnswer<T = any> {
  error: any
  data: T | undefined
  result: Partial<HttpAnswer<T>>
}

export async function serviceRequest<T = any>(
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  { prefix, service, url = '', ...options }: ServiceOptions,
): Promise<ServiceAnswer<T>> {
  try {
    const path = (service ?? prefix ?? servicePrefixes.DEFAULT) + url
    const send = { GET, POST, PUT, PATCH, DELETE }[method]
    const answer: HttpAnswer = await send({ ...options, url: path })
    return parseInt(String(answer.code)) === 0
      ? { error: undefined, data: answer.data ?? {}, result: answer }
      : { error: answer.data, data: undefined, result: {} }
  } catch (error) {
    return { error, data: undefined, result: {} }
  }
}

export const serviceGet = <T = any>(options: ServiceOptions) => serviceRequest<T>('GET', options)
export const servicePost = <T = any>(options: ServiceOptions) => serviceRequest<T>('POST', options)
export const servicePut = <T = any>(options: ServiceOptions) => serviceRequest<T>('PUT', options)
export const serviceDelete = <T = any>(options: ServiceOptions) => serviceRequest<T>('DELETE', options)
