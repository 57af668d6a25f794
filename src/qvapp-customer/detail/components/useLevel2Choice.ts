/*
 * Holds the state of a popup in which the finer kinds of a contact are ticked.
 * `loadTwoLevelOptions` must succeed first: besides the options it stores the code of the upper
 * kind, without which `confirmTwoLevel` refuses to save. Each load starts with `clear`, which also
 * makes a load still under way outdated, so an answer for an earlier contact cannot land in the
 * current one. Failures are told by toast and do not throw to the caller.
 */
import { ref, shallowRef } from 'vue'
import { getCommunicationTypeOptions, updateTrackLevel2Types } from '@/api/customerTodoApi'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import type { EventPopupOptions } from './eventPopup'

/** The finer kinds of one contact: loads what there is to choose from, and saves the choice. */
export function useLevel2Choice() {
  const latest = useLatest()
  const level2Loading = ref(false)
  const level2Options = shallowRef<{ value: string; label: string }[]>([])
  const level2Selected = ref<string[]>([])
  const level2Level1Type = ref('')

  function clear() {
    // The outdated load no longer resets the loading flag itself, which is why the next line does.
    latest.invalidate()
    level2Loading.value = false
    level2Options.value = []
    level2Selected.value = []
    level2Level1Type.value = ''
  }

  async function loadTwoLevelOptions({ params = {} }: EventPopupOptions) {
    clear()
    // The type is compared with the empty string because 0 passes as a type, whereas an empty or
    // zero `vorId` or `id` is refused.
    if (!params.vorId || !params.id || (params.type ?? '') === '') return showToast('缺少沟通信息')
    const isLatest = latest.begin()
    level2Loading.value = true
    try {
      const { data } = await getCommunicationTypeOptions({ type: params.type })
      if (!isLatest()) return
      level2Options.value = (data.level2Types ?? []).map(({ code, name }) => ({ value: code, label: name }))
      level2Level1Type.value = data.level1TypeCode
    } catch (error) {
      reportError('communication types', error)
      // An outdated failure is still logged, but the user, who has moved on, is not told.
      if (isLatest()) showToast(failureText(error, '获取沟通类型失败，请重试'))
    } finally {
      if (isLatest()) level2Loading.value = false
    }
  }

  function toggleLevel2(key: string) {
    const chosen = level2Selected.value
    // Keeps the order of tapping: from a and b, tapping a leaves b, and tapping it again gives b,
    // a.
    level2Selected.value = chosen.includes(key) ? chosen.filter(one => one !== key) : [...chosen, key]
  }

  /** Returns whether the choice was saved. */
  async function confirmTwoLevel({ params, onSuccess }: EventPopupOptions): Promise<boolean> {
    // Empty codes are dropped, so a choice of nothing else counts as no choice.
    const level2Types = level2Selected.value.filter(Boolean)
    const refusal = !level2Level1Type.value
      ? '沟通类型尚未加载，请重试'
      : level2Types.length
        ? ''
        : '请选择沟通类型'
    if (refusal) {
      showToast(refusal)
      return false
    }
    try {
      // The cast relies on the options being those given to `loadTwoLevelOptions`, which has
      // checked all three fields.
      const contact = params as { vorId: string; id: string; type: string }
      await updateTrackLevel2Types({ ...contact, level1Type: level2Level1Type.value, level2Types })
    } catch (error) {
      reportError('communication types', error)
      showToast(failureText(error, '提交失败'))
      return false
    }
    showToast('已更新')
    // Called outside the `try`, so an error thrown by the callback is not reported as a failed
    // save.
    onSuccess?.()
    return true
  }

  return {
    level2Loading,
    level2Options,
    level2Selected,
    clear,
    loadTwoLevelOptions,
    toggleLevel2,
    confirmTwoLevel,
  }
}
