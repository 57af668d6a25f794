/** Asks for an SMS code and counts down until the next may be asked. */
import { computed, onScopeDispose, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import type { HttpAnswer } from '@/qv-base/http/http'
import { isOk } from '@/qv-base/http/http'
import { verifyPhone } from '@/qv-base/utils/hlv'
import { withoutBlanks } from '@/utils/phone'

/** Returns the code's token if the next request needs one. */
export type CodeRequest = (phone: string) => Promise<HttpAnswer<{ token?: string } | undefined>>

/**
 * Seconds, and also the value that means idle: a countdown runs from 59 to 1, so it never holds 60
 * itself.
 */
const pause = 60
const idleText = '获取验证码'

export function useSmsCode(phone: () => string, request: CodeRequest) {
  const codeTime = ref(pause)
  const isSendIng = ref(false)
  const token = ref('')

  let timer: ReturnType<typeof setInterval> | undefined

  function startTimer() {
    // Without this, a second start would leave the earlier interval running beside the new one,
    // out of reach of stopTimer.
    clearInterval(timer)
    codeTime.value = pause - 1
    timer = setInterval(() => {
      if (codeTime.value > 1) codeTime.value -= 1
      else stopTimer()
    }, 1000)
  }

  function stopTimer() {
    clearInterval(timer)
    codeTime.value = pause
  }
  onScopeDispose(() => clearInterval(timer))

  const isIdle = computed(() => codeTime.value === pause)
  const codeText = computed(() => (isIdle.value ? idleText : `${codeTime.value}s 后重新获取`))

  /** Returns the code's token; undefined when no code was sent. */
  async function getCode(): Promise<string | undefined> {
    // isIdle covers the countdown; isSendIng covers the wait for the answer, when no countdown
    // runs yet.
    if (!isIdle.value || isSendIng.value) return
    const number = withoutBlanks(phone())
    if (!verifyPhone(number)) {
      showToast({ title: '手机号格式错误', icon: 'none' })
      return
    }
    isSendIng.value = true
    // The catch lets the function go on after a rejection, so isSendIng is reset then too.
    const answer = await masked('', () => request(number)).catch(error => reportError('sms code', error))
    isSendIng.value = false
    if (!isOk(answer?.code)) return
    // The countdown starts only after a success, so a refused request can be repeated at once.
    startTimer()
    showToast({ title: '验证码发送成功', icon: 'none' })
    // A success may bring no token. The fallback keeps the result a string, since undefined tells
    // the caller that no code was sent.
    token.value = answer?.data?.token ?? ''
    return token.value
  }

  return { codeText, codeTime, isIdle, isSendIng, token, getCode, startTimer, stopTimer }
}
