/*
 * Prepares study figures for display by joining updates to the days of the trend and turning
 * seconds into minutes.
 */
import dayjs from 'dayjs'
import { listOf } from '@/qv-base/http/dataOf'
import type { RhetoricStudyDetail, RhetoricUpdateRecord } from './api/rhetoric'

/**
 * A missing first date matches no day; the check is needed because dayjs(undefined) means now.
 */
export const isSameDay = (one: string | undefined, other: string) => !!one && dayjs(one).isSame(other, 'day')

/**
 * 90 gives '1.50'; undefined and text that is no number give '0.00'.
 */
export const minutesText = (seconds: unknown) => ((Number(seconds) || 0) / 60).toFixed(2)

/** Each day of the trend with the updates made on it. */
export const withUpdates = (details: RhetoricStudyDetail['details'], updates: RhetoricUpdateRecord[]) =>
  listOf(details)
    .filter(({ date }) => date)
    .map(day => ({
      ...day,
      updateInfo: updates.filter(({ createTime }) => isSameDay(createTime, day.date)),
    }))

export type TrendDay = ReturnType<typeof withUpdates>[number]
