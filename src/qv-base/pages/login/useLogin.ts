/** What both login pages do with an answer: a demanded password change, or the way to the first tab. */
import { ref, shallowRef } from 'vue'
import { whenQuiet } from '@/platform/app'
import { reportError } from '@/platform/log'
import { fetchPage, pageUrl, replacePage } from '@/platform/pages'
import { BaseUrlOem } from '@/config/baseUrl'
import { fallbackPage } from '@/qv-base/firstTab'
import { loginNext } from '@/qv-base/loginFlow'
import { isOk, type HttpAnswer } from '../../http/http'
import { closingAll } from '../../session'
import { getToken } from '../../utils/store'
import { openWebPage } from '../../webPages'

const forceChangeMark = 'hlv_force_password_change'

export type DocumentKey = 'docService' | 'docPrivacy'

export const openDocument = (key: DocumentKey) => openWebPage(BaseUrlOem[key], { configured: true })

export function useLogin() {
  const startLogin = ref(false)
  const selectAgrrent = ref(false)
  const showPromisePopup = ref(false)
  /** Loaded when the page has been drawn: nobody needs it sooner. */
  const PromisePopup = shallowRef<typeof import('./components/PromisePopup.vue').default>()
  const loadPopup = () =>
    import('./components/PromisePopup.vue').then(
      module => (PromisePopup.value = module.default),
      thrown => reportError('login popup', thrown),
    )
  void whenQuiet().then(loadPopup)

  /** `request` sends the login; its answer has stored the session token already. */
  async function logIn(phone: string, request: () => Promise<HttpAnswer<string>>) {
    if (startLogin.value) return
    startLogin.value = true
    const signIn = async () => {
      const answer = request()
      // With an autofilled form the first tab's code may not have been requested yet.
      fetchPage(fallbackPage)
      const { code, msg } = await answer
      if (String(msg ?? '').includes(forceChangeMark))
        await replacePage(pageUrl('/qv-base/pages/login/forceResetPwd', { phone }))
      else if (isOk(code)) await loginNext(phone)
      return isOk(code)
    }
    try {
      // Another account closes the pages of the one that is still signed in.
      await (getToken() ? closingAll(signIn, { endsRecording: true }) : signIn())
    } catch (error) {
      reportError('login', error)
    } finally {
      startLogin.value = false
    }
  }

  /** False while the agreements wait for a yes; the popup asks for it. */
  function isAgreed() {
    if (selectAgrrent.value) return true
    showPromisePopup.value = true
    if (!PromisePopup.value) void loadPopup()
    return false
  }

  return { startLogin, selectAgrrent, PromisePopup, showPromisePopup, logIn, isAgreed }
}
