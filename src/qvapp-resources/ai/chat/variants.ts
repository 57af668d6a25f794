import { safeCustomReport } from '@/qv-base/utils/logs'
import { analyticsEvents } from '@/utils/qt-analytics'
import { applyPictureUrls, MarkdownBlockParser } from '../answerBlocks'
import { lookUpFileLink, processResourceLink } from '../answerOperations'

/** What differs between the single-agent chat and the chat with switchable agents. */
export interface ChatVariant {
  /** Modules whose chats are opened with a scene. */
  sceneModules: string[]
  /** A regeneration is tracked like a send, and only the `sending` guard holds while it runs. */
  regenerationIsSend: boolean
  reportsFeedback: boolean
  /** Shown when a request can't be started; without it the placeholder is removed silently. */
  sendFailure?: string
  parser: MarkdownBlockParser
}

async function resolveOrKeep(link: string) {
  const file = await lookUpFileLink(link)
  return applyPictureUrls(link, file ? [{ id: file.target, url: file.url }] : [])
}

export const singleAgent: ChatVariant = {
  sceneModules: ['customer', 'agent_ai_portrait_assistant'],
  regenerationIsSend: false,
  reportsFeedback: true,
  sendFailure: '发送消息时遇到问题，请重试。',
  parser: new MarkdownBlockParser({ onImageFound: resolveOrKeep, onVideoFound: resolveOrKeep }),
}

export const multiAgent: ChatVariant = {
  sceneModules: ['customer'],
  regenerationIsSend: true,
  reportsFeedback: false,
  parser: new MarkdownBlockParser({
    onImageFound: link => processResourceLink(link, 'image'),
    onVideoFound: link => processResourceLink(link, 'video'),
  }),
}

export const reportTap = (button_title: string) =>
  safeCustomReport({ eventType: 'button_click' }, { button_title })

export function trackSendMessage(module: string | undefined, bizId?: string) {
  const { IntelligentAgent, SuperProfile } = analyticsEvents
  const events: Record<string, (() => void) | undefined> = {
    common: IntelligentAgent.deepSeekFullVersionSendMessageL2,
    customer: bizId
      ? IntelligentAgent.singleCustomerAssistantSendMessageL2
      : IntelligentAgent.groupCustomerAssistantSendMessageL2,
    resource: IntelligentAgent.interviewAssistantSendMessageL2,
    redBook: IntelligentAgent.contentAssistantSendMessageL2,
    agent_ai_portrait_assistant: SuperProfile.superProfileAgentSendMessageL2,
  }
  events[module ?? '']?.()
}
