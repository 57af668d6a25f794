/*
 * Keeps the list of questions for a recording and fills in their answers from two sources. Loading
 * the history starts a poll for unfinished answers and then asks for streams one after another.
 * The caller opens the streams through connect and passes their events back to onOpen, onMessage
 * and onClose. The map of rewritten answers decides which source may write: the poll stays out
 * while a stream is open, and takes over again if it breaks.
 */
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
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { getToken } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { analyticsEvents } from '@/utils/qt-analytics'
import type { SseConnectOptions, SseFailure, SseStreamEvent } from '@/utils/sse'

export interface ReceptionQaItem extends SummaryTab {
  isLoading: boolean
  /**
   * Once true, the poll and a closing stream leave the answer alone until it is refreshed.
   */
  isEnd: boolean
  /** Shown in full, without the collapsing panel. */
  expanded: boolean
}

/**
 * Time before each item's turn, so that a long list does not open all its streams at once.
 */
const streamSpacing = 500
const flushDelay = 250

/** The AI's questions about a recording, with answers that arrive by poll or by stream. */
export function useReceptionQa(aiVoiceId: () => string, connect: (options: SseConnectOptions) => void) {
  const qaList = ref<ReceptionQaItem[]>([])
  const { begin } = useLatest()
  /** Answers being written anew. Before the stream of one opens and after it breaks, the poll may still fill it. */
  const rewritten = new Map<ReceptionQaItem['id'], 'asked' | 'open' | 'writing' | 'broken'>()
  /** The texts that their streams replace. */
  const replaced = new Map<ReceptionQaItem['id'], string>()
  // The states asked and broken do not count, so the poll may fill those answers.
  const isWriting = (id: ReceptionQaItem['id']) => ['open', 'writing'].includes(rewritten.get(id) ?? '')
  /** The answers that the poll still waits for. */
  let loadingIds: string[] = []
  const itemOf = (id: unknown) => qaList.value.find(item => sameId(item.id, id))

  // Chunks of all streams are rendered together, a few times a second, to keep the main thread free.
  const buffered = new Map<ReceptionQaItem, string>()
  // The first text of a stream puts the old answer aside and empties the reply. Later text is
  // appended, so the old answer stays readable until there is something to replace it.
  function flush() {
    for (const [item, text] of buffered) {
      if (rewritten.get(item.id) !== 'writing') {
        rewritten.set(item.id, 'writing')
        replaced.set(item.id, item.reply)
        item.reply = ''
      }
      Object.assign(item, { isLoading: false, isEnd: false, reply: item.reply + text })
    }
    buffered.clear()
  }
  const flushTimer = useTimeoutFn(flush, flushDelay, { immediate: false })

  const poll = usePoll(
    async () => {
      const asked = loadingIds
      const answers = (await getSummaryAnswers(asked)).data ?? []
      // Loading another recording puts a new array in place, so an answer to the old request is
      // dropped. The arrays are compared by identity.
      if (asked !== loadingIds) return
      for (const { id, status, reply } of answers) {
        const item = itemOf(id)
        // Status 0 means the answer is still being made. An ended item keeps its text even if the
        // poll brings another.
        if (item && status !== 0 && !item.isEnd && !isWriting(item.id))
          Object.assign(item, { reply: reply ?? '', isLoading: false, isEnd: true })
      }
      // An answer that a stream is writing is still needed if the stream breaks off.
      loadingIds = answers
        .filter(({ id, status }) => status === 0 || itemOf(id)?.isEnd === false)
        .map(({ id }) => id)
      return loadingIds.length > 0
    },
    5000,
    {
      immediate: true,
      onRefused(thrown) {
        const error = thrown as SseFailure
        // Emptied first, because onClose would otherwise mark the broken answers as waiting for
        // the poll again. This way they end with the error shown.
        loadingIds = []
        for (const { id } of qaList.value) if (rewritten.get(id) === 'broken') onClose({ id, error })
      },
    },
  )

  function refreshQa(item: ReceptionQaItem) {
    const { id } = item
    rewritten.set(id, 'asked')
    // Chunks of an earlier stream would otherwise become the start of the new text.
    buffered.delete(item)
    // What was read stays until the new text begins.
    Object.assign(item, { isLoading: true, isEnd: false, expanded: false })
    // If the connection cannot even be requested, the old text stays and the item stops loading.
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
      reportError('answer stream', error)
      Object.assign(item, { isLoading: false, isEnd: true })
    }
  }

  async function load(audioId: string) {
    const isLatest = begin()
    const { error, data } = await fetchSummaryHistory({ id: audioId, type: 1 })
    // A failed read leaves the list as it was, and so does a read that a newer one has overtaken.
    if (error || !isLatest()) return
    rewritten.clear()
    replaced.clear()
    const list = (Array.isArray(data) ? data : data?.content) ?? []
    qaList.value = list.map(item => ({
      ...item,
      reply: item.reply ?? '',
      expanded: false,
      isLoading: Boolean(item.ifDrivingQuestion) || item.status === 0,
      isEnd: !item.ifDrivingQuestion && item.status !== 0,
    }))
    // Driving questions with a finished answer are loading too, but just a stream renews them.
    // Those are left out of the poll.
    loadingIds = list.filter(item => item.status === 0 && !item.ifDrivingQuestion).map(({ id }) => id)
    if (loadingIds.length) poll.start()
    for (const item of qaList.value) {
      await new Promise(resolve => setTimeout(resolve, streamSpacing))
      // Another load during the wait ends this round, or streams would open for a list that is no
      // longer shown.
      if (!isLatest()) return
      // The poll may have finished the item during the wait, or the user may have refreshed it
      // already. Neither needs another stream.
      if (item.isLoading && !rewritten.has(item.id)) refreshQa(item)
    }
  }

  const onOpen = ({ id }: SseStreamEvent) => void rewritten.set(id, 'open')
  function onMessage({ id, data, event }: SseStreamEvent) {
    const item = itemOf(id)
    // Text that follows an error would replace the whole answer.
    if (!item || !rewritten.has(item.id)) return
    if (event === 'error') return onClose({ id, error: data ?? {} })
    if (data?.event === 'NODE_MESSAGE' && data.content) {
      buffered.set(item, (buffered.get(item) ?? '') + data.content)
      // A running timer is not started again. With steady chunks, restarting would push the
      // rendering back until the stream paused.
      if (!flushTimer.isPending.value) flushTimer.start()
    }
    // A complete answer ends the item even if the poll still lists it. The later close of the
    // connection then finds it ended and does nothing.
    if (data?.event === 'COMPLETE') onClose({ id }, true)
  }
  function onClose({ id, error }: SseStreamEvent, isComplete = false) {
    // Has to come first: it shows the last chunks, and it may still set the two map entries that
    // are removed next.
    flush()
    rewritten.delete(id)
    // Set if the stream had begun to write. An error then brings back the old answer, so 旧 returns
    // with the failure below it in place of a half-written 新.
    const before = replaced.get(id)
    replaced.delete(id)
    const item = itemOf(id)
    if (!item || item.isEnd) return
    // The poll still finishes the answer.
    if (!isComplete && loadingIds.some(waiting => sameId(waiting, id)))
      return void rewritten.set(id, 'broken')
    // Without an error the text written so far stands as the answer.
    Object.assign(item, { isLoading: false, isEnd: true })
    if (!error) return
    const failure = `请求错误：${failureText(error, '请求异常')}`
    Object.assign(item, {
      reply: [before || item.reply, failure].filter(Boolean).join('\n\n'),
      expanded: true,
    })
  }
  return { qaList, load, refreshQa, onOpen, onMessage, onClose }
}
