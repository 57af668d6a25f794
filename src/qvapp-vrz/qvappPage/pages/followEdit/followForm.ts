/*
 * Describes a follow-up entry and names the first required field still missing; `nextFollow` is
 * not checked.
 */
import type { Id } from '@/qvapp-vrz/util/api/records'

export interface FollowForm {
  followType?: Id
  intentLevel?: string
  followContent: string
  /** In ms; empty when there is none. */
  nextFollow: number | ''
}

export function followProblem({ followType, intentLevel, followContent }: FollowForm) {
  // Only undefined counts as not chosen, so an id of 0 passes.
  if (followType === undefined) return '请选择跟进方式'
  if (intentLevel === undefined) return '请选择意向级别'
  if (!followContent.trim()) return '请输入跟进内容'
}
