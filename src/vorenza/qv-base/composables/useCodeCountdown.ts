import { useCountdown } from '@vueuse/core'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'

const pause = 60

/** Sends an SMS code, then counts the seconds until the next may be sent. `send` resolves to true when it went out. */
export function useCodeCountdown(request: (params: { phone: string }) => Promise<unknown>) {
  const { remaining, start } = useCountdown(0)
  const { submit: send, busy } = useSubmit(async (phone: string) => {
    if (remaining.value) return false
    if (!/^(?:\+86|0086)?1\d{10}$/.test(phone)) {
      showToast(phone ? '手机号格式错误，请重新输入' : '请输入手机号')
      return false
    }
    await request({ phone })
    start(pause)
    return true
  })
  return { remaining, send, busy }
}
