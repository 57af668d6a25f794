/*
 * Opens, creates and switches the recording thread on screen. initConversation, confirmAddTalk and
 * selectHistoryThread each supply a way to find a thread and hand it to enter. openThread then
 * replaces the shared reactive thread only once the new one is loaded and still the latest asked
 * for. onLeave runs just before that, while the old entries are still in place, so the caller can
 * end its run there.
 */
import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { createMessage, type AssistantChatMessage } from '../chat/messages'
import {
  createAudioThread,
  getAudioThreadState,
  searchAudioStoreItems,
  searchAudioThreads,
  threadIdOf,
  type AudioThread,
} from './audioAgentApi'
import { transformMessages } from './audioAnswer'
import { getAudioAssistantPageName, recommendedQuestions, type RecordingAssistantRoute } from './route'

export const welcomeId = 'welcome'

/** The thread on screen with its entries. `onLeave` runs before another thread replaces it. */
export function useAudioThread(route: RecordingAssistantRoute, onLeave: () => void) {
  const thread = reactive({
    threadId: '',
    historyCount: [] as AssistantChatMessage[],
    count: [] as AssistantChatMessage[],
  })
  const { begin } = useLatest()
  const metadata = () => ({
    user_id: route.userId || String(getUserInfoSync().id ?? ''),
    biz_id: route.bizId,
    type: route.questionType,
  })

  async function loadRecommendQuestions() {
    const name = getAudioAssistantPageName(route.questionType)
    // Shown at once with at most the default question; the service's suggestions are added when
    // they arrive. If that search fails, the welcome entry stays as it is.
    const welcome = createMessage(2, `Hi，我是${name}。关于这段录音的内容，你都可以问我~`, {
      sentenceId: welcomeId,
      recommendQuestions: recommendedQuestions(route.defaultQuestion, []),
    })
    thread.count = [welcome]
    try {
      const items = await searchAudioStoreItems(route.questionType)
      welcome.recommendQuestions = recommendedQuestions(route.defaultQuestion, items)
    } catch (error) {
      reportError('recommended questions', error)
    }
  }

  type Find = () => Promise<{ found?: AudioThread; isNew?: boolean }>
  let entering: Promise<boolean> | undefined
  function enter(find: Find, failure: string) {
    const entry = openThread(find, failure).finally(() => {
      // An older opening that settles late must not clear the marker of a newer one, or ready
      // would no longer wait for it.
      if (entering === entry) entering = undefined
    })
    return (entering = entry)
  }

  /** Shows the thread once its messages are there; a failure leaves the old one. */
  async function openThread(find: Find, failure: string) {
    const isLatest = begin()
    try {
      const { found, isNew } = await find()
      const threadId = threadIdOf(found)
      if (!threadId) throw new Error('thread without an id')
      // A thread just created has no messages to load.
      const historyCount = isNew ? [] : transformMessages(await getAudioThreadState(threadId))
      // A later opening may have begun during the awaits above. The overtaken one must neither
      // stop the run nor replace the thread.
      if (!isLatest()) return false
      onLeave()
      Object.assign(thread, { threadId, historyCount })
      void loadRecommendQuestions()
      return true
    } catch (error) {
      reportError('recording assistant thread', error)
      // An overtaken failure is reported but shows no toast, as the user has already moved on to
      // another thread.
      if (!isLatest()) return false
      showToast(failure)
      // A first opening that fails still shows the welcome entry; a conversation already on screen
      // is left alone.
      if (!thread.count.length) void loadRecommendQuestions()
      return false
    }
  }

  const create = async () => ({ found: await createAudioThread({ metadata: metadata() }), isNew: true })

  const initConversation = () =>
    enter(async () => {
      // Only a search that succeeds and finds nothing leads to a new thread. A failed search
      // throws past create, so an outage produces no extra threads.
      const [found] = await searchAudioThreads({ metadata: metadata(), limit: 1 })
      return found ? { found } : create()
    }, '初始化失败，请稍后重试')
  /** A question waits for the thread that is being opened, or it would vanish with the old one. */
  const ready = async () => void (await (entering ?? (thread.threadId || initConversation())))

  async function confirmAddTalk() {
    if (await enter(create, '开启新对话失败，请稍后重试')) showToast('已开启新对话')
  }

  async function selectHistoryThread(found: AudioThread) {
    if (threadIdOf(found)) return enter(async () => ({ found }), '查看历史会话失败')
    showToast('会话信息缺失')
    return false
  }

  return { thread, metadata, initConversation, ready, confirmAddTalk, selectHistoryThread }
}
