import { AppConfig } from '@/config/baseUrl'
import { whenQuiet } from '@/platform/app'
import { maskSecrets } from '@/utils/query'

const rows = 5
const letters = 500

/** Truncates long lists and texts to keep logging cheap. */
const shorten = (value: any): any => {
  if (Array.isArray(value)) {
    const more = value.length > rows ? [`… ${value.length - rows} more`] : []
    return [...value.slice(0, rows).map(shorten), ...more]
  }
  if (typeof value === 'string') return value.slice(0, letters)
  if (Object.prototype.toString.call(value) !== '[object Object]') return value
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, shorten(item)]))
}

/** Logs when the app is idle, so it never delays a response. */
export async function logAnswer(
  { method, url }: { method: string; url: string },
  params: unknown,
  answer: any,
) {
  if (AppConfig.env === 'prod' || import.meta.env.VITEST) return
  await whenQuiet()
  const { code, msg, data } = answer ?? {}
  console.debug(method, maskSecrets(url), maskSecrets(shorten(params)), {
    code,
    msg,
    data: maskSecrets(shorten(data)),
  })
}
