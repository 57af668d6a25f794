import { POST, type HttpRequestOptions } from '../http'

/** Tells the server that all parts of these files have arrived. */
export const fileUploadComplete = (params: string[], options: HttpRequestOptions = {}) =>
  POST({ url: '/file/upload/complete', params, isReject: false, ...options })
