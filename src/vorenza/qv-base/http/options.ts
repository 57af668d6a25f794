import { getDataType } from '@/utils/dataType'

/** A member of the wrong kind, or outside its allowed values, falls back to its default. */
export interface SubAppRequestOptions {
  /** The service prefix and the path. */
  url?: string
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** The query of a GET, the body of the others, the upload options of `FILE`. Always a record, never a list. */
  params?: object
  serverKey?: string
  /** There is no silent mode: "success" toasts successes and keeps quiet about failures. */
  isShowToast?: 'error' | 'success'
  errorToastText?: string
  successToastText?: string
  isReject?: boolean
  isShowLoading?: boolean
  loadingMask?: boolean
  loadingText?: string
  header?: Record<string, string>
  /** For lists that belong together entry by entry: null entries stay. */
  keepsGaps?: boolean
}

/** Per member: its default, which also gives the kind, and the allowed values. */
export type OptionSchema<T> = { [K in keyof T]-?: [otherwise: T[K], allowed?: readonly T[K][]] }

export function checkOptionsBySchema<T extends object>(schema: OptionSchema<T>, given: T): Required<T> {
  const members = Object.entries<[unknown, (readonly unknown[])?]>(schema).map(
    ([name, [otherwise, allowed]]) => {
      const value = (given as Record<string, unknown> | undefined)?.[name]
      const fits = getDataType(value) === getDataType(otherwise) && (!allowed || allowed.includes(value))
      return [name, fits ? value : otherwise]
    },
  )
  return Object.fromEntries(members)
}

const schema: OptionSchema<SubAppRequestOptions> = {
  url: [''],
  method: ['GET', ['GET', 'POST', 'PUT', 'DELETE']],
  params: [{}],
  serverKey: ['vorane'],
  isShowToast: ['error', ['error', 'success']],
  errorToastText: ['网络开小差～'],
  successToastText: ['请求成功'],
  isReject: [true],
  isShowLoading: [false],
  loadingMask: [false],
  loadingText: ['加载中'],
  header: [{}],
  keepsGaps: [false],
}

export const checkSubAppRequestOptions = (given: SubAppRequestOptions) => checkOptionsBySchema(schema, given)
