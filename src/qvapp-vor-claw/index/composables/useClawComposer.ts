/*
 * Keeps the draft of a chat message and hands it to the chat controller once the agent session is
 * prepared. send checks the history, the text and the uploads, then passes the draft to
 * sendComposed, which also takes words and files given by a caller. Picked files are uploaded one
 * after the other, and while uploads isn't 0 neither send nor another pick goes ahead. The draft
 * is cleared only after the chat has accepted it.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { chooseFiles } from '@/platform/files'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { attachmentLimit, fileCountProblem } from '../../composables/chat/attachmentIds'
import { fetchContext, initIdentity } from '../../composables/clawApi'
import { distinctAttachments, type ClawAttachment } from '../../composables/clawAttachment'
import { buildMessageText } from '../../composables/clawMessageText'
import { checkAnswer, currentProjectId } from '../../composables/clawRequest'
import { uploadChatAttachment } from '../../composables/clawUpload'
import type { ClawChat } from '../../composables/useClawChat'
import type { ClawSkill } from '../../template/skills'

interface ComposedOptions {
  includeSelectedSkills?: boolean
  replaceCurrentSession?: boolean
  /** False cancels the send. */
  beforeSend?(): unknown
  clearComposer?: boolean
}

const idsOf = (skills: readonly ClawSkill[]) => skills.map(({ id }) => id).join()

/** The draft of the next message: its skills and attachments, and the way to the chat controller. */
export function useClawComposer(chat: ClawChat) {
  const skills = shallowRef<ClawSkill[]>([])
  const attachments = shallowRef<ClawAttachment[]>([])
  const uploads = ref(0)
  const sending = ref(false)
  const composerBusy = computed(() => sending.value || chat.busy)
  const isPrepared = ref(false)
  let isGone = false
  // An upload can outlive the scope that started it, and this flag stops the rest of its batch.
  // The second argument keeps Vue from warning when there is no active scope.
  onScopeDispose(() => (isGone = true), true)

  async function connectAgentSession(): Promise<{ ok: boolean; message?: string }> {
    try {
      // The context is requested only after the identity was accepted. If either fails, isPrepared
      // is false and the next send connects again.
      checkAnswer(await initIdentity(), 'Identity 初始化失败')
      checkAnswer(await fetchContext(), '上下文加载失败')
      isPrepared.value = true
      return { ok: true }
    } catch (error) {
      reportError('agent initialization', error)
      isPrepared.value = false
      return { ok: false, message: failureText(error, '请稍后重试') }
    }
  }

  async function sendComposed(words: string, given: ClawAttachment[], options: ComposedOptions = {}) {
    const { includeSelectedSkills = true, replaceCurrentSession = false, beforeSend } = options
    const text = words.trim()
    // Replacing the session is allowed while the chat is busy, but not while this composer is
    // still sending.
    if (!text || sending.value || (chat.busy && !replaceCurrentSession)) return false
    // Both are read before the first await. They hold the text and the conversation state that the
    // message was written for, to compare with what is there later.
    const { inputText, conversationRevision } = chat
    const sentSkills = includeSelectedSkills ? skills.value : []
    const files = distinctAttachments(given)

    sending.value = true
    try {
      if (!isPrepared.value || replaceCurrentSession) {
        const { ok, message } = await connectAgentSession()
        if (!ok) showToast(message!)
        if (!ok) return false
      }
      // Only false cancels, so a missing callback or one that returns nothing lets the message go.
      // When the session is replaced, the callback is handed to the chat instead of being called
      // here.
      if (!replaceCurrentSession && (await beforeSend?.()) === false) return false
      const accepted = await chat.sendMessage(buildMessageText(text, files, sentSkills), {
        attachments: files,
        displayText: text,
        skills: sentSkills,
        clearInput: false,
        replaceCurrentSession,
        expectedConversationRevision: conversationRevision,
        ...(replaceCurrentSession && { beforeReplaceCommit: beforeSend }),
      })
      if (!accepted || options.clearComposer === false) return accepted
      // Whatever the user changed during the send stays.
      if (chat.inputText === inputText && inputText.trim() === text) chat.inputText = ''
      // The gallery renews the records of the chosen skills when it opens.
      if (idsOf(skills.value) === idsOf(sentSkills)) skills.value = []
      // The arrays are compared by identity. An upload that ends during the send puts a new array
      // in place, which therefore stays; a caller that passes a copy keeps its attachments too.
      if (attachments.value === given) attachments.value = []
      return true
    } finally {
      sending.value = false
    }
  }

  async function send(beforeSend?: () => unknown) {
    if (chat.history.loading) return showToast('历史会话加载中，请稍后')
    if (chat.history.error) return showToast('请先重新加载历史会话')
    if (!chat.inputText.trim() || composerBusy.value) return
    if (uploads.value) return showToast('附件上传中，请稍后')
    await sendComposed(chat.inputText, attachments.value, { beforeSend })
  }

  async function upload(picked: object[]) {
    const projectId = currentProjectId()
    const uploaded: ClawAttachment[] = []
    // One message at the end: a later toast would replace the reason why a file is missing.
    const problems = new Set<string>()
    // The whole batch is counted before the first upload, on top of the one added by onChosen.
    // Three files give 4, 3, 2 and 1, so the count doesn't reach 0 between two files.
    uploads.value += picked.length
    for (const file of picked) {
      // The rest can't be sent any more, and another user may be signed in by now.
      if (isGone) return
      try {
        uploaded.push(await uploadChatAttachment(file, projectId))
      } catch (error) {
        problems.add(failureText(error, '附件上传失败'))
      }
      uploads.value--
    }
    // If one of three files fails, its reason is followed by the note that the others are there. A
    // reason shared by several files appears once, as problems is a set.
    const success = problems.size ? '其他附件已上传' : uploaded.length > 1 ? '附件已上传' : '上传成功'
    showToast([...problems, ...(uploaded.length ? [success] : [])].join('，'))
    // The attachments are read after the uploads, so one that was removed in the meantime doesn't
    // come back.
    if (uploaded.length) attachments.value = distinctAttachments([...attachments.value, ...uploaded])
  }

  async function pickAttachments() {
    if (uploads.value) return
    const room = attachmentLimit - attachments.value.length
    if (room <= 0) return showToast('最多添加 10 个附件')
    let isChosen = false
    // A message must not leave without files that the phone still copies.
    const onChosen = () => {
      isChosen = true
      uploads.value++
    }
    try {
      const picked = (await chooseFiles({ maxCount: room, multiple: room > 1, onChosen })).filter(Boolean)
      const problem = fileCountProblem(attachments.value, picked)
      if (problem) showToast(problem)
      else await upload(picked)
    } catch (error) {
      const cancelled = firstText(error, 'code') === '9012001' || /cancel/i.test(firstText(error, 'message'))
      if (!cancelled) showToast(failureText(error, '选择文件失败'))
    } finally {
      // Without this condition a choice cancelled before onChosen would take the count to -1, and
      // any count but 0 blocks sending and picking.
      if (isChosen) uploads.value--
    }
  }

  return reactive({
    skills,
    attachments,
    uploads,
    sending,
    isPrepared,
    composerBusy,
    connectAgentSession,
    sendComposed,
    send,
    pickAttachments,
  })
}
