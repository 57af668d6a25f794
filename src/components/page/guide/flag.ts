/** Whether a guide is still to be shown. Stored: false, a time after which it is due again, or one of these a project. */
import { DATE_FORMATS, formatDate, toTimestampMs } from '@/utils/date'
import { isRecord } from '@/utils/looseFields'

type Flag = boolean | { validityTime?: string } | undefined
type StoredFlag = Flag | Record<string, Flag | string>

export interface GuideScope {
  /** ms; 0: shown once for ever. */
  validityTime: number
  /** Given when every project has its own flag. */
  projectId?: string
  now?: number
}

export function isGuideDue(stored: StoredFlag, { validityTime, projectId, now = Date.now() }: GuideScope) {
  const flag =
    projectId === undefined
      ? stored
      : isRecord(stored)
        ? (stored as Record<string, Flag>)[projectId]
        : undefined
  if (!validityTime) return flag !== false
  const until = isRecord(flag) ? flag.validityTime : undefined
  return !until || now > toTimestampMs(until)
}

/** What to store once it was shown. */
export function shownFlag(
  stored: StoredFlag,
  { validityTime, projectId, now = Date.now() }: GuideScope,
): StoredFlag {
  const flag = validityTime
    ? { validityTime: formatDate(now + validityTime, DATE_FORMATS.FULL_DATETIME) }
    : false
  if (projectId === undefined) return flag
  const { validityTime: _, ...others } = isRecord(stored) ? stored : {}
  return { ...others, [projectId]: flag }
}
