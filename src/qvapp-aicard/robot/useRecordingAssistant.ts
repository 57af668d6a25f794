/*
 * Drives the assistant of one recording on top of useConversation, which holds the messages and
 * types out the answers. open loads the suggested questions and the earlier chat, then puts up a
 * greeting and sets isReady. send takes typed text or a suggestion and asks the server, except for
 * the profile entry, which brings up a guide; a question picked there goes through send together
 * with its guide message.
 */
import { reactive } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { toTimestampMs } from '@/utils/date'
import { portraitDimensionNames } from '@/utils/recordingLabels'
import { reportClick } from '../reportClick'
import {
  askRobot,
  getRobotChatList,
  getRobotPromptWords,
  sendRobotFeedback,
  type RobotPromptWord,
  type RobotQuestion,
} from './api'
import { messageOf, rotation, useConversation, type ChatMessage } from './useConversation'

/**
 * Exists on the client alone: chosen outside a guide, it leads to a guide instead of a request.
 */
const profileEntry: RobotPromptWord = { promptId: -1, alias: '客户基本情况' }
const isProfileQuestion = ({ alias }: RobotPromptWord) => portraitDimensionNames.includes(alias)

export function useRecordingAssistant(audioId: string) {
  const chat = useConversation()
  const openedAt = Date.now()
  const state = reactive({
    isReady: false,
    history: [] as ChatMessage[],
    showHistory: false,
    showRecommend: true,
    recommended: [] as RobotPromptWord[],
    gatherTagList: [] as RobotPromptWord[],
  })
  // Until the words are loaded both rotations yield empty lists.
  let nextRecommended = rotation<RobotPromptWord>([])
  let nextProfileQuestions = nextRecommended
  const rotateRecommended = () => (state.recommended = nextRecommended())
  const rotateGuide = (guide: ChatMessage) => (guide.questions = nextProfileQuestions())

  async function loadPromptWords() {
    const words = (await getRobotPromptWords()).data?.promptWords ?? []
    nextRecommended = rotation(words)
    nextProfileQuestions = rotation(words.filter(isProfileQuestion))
    state.gatherTagList = words.length
      ? [profileEntry, ...words.filter(word => !isProfileQuestion(word))]
      : []
    rotateRecommended()
  }
  async function loadHistory() {
    // Records from after the page was opened are left out. The user's own get no type, the others
    // become answers that can be rated.
    state.history = ((await getRobotChatList(audioId)).data ?? [])
      .filter(({ time }) => toTimestampMs(time) < openedAt)
      .map(record => messageOf(record, Number(record.direct) ? undefined : 'answer'))
  }
  async function open() {
    // The loads run in turn, each with its own catch, so a failed one holds back neither the other
    // nor the greeting.
    for (const load of [loadPromptWords, loadHistory])
      await load().catch(error => reportError('assistant', error))
    chat.messages.value = [messageOf({ content: '欢迎回来！想要快速掌握客户信息，试试问我吧~' })]
    state.isReady = true
  }

  // Returns a function, so that `answer` can show its placeholder before the request starts.
  const request = (question: RobotQuestion) => async () =>
    (await askRobot({ audioId, ...question })).data?.at(-1)

  function send(question: string | RobotPromptWord, guide?: ChatMessage) {
    state.showRecommend = false
    if (chat.isBusy()) return
    const { promptId, alias, chatRecordId }: RobotPromptWord =
      typeof question === 'string' ? { promptId: '', alias: question } : question
    const messages = chat.messages.value
    if (guide) {
      // say put the entry right before its guide: with the guide at index 2, the prompt comes from
      // index 1 and the answer takes the guide's place at 2.
      const index = messages.indexOf(guide)
      const prompt = messages[index - 1].record.content ?? ''
      return void chat.answer(request({ promptId, prompt, content: prompt, chatRecordId }), index)
    }
    chat.say(alias)
    if (promptId === profileEntry.promptId)
      messages.push({ ...messageOf({}, 'guide'), questions: nextProfileQuestions() })
    else void chat.answer(request({ promptId, prompt: alias, content: '' }))
  }

  /** Resolves to true once the server has the rating. */
  const { submit: rate } = useSubmit(async ({ record }: ChatMessage, up: 1 | -1, desc: string = '') => {
    reportClick(`AI助理:反馈${up}`)
    if (record.up === up) return true
    await masked('正在反馈', () => sendRobotFeedback({ ...record, up, desc }))
    // Set after the request, so a failed rating leaves the old value and the same choice can be
    // sent again.
    record.up = up
    showToast({ title: '已反馈', icon: 'success' })
    return true
  })

  return { chat, state, open, send, rate, rotateRecommended, rotateGuide }
}
