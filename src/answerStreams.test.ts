/** Whatever a server or the network does to a stream, the answer on show is what its whole events said. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, onMounted, reactive, ref, type VNode } from 'vue'
import MultiSseStream from '@/components/ai/MultiSseStream.vue'
import SseStream from '@/components/ai/SseStream.vue'
import { useSummaryRuns } from '@/components/recording/summaries/useSummaryRuns'
import type { RunningTab } from '@/components/recording/summaries/summaryRules'
import { useValidateRun } from '@/pages/template/check/useValidateRun'
import { usePromptPolish } from '@/pages/template/editor/usePromptPolish'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { useReceptionQa } from '@/qvapp-beta/guest-reception-sop/useReceptionQa'
import { newStamp, useAgentChat } from '@/qvapp-new-agent/chat/useAgentChat'
import { useReportStream } from '@/qvapp-report/report/useReportStream'
import { markdownBlocksOf } from '@/qvapp-resources/ai/answerBlocks'
import type { AssistantChatMessage } from '@/qvapp-resources/ai/chat/messages'
import { singleAgent } from '@/qvapp-resources/ai/chat/variants'
import { readRoute } from '@/qvapp-resources/ai/recording/route'
import { useRecordingAssistant } from '@/qvapp-resources/ai/recording/useRecordingAssistant'
import { useAssistantChat } from '@/qvapp-resources/ai/useAssistantChat'
import { isReply } from '@/qvapp-vor-claw/composables/clawMessage'
import { useClawChat } from '@/qvapp-vor-claw/composables/useClawChat'
import { forgetWrittenNotes, useNoteWriter } from '@/qvapp-xhs/general/useNoteWriter'
import {
  onTheWire,
  refusals,
  refuse,
  serveStreams,
  streamOf,
  type ServedEvent,
} from '@/utils/testing/streamServer'

const runId = 'r'
let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend({
    'POST /ai-agent/chat/open': { data: { chatId: 'c', agentId: 'a' } },
    'POST /audio-agent/threads/search': { data: [{ id: 't' }] },
    'POST /vorclaw/app/v3/conversations': { data: { conversationId: 'c' } },
    'POST /template-center/api/template/run/create': { data: { taskId: '1', runId } },
    'GET /template-center/api/template/track/history': { data: [{ id: '1', status: 1, reply: '' }] },
  })
})
afterEach(() => {
  backend.end()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

interface Assistant {
  piece(text: string): ServedEvent
  /** What follows the last piece. */
  end: ServedEvent
  /** Asks a question in the set-up of a page. Returns the answer on show, and the view that reads the stream. */
  ask(): { shown(): string; view?(): VNode | null }
  /** An answer without its end may be taken back. */
  mayVanish?: boolean
}

const note = /(?:^|\n\n)\*\*[^*]+\*\*$/
const textOf = ({ contextData, isNotice }: AssistantChatMessage) =>
  isNotice
    ? ''
    : markdownBlocksOf(contextData)
        .map(({ data }) => data.content.replace(note, ''))
        .join('')
const template = { id: 't', templateName: '总结' }

const assistants: Record<string, Assistant> = {
  'the customer assistant': {
    piece: content => ({ data: { type: 'message', data: { content } } }),
    end: { data: { type: 'end', data: { content: '{}' } } },
    ask() {
      const chat = useAssistantChat(singleAgent)
      void chat.start({}).then(() => chat.newChatSSE({ context: '问' }))
      return { shown: () => textOf(chat.count.at(-1)!) }
    },
  },
  'the recording assistant': {
    piece: content => ({ event: 'custom', data: { type: 'answer', content } }),
    end: { event: 'end', data: {} },
    ask() {
      const { handleSend, thread } = useRecordingAssistant(readRoute({ bizId: '7', type: '8' }))
      void handleSend('问')
      return { shown: () => textOf(thread.count.at(-1)!) }
    },
  },
  'the employee assistant': {
    piece: data => ({ data: { event: 'message.delta', run_id: runId, data } }),
    end: { data: { event: 'run.completed', data: {} } },
    ask() {
      const { state, dispatch } = useAgentChat(
        () => ({ id: 'c', agentId: 'a' }),
        () => {},
      )
      dispatch({ type: 'send', text: '问', stamp: newStamp() })
      return { shown: () => state.value.messages.at(-1)!.text }
    },
  },
  'the note writer': {
    piece: content => ({ event: 'message', data: { data: { content } } }),
    end: { event: 'close', data: {} },
    ask() {
      const { start, draft, latest } = useNoteWriter()
      forgetWrittenNotes()
      start({})
      return { shown: () => (latest.value ?? draft.value).paragraphs.join('') }
    },
  },
  'a summary': {
    piece: content => ({ data: { event: 'NODE_MESSAGE', content } }),
    end: { data: '[DONE]' },
    mayVanish: true,
    ask() {
      const streams = ref<InstanceType<typeof MultiSseStream>>()
      const tab = reactive<RunningTab>({ id: '', templateId: 't', question: '', reply: '', status: 0 })
      const runs = useSummaryRuns(
        () => streams.value!,
        () => ({}),
        () => {},
      )
      onMounted(() => runs.start(tab, template))
      return {
        shown: () => tab.reply,
        view: () => h(MultiSseStream, { ref: streams, onMessage: runs.onMessage, onClose: runs.onEnd }),
      }
    },
  },
  'an answer about a reception': {
    piece: content => ({ data: { event: 'NODE_MESSAGE', content } }),
    end: { data: { event: 'COMPLETE' } },
    ask() {
      const streams = ref<InstanceType<typeof MultiSseStream>>()
      const { qaList, load, refreshQa, ...listeners } = useReceptionQa(
        () => '7',
        options => streams.value!.connect(options),
      )
      void load('5').then(() => refreshQa(qaList.value[0]))
      const { onOpen, onMessage, onClose } = listeners
      return {
        shown: () => qaList.value[0].reply.replace(/(?:\n\n)?请求错误.*/, ''),
        view: () => h(MultiSseStream, { ref: streams, onOpen, onMessage, onClose }),
      }
    },
  },
  'a report': {
    piece: content => ({ data: { type: 'ai', content } }),
    end: { data: '[DONE]' },
    ask() {
      const { start, request, progress, listeners } = useReportStream(() => {})
      start({ threadId: '1', stage: '', startDate: '', endDate: '' })
      const { message: onMessage, error: onError, close: onClose } = listeners
      return {
        shown: () => progress.value.markdown,
        view: () => (request.value ? h(SseStream, { ...request.value, onMessage, onError, onClose }) : null),
      }
    },
  },
  'the check of a template': {
    piece: content => ({ data: { event: 'NODE_MESSAGE', content } }),
    end: { data: '[DONE]' },
    mayVanish: true,
    ask() {
      const run = useValidateRun()
      run.startAnalyzeStream({ taskId: '1', runId })
      return {
        shown: () => run.analysisText.replace('效果验证失败，请稍后重试', ''),
        view: () =>
          run.sseUrl
            ? h(SseStream, {
                url: run.sseUrl,
                options: run.sseOptions,
                onMessage: run.handleStreamMessage,
                onError: run.handleStreamError,
                onClose: run.handleStreamClose,
              })
            : null,
      }
    },
  },
  'a polished prompt': {
    piece: content => ({ event: 'chunk', data: { content } }),
    end: { event: 'complete', data: {} },
    mayVanish: true,
    ask() {
      const { start, sseUrl, sseOptions, showsResult, polishResultText, handleMessage, handleEnd } =
        usePromptPolish(ref('润色'), () => ['', ''])
      start()
      return {
        shown: () => (showsResult.value ? polishResultText.value : ''),
        view: () =>
          sseUrl.value
            ? h(SseStream, {
                url: sseUrl.value,
                options: sseOptions.value,
                onMessage: handleMessage,
                onError: handleEnd,
                onClose: handleEnd,
              })
            : null,
      }
    },
  },
}

const texts = ['甲的预算是', '八百万，', '首付三成。']
const whole = texts.join('')

function show(ask: Assistant['ask']) {
  let shown!: () => string
  const page = mount({
    setup() {
      const asked = ask()
      shown = asked.shown
      return () => asked.view?.()
    },
  })
  return { shown, close: page.unmount }
}

/** The stream cut off at every byte up to its third event, sometimes with a broken connection, and the whole one. */
function cutAnywhere(events: ServedEvent[]) {
  const { bytes, dataEnds } = onTheWire(events)
  const cuts = [...Array(dataEnds[1] + 5).keys(), bytes.length]
  return cuts.flatMap(cut =>
    (cut % 5 ? [false] : [false, true]).map(breaks => ({
      cut,
      breaks,
      isWhole: cut === bytes.length,
      respond: () => streamOf(bytes.slice(0, cut), { pieceSize: cut % 3 ? 1 : bytes.length, breaks }),
      respondWhole: () => streamOf(bytes),
      /** With `needsBlankLine` an event without its blank line doesn't count. */
      said: (needsBlankLine: boolean) =>
        texts.filter((_, at) => cut >= dataEnds[at] + (needsBlankLine ? 3 : 0)).join(''),
    })),
  )
}

it.each(Object.entries(assistants))(
  '%s shows what whole events said, wherever the connection ends',
  async (_, { piece, end, ask, mayVanish }) => {
    for (const { cut, breaks, isWhole, respond, said } of cutAnywhere([...texts.map(piece), end])) {
      serveStreams(respond)
      const { shown, close } = show(ask)
      await pass(3000)
      const expected = mayVanish && !isWhole && !shown() ? '' : said(breaks)
      expect({ cut, breaks, shown: shown() }).toEqual({ cut, breaks, shown: expected })
      close()
    }
  },
)

/** As both services with resumable streams send their events. */
const numbered = (events: ServedEvent[]) => events.map((event, at) => ({ ...event, id: String(at + 1) }))

it.each<[string, (() => Response)[], boolean]>([
  ['at once', [], true],
  ['after a bad gateway and the page of a proxy', [refusals.badGateway, refusals.proxyPage], true],
  ['unless the session has ended', [refusals.unauthorized], false],
])('the workspace goes on with a reply that the service repeats, %s', async (_, refused, goesOn) => {
  const text = (text: string) => ({ event: 'content', data: { contentType: 'text', text } })
  const events = numbered([...texts.map(text), { event: 'done', data: {} }])
  for (const { cut, breaks, respond, respondWhole, said } of cutAnywhere(events)) {
    const connections = [respond, ...refused]
    serveStreams(() => (connections.shift() ?? respondWhole)())
    const { shown, close } = show(() => {
      const chat = useClawChat()
      void chat.sendMessage('问')
      return { shown: () => chat.messages.map(message => (isReply(message) ? message.text : '')).join('') }
    })
    await pass(10_000)
    const expected = said(true) && goesOn ? whole : said(true)
    expect({ cut, breaks, shown: shown() }).toEqual({ cut, breaks, shown: expected })
    close()
  }
})

it('the employee assistant joins a run again that the service repeats', async () => {
  const delta = (data: string) => ({ data: { event: 'message.delta', run_id: runId, data } })
  const events = numbered([...texts.map(delta), { data: { event: 'run.completed', data: {} } }])
  const isActive = () => refuse(409, { code: 'RUN_ACTIVE', data: { run_id: runId } })
  for (const { cut, breaks, isWhole, respond, respondWhole } of cutAnywhere(events)) {
    if (isWhole) continue
    const connections = [respond, isActive, respondWhole]
    serveStreams(() => (connections.shift() ?? refusals.badGateway)())
    const { shown, close } = show(() => {
      const { state, dispatch } = useAgentChat(
        () => ({ id: 'c', agentId: 'a' }),
        () => {},
      )
      const ask = (text: string) => dispatch({ type: 'send', text, stamp: newStamp() })
      ask('一')
      setTimeout(ask, 1000, '二')
      return {
        shown: () => state.value.messages.map(({ role, text }) => (role === 'user' ? '' : text)).join(''),
      }
    })
    await pass(3000)
    expect({ cut, breaks, shown: shown() }).toEqual({ cut, breaks, shown: whole })
    close()
  }
})
