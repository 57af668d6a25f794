import { reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { getAutoReceive, setAutoReceive } from './api'

/** Whether the badge starts a reception by itself as soon as a visitor is registered. */
export function useAutoReceive() {
  /** Unknown until the server has answered. */
  const autoReceiveEnabled = ref<boolean>()
  const isProtectionOpen = ref(false)
  const isAgreementOpen = ref(false)
  const { begin, invalidate } = useLatest()

  async function loadAutoReceive() {
    const isLatest = begin()
    try {
      const { data } = await getAutoReceive()
      if (isLatest()) autoReceiveEnabled.value = data === true
    } catch (error) {
      reportError('automatic reception', error)
      return false
    }
  }
  useReread(() => autoReceiveEnabled.value === undefined || loadAutoReceive())

  const { submit: switchAutoReceive } = useSubmit(async (enabled: boolean) => {
    await setAutoReceive({ enabled })
    // A response that is still under way may hold the state before.
    invalidate()
    autoReceiveEnabled.value = enabled
    showToast({ title: '操作成功', icon: 'success' })
  })

  const { submit: openProtection } = useSubmit(async () => {
    if (autoReceiveEnabled.value === undefined) await loadAutoReceive()
    if (autoReceiveEnabled.value === undefined) showToast('加载失败，请稍后重试')
    else isProtectionOpen.value = true
  })

  return reactive({
    autoReceiveEnabled,
    isProtectionOpen,
    isAgreementOpen,
    loadAutoReceive,
    switchAutoReceive,
    openProtection,
  })
}
