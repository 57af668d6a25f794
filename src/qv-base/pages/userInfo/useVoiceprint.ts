/*
 * Derives a row's text and the target of its tap from one load state. Both look at it in the same
 * order: still loading, failed, loaded. A tap does nothing during a load, loads again after a
 * failure, and otherwise opens the page that fits the status.
 */
import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { openPage } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { orLastAnswer } from '@/services/lastAnswer'
import { getVoiceprintStatus, voiceprintKind, type VoiceprintStatus } from '../../http/interfaces/voiceprint'
import { voiceprintRoute, voiceprintTexts } from './profile'

/**
 * Turns a rejection into a value with `error` set, so that both outcomes have one shape. An answer
 * without data counts as the status NONE.
 */
const askStatus = () =>
  getVoiceprintStatus().then(
    result => ({ error: undefined, data: result.data ?? { status: 'NONE' as const }, result }),
    error => ({ error, data: undefined, result: {} }),
  )
/** It decides where the way to the recorder leads. */
const keptOf = ({ status, hasActive }: VoiceprintStatus) => ({ status, hasActive })

/** The user's voiceprint: its state, the text of its row, and where a tap leads. */
export function useVoiceprint() {
  // A user without a voiceprint is a proper answer with a text and a route of its own, so no
  // result counts as empty.
  const state = useLoad(
    async (): Promise<VoiceprintStatus> =>
      dataOf(await orLastAnswer<VoiceprintStatus>('voiceprint', askStatus, keptOf)),
    { isEmpty: () => false },
  )
  const status = computed(() => state.data)
  const hasFailed = computed(() => Boolean(state.error))
  const loadVoiceprintStatus = state.refresh

  const voiceprintStatusText = computed(() => {
    if (state.loading) return '查询中'
    if (hasFailed.value) return '获取失败'
    const kind = voiceprintKind(status.value)
    return kind ? voiceprintTexts[kind] : ''
  })

  async function handleVoiceprintEntry() {
    if (state.loading) return
    if (hasFailed.value) await loadVoiceprintStatus()
    else await openPage(voiceprintRoute(status.value))
  }
  return { state, status, hasFailed, voiceprintStatusText, loadVoiceprintStatus, handleVoiceprintEntry }
}
