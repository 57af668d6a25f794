import { computed, ref } from 'vue'
import { openPage } from '@/platform/pages'
import { isOk } from '../../http/http'
import { getVoiceprintStatus, voiceprintKind, type VoiceprintStatus } from '../../http/interfaces/voiceprint'
import { voiceprintRoute, voiceprintTexts } from './profile'

/** The user's voiceprint: its state, the text of its row, and where a tap leads. */
export function useVoiceprint() {
  const status = ref<VoiceprintStatus>()
  const isLoading = ref(false)
  const hasFailed = ref(false)

  async function loadVoiceprintStatus() {
    isLoading.value = true
    hasFailed.value = false
    try {
      const { code, data } = await getVoiceprintStatus()
      if (isOk(code)) status.value = data ?? { status: 'NONE' }
      else hasFailed.value = true
    } catch (error) {
      console.warn('查询声纹状态失败:', error)
      hasFailed.value = true
    } finally {
      isLoading.value = false
    }
  }

  const voiceprintStatusText = computed(() => {
    if (isLoading.value) return '查询中'
    if (hasFailed.value) return '获取失败'
    const kind = voiceprintKind(status.value)
    return kind ? voiceprintTexts[kind] : ''
  })

  async function handleVoiceprintEntry() {
    if (isLoading.value) return
    if (hasFailed.value) await loadVoiceprintStatus()
    else await openPage(voiceprintRoute(status.value))
  }
  return { status, isLoading, hasFailed, voiceprintStatusText, loadVoiceprintStatus, handleVoiceprintEntry }
}
