import { PhoneError } from '@/platform/phone'
import { cutText } from '@/utils/cutText'
import { firstText } from '@/utils/looseFields'
import { postContinuation, postConversation } from '../clawApi'
import { currentProjectId, uniqueId } from '../clawRequest'
import type { ChatState } from './chatState'

/** The user has moved on during the request. Such an error is not reported as a fault. */
const overtaken = (message: string) => new PhoneError('cancelled', message)

/** The two requests that create a conversation. A retry reuses its key, so the service creates only one. */
export function createConversationRequests(state: ChatState) {
  let pendingCreate:
    { body: { title: string; projectId: string }; key: string; forReplace: boolean } | undefined
  let continuation: { conversationId: string; projectId: string; key: string } | undefined

  function adopt(conversationId: string) {
    state.conversationId = conversationId
    pendingCreate = undefined
  }

  /** Returns the new id without adopting it. */
  async function createConversation(displayText: string, forReplace: boolean) {
    const projectId = currentProjectId()
    const revision = state.conversationRevision
    if (pendingCreate?.forReplace !== forReplace)
      pendingCreate = {
        body: { title: cutText(displayText, 20), projectId },
        key: `create-${uniqueId()}`,
        forReplace,
      }
    if (pendingCreate.body.projectId !== projectId) {
      // The next try belongs to the new project.
      pendingCreate = undefined
      throw overtaken('项目已切换，请重新新建会话')
    }

    const answer = await postConversation(pendingCreate.body, pendingCreate.key)
    if (revision !== state.conversationRevision || projectId !== currentProjectId())
      throw overtaken('会话或项目已切换')
    const id = firstText(answer, 'data.conversationId')
    if (answer.error || !id) throw new Error(answer.error || answer.msg, { cause: answer })
    return id
  }

  /** Turns the read-only conversation on screen into a writable one with a new id. */
  async function prepareContinuation() {
    if (state.preparingContinuation) throw new PhoneError('busy', '正在准备历史会话，请稍候')
    const { conversationId, conversationRevision: revision } = state
    if (!conversationId) throw new Error('历史会话 ID 不存在')
    const projectId = currentProjectId()
    if (continuation?.conversationId !== conversationId || continuation.projectId !== projectId)
      continuation = { conversationId, projectId, key: `continue-${uniqueId()}` }

    state.preparingContinuation = true
    try {
      const answer = await postContinuation(conversationId, projectId, continuation.key)
      const { error, data } = answer
      if (error || !data?.conversationId) throw new Error(error || '创建续聊会话失败', { cause: answer })
      const isSame = conversationId === state.conversationId && revision === state.conversationRevision
      if (!isSame || projectId !== currentProjectId() || !state.readOnly) throw overtaken('会话已切换')
      if (data.conversationKind !== 'workspace' || data.readOnly !== false)
        throw new Error('续聊会话状态异常')
      adopt(data.conversationId)
      Object.assign(state, {
        conversationKind: 'workspace',
        readOnly: false,
        lastEventId: '',
        conversationStatus: 'idle',
      })
    } finally {
      if (revision === state.conversationRevision) state.preparingContinuation = false
    }
  }

  return { adopt, createConversation, prepareContinuation }
}
