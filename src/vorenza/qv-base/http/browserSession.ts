/** In a browser the module's session outlives the app's storage, because the browser itself keeps the cookies. */
import { AppConfig } from '@/config/baseUrl'
import { send } from '@/platform/http'
import { phoneFacts, storage } from '@/platform/storage'
import { subAppStorageKeys } from '../utils/storage'

const key = 'moduleSession'

export const noteBrowserSession = () => phoneFacts.set(key, true)

/** Has the server end the session and remove its cookies. Without an answer, the next call tries again. */
export async function endBrowserSession(): Promise<void> {
  if (!phoneFacts.get(key)) return
  storage.remove(subAppStorageKeys.cookies)
  await send({
    url: `${AppConfig.vorane}/auth/v6/logout?_t=${Date.now()}`,
    withCookies: true,
    timeout: 5000,
  })
  phoneFacts.set(key, undefined)
}
