/*
 * Requests and types for practising with the AI coach. Tasks and their sessions are read page by
 * page through POST, both as a `ListPage`, and a code is fetched for a single task. That last
 * request sets its own options for toasts and rejection, unlike the lists.
 */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { ListPage } from '@/composables/usePagedList'

/**
 * Only `id` is certain, so anything else that is shown needs a fallback. `passed` is a number, and
 * a comparison with `true` would fail.
 */
export interface PracticeTask {
  id: string
  aiCoachTaskId?: string
  scriptRecordId?: string
  scriptName?: string
  description?: string
  scriptDialogueType?: string
  /** 10 usable, 20 withdrawn. */
  scriptStatus?: number
  status?: string
  sessionLastScore?: number
  passed?: number
}
export interface PracticeSession {
  id: string
  createTime?: string
  status?: string
  score?: number
  passed?: number
  comment?: string
}

/**
 * `undefined` in the value type makes callers provide for a type that has no label.
 */
export const scriptDialogueTypeLabels: Record<string, string | undefined> = {
  fixed: '固定回答',
  free: '自由对话',
}

const base = `${servicePrefixes.AI_VOICE_PRACTICE}/api/practice`

export const getPracticeTasks = (params: { page: number; size: number; total: number; totalPages: number }) =>
  POST<ListPage<PracticeTask>>({ url: `${base}/tasks/page`, params })

export const getSessionList = (params: { taskId: string; page: number; size: number }) =>
  POST<ListPage<PracticeSession>>({ url: `${base}/session/page`, params })

/** A one-time code that identifies the user to the coach's web page, so that the session token stays in the app. */
export const createPracticeCode = (taskId: string) =>
  POST<string>({ url: `${base}/code`, params: { taskId }, isShowToast: 'none', isReject: false })
