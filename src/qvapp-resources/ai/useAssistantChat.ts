/*
 * Runs one assistant conversation for a page: it opens or resumes a chat, loads the agent, choices
 * and history, sends questions and saves the user's choices. A start clears the page through
 * initpage, then passes the opened chat to enter, which loads the agent and the history in the
 * background. Each reset takes a new check from begin, and work that awaits a response asks its
 * own check before it writes to the page. The save queue and the unsaved choices live outside the
 * controller, so they outlast a page and are shared between controllers.
 */
import { computed, reactive, ref } from 'vue'
import {
  getAgentDetail,
  getChatDetail,
  openChat,
  requestCreateChat,
  saveChatOptions,
  type AssistantAgent,
  type AssistantChat,
  type ChatOptionValue,
  type OpenChatQuery,
} from '@/api/aiAgentApi'
import { useLatest } from '@/composables/useLatest'
import { saveWithoutForm } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import type { AiAgentStore } from './chat/launch'
import { createMessage, type AssistantChatMessage } from './chat/messages'
import { getPromotsList, guideCard, placeOptions, type ConfirmedOption } from './chat/prompts'
import { useAnswers } from './chat/useAnswers'
import { useChatHistory } from './chat/useChatHistory'
import { reportTap, trackSendMessage, type ChatVariant } from './chat/variants'

/**
 * Greets the user when the agent has no opening dialogue of its own, or an empty one.
 */
const defaultWelcome = 'Hi，我是你的客户小助理，能够快速帮助分析你的客户，关于客户的问题你都可以问我~'

/**
 * With a promptId, the request carries that id instead of the context, and alias is the text shown
 * as the user's question.
 */
export type Question = { context?: string; promptId?: string; alias?: string }

/** Each save holds all choices of its chat, so they are sent one after another. */
let optionSaves = Promise.resolve()
/** By chat: the newest choices, until they are saved. The chat may be opened again before. */
const unsavedOptions = new Map<string, ChatOptionValue[]>()

/**
 * Records the choices before anything is sent, so that getChatDetails can prefer them to a
 * response that doesn't hold them yet.
 */
function saveOptions(chatId: string, options: ChatOptionValue[]) {
  unsavedOptions.set(chatId, options)
  const send = async () => {
    const { code } = await saveChatOptions({ chatId, options })
    // The comparison is by identity: if a later call has put another array in the map, that one is
    // still unsaved and must stay. A refused save keeps its entry too.
    if (isOk(code) && unsavedOptions.get(chatId) === options) unsavedOptions.delete(chatId)
  }
  // The new tail of the queue is this request chained to the previous one. Sent side by side, an
  // older set of choices could arrive last and win.
  void saveWithoutForm(() => (optionSaves = optionSaves.then(send)))
}

/** The controller of both assistant chat pages. */
export function useAssistantChat(variant: ChatVariant) {
  const options = ref<AiAgentStore>({})
  // Undefined until a conversation is open; the history getter below relies on it being set.
  const chat = ref<AssistantChat>()
  const agent = ref<AssistantAgent>()
  /** Why the chat or its agent could not be loaded. */
  const failure = ref('')
  const count = ref<AssistantChatMessage[]>([])
  const welcomeId = ref<number | string>(0)
  const { history, resetHistory, pchatHistoryApi, showOlder } = useChatHistory(
    () => chat.value!.chatId,
    variant.parser,
  )
  const { sending, isStreaming, append, requestAnswer, stopConnection, chatUpReq } = useAnswers(
    count,
    variant,
  )
  const { begin } = useLatest()
  // Replaced by initpage; until then nothing counts as current.
  let isCurrent = () => false
  // The last question as it was sent, kept so that chatRefreshApi can ask it again.
  let oldReq = {}
  /** A new conversation is being created; a question to the old one would vanish with it. */
  let isSwitching = false
  /** Set while the chat's stored choices are still on their way. */
  let details: Promise<void> | undefined

  // The agent that came with the chat goes before the one loaded separately.
  const recommendPrompts = computed(() => (chat.value?.agent ?? agent.value)?.recommendPrompts ?? [])
  const promotsList = computed(() => getPromotsList(recommendPrompts.value))
  const promptingList = computed(() => listOf(agent.value?.promptOptions))
  // Ordered by the agent's prompt options, so an index here is the promptIndex that confirmArticle
  // receives. Positions without a choice may be undefined.
  const chatOptions = computed(() => placeOptions(chat.value?.options ?? [], promptingList.value))
  const filled = (choices: (ChatOptionValue | undefined)[]) => choices.filter(choice => choice !== undefined)

  // Stops the running answer and takes a new check before the state is emptied. Callers keep the
  // returned check and ask it after each await.
  function initpage(record: AiAgentStore) {
    stopConnection()
    resetHistory()
    isCurrent = begin()
    options.value = record
    chat.value = agent.value = details = undefined
    isSwitching = false
    failure.value = ''
    count.value = []
    return isCurrent
  }

  // For a module in the variant's sceneModules, a bizId of "5" gives the scene "detail" and an
  // empty one gives "list"; other modules get no scene. An empty bizId is left undefined.
  function openQuery({ module = 'common', bizId } = options.value): OpenChatQuery {
    const scene = variant.sceneModules.includes(module) ? (bizId ? 'detail' : 'list') : undefined
    return { module, bizId: bizId || undefined, scene }
  }

  // The default check is evaluated at the call, before the request, so it belongs to the page
  // state that asked and not to a later one.
  async function gagentIdApi(agentId: string, isWanted = isCurrent) {
    const { data } = await getAgentDetail(agentId)
    if (!isWanted()) return
    agent.value = data ?? undefined
    const recommendQuestions = listOf(data?.recommendQuestions)
    const welcome = createMessage(2, data?.openingDialogue || defaultWelcome, { recommendQuestions })
    // The message needs an id of its own, as it doesn't come from the server; a key of 3 gives
    // "welcome-3".
    welcomeId.value = welcome.sentenceId = `welcome-${welcome.key}`
    // Goes to the front because messages may have been added while the agent was loading.
    count.value.unshift(welcome)
  }

  // Merges three sources, the newest first: choices made during the request, choices not saved
  // yet, and those in the response. If the user sets A to 2 meanwhile and the server holds A as 1
  // and B as 3, the result is A 2 and B 3.
  async function getChatDetails(chatId: string, isWanted = isCurrent) {
    const before = chat.value?.options
    // Read before the request: a save that ends meanwhile removes the entry, while the response
    // may still show the older choices.
    const unsaved = unsavedOptions.get(chatId)
    const { data } = await getChatDetail(chatId)
    if (!isWanted() || !data) return
    const current = chat.value?.options
    // Choices made during the request are newer than the response.
    const newer = current === before ? [] : listOf(current)
    const others = listOf(unsaved ?? data.options).filter(
      ({ option }) => !newer.some(one => one.option === option),
    )
    chat.value = { ...data, chatId: data.chatId || chatId, options: [...newer, ...others] }
  }

  // Expects a page just cleared by initpage. A failed agent request shows up in failure, but only
  // while this page state is current.
  function enter(record: AssistantChat, isWanted = isCurrent) {
    // Must come before pchatHistoryApi, since the history takes its chatId from here.
    chat.value = record
    gagentIdApi(record.agentId).catch(error => isWanted() && (failure.value = failureText(error)))
    void pchatHistoryApi()
  }

  /** Resumes the conversation that the record names, or opens its module's current one. */
  async function start(record: AiAgentStore) {
    const isWanted = initpage(record)
    const { chatId, agentId } = record
    try {
      // A record with both ids is resumed without a request; with one missing, the server decides
      // which chat is opened.
      const opened = chatId && agentId ? { chatId, agentId } : (await openChat(openQuery())).data
      if (!isWanted()) return
      if (!opened?.chatId) throw new Error('no chat in the response')
      history.showHistory = Boolean(chatId && agentId)
      enter(opened)
      const loading = getChatDetails(opened.chatId)
        .catch(error => reportError('chat details', error))
        .finally(() => isWanted() && (details = undefined))
      // Only a record that came without options makes confirmArticle wait. The cleanup above runs
      // later than this assignment, so it can't be overtaken by it.
      if (!opened.options) details = loading
    } catch (error) {
      if (isWanted()) failure.value = failureText(error)
    }
  }

  /** A reopened conversation may belong to another assistant than the one the page was opened for. */
  async function shownModule() {
    const shown = agent.value ?? chat.value?.agent
    // Without a chat there is nothing to look up, and addTalk falls back to the module of the
    // page.
    if (shown || !chat.value) return shown?.module
    return (await getAgentDetail(chat.value.agentId)).data?.module
  }

  async function addTalk() {
    const isWanted = isCurrent
    // Set before the first await, so that isBusy refuses questions from here on.
    isSwitching = true
    try {
      const record = { ...options.value, module: (await shownModule()) || options.value.module }
      const { data } = await requestCreateChat(openQuery(record))
      // Without a new chatId the old conversation stays as it is, because nothing has been cleared
      // yet.
      if (!isWanted() || !data?.chatId) return
      showToast('已切换至新会话')
      // The record now names the new chat. Clearing has to come before enter, as it would wipe the
      // chat that enter sets.
      initpage({ ...record, chatId: data.chatId, agentId: data.agentId })
      enter(data)
    } finally {
      isSwitching = false
    }
  }

  function track() {
    trackSendMessage(agent.value?.module, options.value.bizId)
    reportTap(`${agent.value?.name ?? ''}:发送消息`)
  }

  // Also tells the user why, so call it only in answer to an action.
  function isBusy() {
    const isRefused = sending.value || isSwitching
    if (isRefused) showToast(isStreaming.value ? '正在生成内容，请稍后' : '发送太过频繁，请稍后')
    return isRefused
  }

  /** Returns whether the question went out, so that a refused one stays in the input. */
  function newChatSSE({ context, promptId, alias }: Question) {
    if (isBusy() || !chat.value || !(context || promptId)) return false
    // The `context` of a prompt is its instruction, which the user doesn't see.
    const shown = (promptId ? alias : context) || ''
    if (!shown.trim()) {
      showToast('请输入内容')
      return false
    }
    const choices = filled(chatOptions.value)
    // Kept whole, so a regenerated answer uses the choices of this moment even if they change
    // afterwards.
    oldReq = {
      chatId: chat.value.chatId,
      bizId: options.value.bizId || undefined,
      ...(promptId ? { promptId } : { context }),
      options: choices.length ? choices : undefined,
    }
    append(createMessage(1, shown))
    requestAnswer(oldReq)
    track()
    return true
  }

  function chatRefreshApi() {
    if (isBusy()) return
    // Takes the last message off the list and hands it to requestAnswer as the one being replaced.
    const replaces = count.value.splice(-1)
    requestAnswer(oldReq, { asStreaming: !variant.regenerationIsSend, replaces })
    if (variant.regenerationIsSend) track()
  }

  // A name with a single prompt is sent at once. Otherwise the name and a card with its prompts
  // are added locally, without a request.
  function showq(name: string) {
    if (sending.value) return showToast('发送太过频繁，请稍后')
    const prompts = promotsList.value.get(name) ?? []
    if (prompts.length === 1) return void newChatSSE(prompts[0])
    append(createMessage(1, name))
    append(guideCard(prompts))
  }

  function confirmArticle({ promptIndex, variable, values }: ConfirmedOption) {
    if (!chat.value) return
    const choices = [...chatOptions.value]
    // The position decides which choice is replaced, and may lie past the end; filled drops the
    // gaps. Values become strings: 3 turns into "3", null into "".
    choices[promptIndex] = { option: variable, values: values.map(({ value }) => String(value ?? '')) }
    // Assigns a new array instead of changing the old one, since getChatDetails notices newer
    // choices by identity.
    chat.value.options = filled(choices)
    const isWanted = isCurrent
    const save = () => {
      // Reads the choices when it runs, so those loaded in the meantime are saved along with this
      // one.
      if (isWanted()) saveOptions(chat.value!.chatId, filled(chatOptions.value))
    }
    // Saved alone, this choice would take the place of the stored ones.
    if (details) void details.then(save)
    else save()
  }

  // The reactive wrapper unwraps the refs, so pages read and write the fields without .value.
  return reactive({
    options,
    chat,
    agent,
    failure,
    count,
    welcomeId,
    history,
    sending,
    recommendPrompts,
    promotsList,
    promptingList,
    chatOptions,
    start,
    addTalk,
    showOlder,
    newChatSSE,
    chatRefreshApi,
    showq,
    confirmArticle,
    chatUpReq,
  })
}

export type AssistantChatController = ReturnType<typeof useAssistantChat>
