import { computed, onScopeDispose, reactive, toRef, toRefs } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { attachmentIds } from './chat/attachmentIds'
import { blankConversation, createChatState, type ChatListeners } from './chat/chatState'
import { createConversationRequests } from './chat/conversationRequests'
import { openHeldStream } from './chat/heldStream'
import { createReplyStream } from './chat/replyStream'
import { createStoredConversation } from './chat/storedConversation'
import { connectChatStream, interruptReply, type ChatRequest } from './clawApi'
import { distinctAttachments, type ClawAttachment } from './clawAttachment'
import { isReply, localId, type ClawReply, type ClawUserMessage } from './clawMessage'
import { normalizeSkills, type SkillReference } from './clawMessageText'
import { checkAnswer, uniqueId } from './clawRequest'
import { createClawStreamReducer, type Mutation } from './clawStreamReducer'
import { loadTurnProcess } from './useClawHistory'

export interface SendOptions {
  attachments?: ClawAttachment[]
  /** The words shown in the local message; the whole text by default. */
  displayText?: string
  skills?: SkillReference[]
  clearInput?: boolean
  /** The message opens a new conversation, which replaces the one on screen once its stream is open. */
  replaceCurrentSession?: boolean
  expectedConversationRevision?: number
  /** Runs just before a replacement takes the screen; false cancels it. */
  beforeReplaceCommit?(): unknown
  requestId?: string
}

type Outgoing = { request: Omit<ChatRequest, 'conversationId'>; message: ClawUserMessage }

function localEntry(mark: string) {
  const id = localId(mark)
  return { messageId: id, _localKey: id, createdAt: Date.now() }
}

function refuse(text: string) {
  showToast(text)
  return false
}

/** The controller of the conversation on screen. */
export function useClawChat(listeners: ChatListeners = {}) {
  const state = createChatState()
  const reducer = createClawStreamReducer({
    messages: state.messages,
    conversationStatus: toRef(state, 'conversationStatus'),
    onAssistantMutation,
  })
  const stream = createReplyStream(state, reducer, listeners)
  const conversations = createConversationRequests(state)
  const stored = createStoredConversation(state, reducer, stream)

  const running = computed(() => state.streaming || state.conversationStatus === 'running')
  const busy = computed(
    () => running.value || state.creating || state.preparingContinuation || state.stopping,
  )

  function onAssistantMutation({ _localKey: key, processItems }: ClawReply, { terminal }: Mutation) {
    if (terminal) state.expandedProcessKeys.delete(key)
    else if (processItems.length && !state.collapsedProcessKeys.has(key)) state.expandedProcessKeys.add(key)
  }

  function toggleProcess(reply: ClawReply) {
    const key = reply._localKey
    if (state.expandedProcessKeys.delete(key)) return void state.collapsedProcessKeys.add(key)
    state.collapsedProcessKeys.delete(key)
    state.expandedProcessKeys.add(key)
    if (reply.processAvailable) void loadTurnProcess(state.conversationId, reply)
  }

  /** Empties the screen. A running reply goes on at the service and is joined again when reopened. */
  function resetConversation(conversationId = '') {
    stream.release()
    reducer.reset()
    state.messages.length = 0
    Object.assign(state, blankConversation(), { chatStarted: !!conversationId })
    conversations.adopt(conversationId)
    state.conversationRevision++
  }

  async function openConversation(conversationId: string) {
    resetConversation(conversationId)
    if (conversationId) await stored.loadLatest()
    listeners.scrollToNewest?.()
  }

  /** Asks how far a reply has got that is written without a stream to this page. */
  const refreshConversation = () =>
    stored.reload(() => {
      const [question, reply] = state.messages.slice(-2)
      const unsent = isReply(reply) && reply.request && question.role === 'user' ? question.text : ''
      resetConversation(state.conversationId)
      state.inputText ||= unsent
      listeners.scrollToNewest?.()
    })

  function beginReply(request: Outgoing['request']) {
    const reply = reducer.beginReply()
    reply.request = request
    return reply
  }

  function openReply(request: Outgoing['request']) {
    const { conversationId } = state
    stream.follow(beginReply(request), hear => connectChatStream({ conversationId, ...request }, hear))
  }

  /** Sends the last question again after its stream failed at once. The service knows a repeated request by its id. */
  function resend(reply: ClawReply) {
    if (!reply.request || busy.value || reply !== state.messages.at(-1)) return
    state.messages.pop()
    openReply(reply.request)
  }

  function showQuestion(message: ClawUserMessage) {
    state.chatStarted = true
    state.messages.push({ role: 'divider', ...localEntry('divider') }, message)
    listeners.scrollToNewest?.()
  }

  async function replaceConversation({ request, message }: Outgoing, beforeCommit?: () => unknown) {
    const revision = state.conversationRevision
    let held: ReturnType<typeof openHeldStream> | undefined
    const drop = (reason: string) => !!held?.discard(reason)
    const isOvertaken = () => held!.hasFailed() || revision !== state.conversationRevision
    try {
      const conversationId = await conversations.createConversation(message.text, true)
      held = openHeldStream({ conversationId, ...request })
      await held.ready
      if (isOvertaken()) return drop('replace-conversation-changed')
      if (beforeCommit && (await beforeCommit()) === false) return drop('replace-commit-cancelled')
      if (isOvertaken()) return drop('replace-conversation-changed-before-commit')
      resetConversation(conversationId)
      showQuestion(message)
      stream.follow(beginReply(request), held.commit)
      return true
    } catch (error) {
      reportError('replace', error)
      return drop('replace-prepare-failed')
    }
  }

  async function sendInConversation({ request, message }: Outgoing, clearInput: boolean) {
    const revision = state.conversationRevision
    try {
      if (state.readOnly) await conversations.prepareContinuation()
    } catch (error) {
      reportError('continue', error)
      return refuse(failureText(error, '准备续聊失败，请稍后重试'))
    }

    const length = state.messages.length
    if (clearInput) state.inputText = ''
    showQuestion(message)
    try {
      state.creating = !state.conversationId
      if (state.creating) conversations.adopt(await conversations.createConversation(message.text, false))
      state.creating = false
    } catch (error) {
      reportError('create', error)
      if (revision !== state.conversationRevision) return false
      state.messages.length = length
      Object.assign(state, { creating: false, chatStarted: !!state.conversationId })
      return refuse('创建会话失败，请重试')
    }

    const { conversationId } = state
    try {
      openReply(request)
      return true
    } catch (error) {
      reportError('stream open', error)
      stream.release()
      state.messages.length = length
      Object.assign(state, { streaming: false, conversationStatus: 'idle' })
      listeners.onConversationActivity?.(conversationId)
      return refuse('连接失败，请重试')
    }
  }

  /** `text` is what the agent receives. Resolves to true when the message went out. */
  async function sendMessage(text: string, options: SendOptions = {}): Promise<boolean> {
    const { replaceCurrentSession, expectedConversationRevision = state.conversationRevision } = options
    if (!text || (busy.value && !replaceCurrentSession)) return false
    if (expectedConversationRevision !== state.conversationRevision) return false
    const files = distinctAttachments(options.attachments ?? [])
    const ids = attachmentIds(files)
    if (typeof ids === 'string') return refuse(ids)

    const outgoing: Outgoing = {
      request: { requestId: options.requestId || uniqueId(), userText: text, ...ids },
      message: {
        role: 'user',
        ...localEntry('user-local'),
        text: options.displayText || text,
        files,
        skills: normalizeSkills(options.skills),
      },
    }
    return replaceCurrentSession
      ? replaceConversation(outgoing, options.beforeReplaceCommit)
      : sendInConversation(outgoing, options.clearInput !== false)
  }

  async function stopStreaming() {
    if (state.readOnly || !running.value || state.stopping) return
    const { conversationId, conversationRevision: revision } = state
    state.stopping = true
    stream.release({ reason: 'manual-stop' })
    stream.settleReplies()
    try {
      if (conversationId) checkAnswer(await interruptReply(conversationId), '')
    } catch (error) {
      reportError('interrupt', error)
    }
    if (revision === state.conversationRevision)
      Object.assign(state, { streaming: false, conversationStatus: 'idle', stopping: false })
    listeners.onStreamSettled?.()
    listeners.onConversationActivity?.(conversationId)
  }

  onScopeDispose(() => {
    stream.release()
    state.conversationRevision++
  })

  return reactive({
    ...toRefs(state),
    running,
    busy,
    sendMessage,
    stopStreaming,
    connectChatResumeStream: stream.resume,
    openConversation,
    refreshConversation,
    resend,
    resetConversation,
    loadOlder: stored.loadOlder,
    toggleProcess,
  })
}

export type ClawChat = ReturnType<typeof useClawChat>
