import { ref } from 'vue'
import { useReread } from '@/composables/useReread'
import { useSubmit } from '@/composables/useSubmit'
import { persistPrefix } from '@/constants/storage'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { getTopUpConfig } from '@/services/top-trance'
import { hostPicture } from '@/utils/pictures'
import { pinPage, unpinPage } from './api'

const path = '/qvapp-aicard/receive/index'
const suggestedKey = `${persistPrefix}RECEIVE_PIN_SUGGESTED`

/** The console's entrance among the user's pinned ones. */
export function useConsolePin() {
  const zhiding = ref<{ id: string; ifHidden: boolean }>()
  /** The last lookup has succeeded. */
  let isKnown = false

  async function getZhiding() {
    isKnown = false
    try {
      zhiding.value = await getTopUpConfig({ path, estateId: getEstateInfoSync().id ?? '' })
      isKnown = true
    } catch (error) {
      reportError('pin of the console', error)
    }
  }
  useReread(() => (isKnown ? getZhiding() : undefined))

  const { submit: toggle } = useSubmit(async () => {
    const wantsPin = zhiding.value?.ifHidden !== false
    if (!isKnown) await getZhiding()
    if (!isKnown) return
    const pin = zhiding.value
    const isPinned = pin?.ifHidden === false
    // After a failed lookup the menu may have offered what is already done.
    if (wantsPin && !isPinned)
      await pinPage({ name: '录音', icon: hostPicture('/vazaviv/vorane/entrance-reception.png'), path })
    else if (!wantsPin && isPinned) await unpinPage({ appTopUpId: pin.id })
    showToast({ title: wantsPin ? '置顶成功' : '取消置顶成功', icon: 'success', duration: 1000 })
    await getZhiding()
  })

  /** Suggests the pin once, to somebody who has never had it. */
  async function checkGuideForTop() {
    if (!isKnown || zhiding.value || storage.get(suggestedKey)) return
    storage.set(suggestedKey, true)
    const content = '置顶后，可以从客户页一键进入，开始接待。'
    if (await ask({ title: '将“录音”添加到置顶？', content, confirmText: '添加置顶', cancelText: '暂不' }))
      await toggle()
  }

  return { zhiding, getZhiding, toggle, checkGuideForTop }
}
