import { useTimeoutFn } from '@vueuse/core'
import { ref } from 'vue'
import {
  fetchSummaryHistory,
  getSummaryAnswers,
  summaryReanalysePath,
  type SummaryTab,
} from '@/api/summaryApi'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { AppConfig } from '@/config/baseUrl'
import { BaseUrlOem } from '@/config/baseUrl'
import { getToken } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { analyticsEvents } from '@/utils/qt-analytics'
import type { SseConnectOptions, SseStreamEvent } from '@/utils/sse'

export interface ReceptionQaItem extends SummaryTab {
  isLoading: boolean
  isEnd: boolean
  /** Shown in full, without the collapsing panel. */
  expanded: boolean
}

const streamSpacing = 500
const flushDelay = 250

/** The AI's questions about a recording, with answers that arrive by poll or by stream. */
export function useReceptionQa(aiVoiceId: () => string, connect: (options: SseConnectOptions) => void) {
  const qaList = ref<ReceptionQaItem[]>([])
  const { begin } = useLatest()
  /** A stream writes the whole answer, so the poll must leave these alone. */
  const streamed = new Set<ReceptionQaItem['id']>()
  let loadingIds: string[] = []
  const itemOf = (id: unknown) => qaList.value.find(item => sameId(item.id, id))

  // Chunks of all streams are rendered together, a few times a second, to keep the main thread free.
  const buffered = new Map<ReceptionQaItem, string>()
  function flush() {
    for (const [item, text] of buffered) Object.assign(item, { isLoading: false, reply: item.reply + text })
    buffered.clear()
  }
  const flushTimer = useTimeoutFn(flush, flushDelay, { immediate: false })

  const poll = usePoll(
    async () => {
      const answers = (await getSummaryAnswers(loadingIds).catch(() => undefined))?.data ?? []
      for (const { id, status, reply } of answers) {
        const item = itemOf(id)
        if (item && status !== 0 && !streamed.has(item.id))
          Object.assign(item, { reply: reply ?? '', isLoading: false, isEnd: true })
      }
      loadingIds = answers.filter(({ status }) => status === 0).map(({ id }) => id)
      return loadingIds.length > 0
    },
    5000,
    { immediate: true },
  )

  function refreshQa(item: ReceptionQaItem) {
    const { id } = item
    streamed.add(id)
    buffered.delete(item)
    Object.assign(item, { reply: '', isLoading: true, isEnd: false, expanded: false })
    try {
      analyticsEvents.AudioAssistant.reanalyze('盘客接待')
      const headers = {
        accept: '*/*',
        'content-type': 'application/json',
        'x-platform-client': BaseUrlOem.sourcePlatform.toLowerCase(),
        'x-auth-token': getToken() || '',
      }
      const query = new URLSearchParams({ id, bizId: aiVoiceId(), bizType: '1' })
      connect({
        id,
        url: `${AppConfig.vorane}${summaryReanalysePath}?${query}`,
        options: { method: 'PUT', headers, body: { id } },
      })
    } catch (error) {
      console.warn('answer stream', error)
      Object.assign(item, { isLoading: false, isEnd: true })
    }
  }

  async function load(audioId: string) {
    const isLatest = begin()
    const { error, data } = await fetchSummaryHistory({ id: audioId, type: 1 })
    if (error || !isLatest()) return
    streamed.clear()
    const list = (Array.isArray(data) ? data : data?.content) ?? []
    qaList.value = list.map(item => ({
      ...item,
      reply: item.reply ?? '',
      expanded: false,
      isLoading: Boolean(item.ifDrivingQuestion) || item.status === 0,
      isEnd: !item.ifDrivingQuestion,
    }))
    loadingIds = list.filter(item => item.status === 0 && !item.ifDrivingQuestion).map(({ id }) => id)
    if (loadingIds.length) poll.start()
    for (const item of qaList.value) {
      await new Promise(resolve => setTimeout(resolve, streamSpacing))
      if (!isLatest()) return
      if (item.isLoading && !streamed.has(item.id)) refreshQa(item)
    }
  }

  function onMessage({ id, data }: SseStreamEvent) {
    const item = itemOf(id)
    if (!item) return
    if (data?.event === 'NODE_MESSAGE' && data.content) {
      buffered.set(item, (buffered.get(item) ?? '') + data.content)
      if (!flushTimer.isPending.value) flushTimer.start()
    }
    if (data?.event === 'COMPLETE') onClose({ id })
  }
  function onClose({ id, error }: SseStreamEvent) {
    flush()
    const failure = error && { reply: `请求错误：${error.msg || '请求异常'}`, expanded: true }
    Object.assign(itemOf(id) ?? {}, { isLoading: false, isEnd: true }, failure)
  }
  return { qaList, load, refreshQa, onMessage, onClose }
}
