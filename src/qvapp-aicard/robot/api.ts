/*
 * Holds the assistant's HTTP calls and the shapes of what they carry; questions about a recording
 * go with its audioId, while a project question is plain text alone.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface RobotChatRecord {
  chatRecordId: string | number
  /** 0 the assistant, 1 the user. */
  direct: number
  time?: string | number
  content?: string
  /** 1 helpful, -1 not helpful. */
  up?: number
  feedback?: number
}
export interface RobotPromptWord {
  promptId: string | number
  alias: string
  chatRecordId?: string | number
}
export interface RobotQuestion {
  prompt: string
  /**
   * A question picked from a guide repeats `prompt` here; others leave it empty.
   */
  content: string
  /**
   * '' for a question the user typed.
   */
  promptId: string | number
  chatRecordId?: string | number
}

const prefix = `${servicePrefixes.VORANE_AUDIO}/panke/ai`

export const getRobotPromptWords = () =>
  GET<{ promptWords?: RobotPromptWord[] }>({ url: `${prefix}/chat/prompt-words` })

export const getRobotChatList = (audioId: string) =>
  GET<RobotChatRecord[]>({ url: `${prefix}/chat/list`, params: { audioId } })

/** The last record is the answer. */
export const askRobot = (params: RobotQuestion & { audioId: string }) =>
  POST<RobotChatRecord[]>({ url: `${prefix}/chat/content`, params, timeout: 120_000 })

/**
 * Sends the whole record back, with the new rating in `up` and the reason in `desc`.
 */
export const sendRobotFeedback = (params: RobotChatRecord & { desc: string }) =>
  POST({ url: `${prefix}/chat/feedback`, params })

export const askProjectRobot = (messages: string) =>
  POST<string>({ url: `${prefix}/report/chat`, params: { messages } })
