import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface RecommendPrompt {
  promptId: string
  alias: string
  /** Prompts of one group share a chip. */
  group?: string
}
export interface PromptChoice {
  name: string
  value: string
  description?: string
}
export interface PromptOption {
  variable: string
  label: string
  /** "single" for one choice; anything else allows several. */
  format?: string
  values?: PromptChoice[] | null
}
export interface AssistantAgent {
  id: string
  module: string
  name: string
  moduleName?: string
  avatar?: string
  openingDialogue?: string
  recommendQuestions?: string[] | null
  recommendPrompts?: RecommendPrompt[] | null
  promptOptions?: PromptOption[] | null
}
export interface ChatOptionValue {
  option: string
  values: string[]
}
export interface AssistantChat {
  chatId: string
  agentId: string
  options?: ChatOptionValue[] | null
  agent?: AssistantAgent | null
}
export interface AssistantTurn {
  role: string
  context?: string | object | null
  contextId?: string
  contextData?: { type: string; subType?: string; data?: any }[] | null
  /** 1 liked, -1 disliked. */
  up?: number | null
  lastTime: number
}
export interface AssistantChatSummary {
  id: string
  name?: string
  lastUserAbstract?: string
  lastUpdateTime?: string | number
  agent?: Partial<AssistantAgent> | null
  module?: string
  agentName?: string
}
export interface OpenChatQuery {
  module: string
  bizId?: string
  scene?: 'detail' | 'list'
}

const prefix = servicePrefixes.AIAGENT
const contextPath = (contextId: string) => `${prefix}/chat/context/${encodeURIComponent(contextId)}`

/** Follows the main API base directly, without a service prefix. */
export const chatStreamPath = '/chat/sse/stream'

export const listAgents = (params: Pick<OpenChatQuery, 'scene'> = {}) =>
  POST<{ content: AssistantAgent[] | null }>({ url: `${prefix}/agent/list`, params })

export const getAgentDetail = (id: string) =>
  GET<AssistantAgent>({ url: `${prefix}/agent/${encodeURIComponent(id)}`, params: { id } })

export const openChat = (params: OpenChatQuery) => POST<AssistantChat>({ url: `${prefix}/chat/open`, params })

export const requestCreateChat = (params: OpenChatQuery) =>
  POST<AssistantChat>({ url: `${prefix}/chat/create`, params })

export const getChatDetail = (id: string) =>
  GET<AssistantChat>({ url: `${prefix}/chat/${encodeURIComponent(id)}`, params: { id } })

export const getChatList = (params: { page: number; size: number; bizId?: string }) =>
  POST<AssistantChatSummary[]>({ url: `${prefix}/chat/list`, params })

export const getChatContextHistory = (params: {
  chatId: string
  page: number
  size: number
  lastTime: number
}) =>
  POST<{ totalPages: number; content: AssistantTurn[] | null }>({
    url: `${prefix}/chat/context/history`,
    params,
  })

export const chatContextUp = (contextId: string) =>
  GET({ url: `${contextPath(contextId)}/up`, params: { contextId } })

export const chatContextDown = (contextId: string, feedback: string) =>
  GET({ url: `${contextPath(contextId)}/down`, params: { contextId, feedback }, isFormatParams: false })

export const getSuggestedQuestions = (contextId: string) =>
  GET<unknown>({ url: `${contextPath(contextId)}/suggested` })

export const saveChatOptions = (params: { chatId: string; options: ChatOptionValue[] }) =>
  POST({ url: `${prefix}/chat/options`, params, isFormatParams: true, isShowToast: 'none', isReject: false })
