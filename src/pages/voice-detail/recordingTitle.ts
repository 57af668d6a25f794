/*
 * Words the name, the time span and the length of a recording for display. Missing fields lead to
 * a fallback name or an empty span.
 */
import type { AudioRecord } from '@/api/audioApi'
import { DATE_FORMATS, dayName, formatDate } from '@/utils/date'
import { durationText } from '@/utils/duration'

type Named = Pick<Partial<AudioRecord>, 'audioShowName' | 'audioName' | 'userInfo'>

export function recordingName({ audioShowName, audioName, userInfo }: Named, sourceType = '1'): string {
  const user = userInfo?.name
  if (audioShowName) return audioShowName
  if (!user) return audioName || '客户笔记'
  // Checked before the numeric test: '2' has its own wording, '5' and above give 跟进笔记, and the
  // default '1' gives 客户笔记.
  if (sourceType === '2') return `${user}的盘客笔记`
  return Number(sourceType) > 4 ? `${user}的跟进笔记` : `${user}的客户笔记`
}

/** "今天 14:02-14:48" */
export function recordingSpan({ startTime, endTime }: AudioRecord['durationInfo'] = {}): string {
  const day = dayName(startTime, DATE_FORMATS.DATE_SLASH)
  if (!day) return ''
  const times = [startTime, endTime].map(time => formatDate(time, DATE_FORMATS.TIME_SHORT))
  // A time that formats to nothing is dropped before joining, so no dash is left hanging.
  return `${day} ${times.filter(Boolean).join('-')}`
}

/** Parts that are zero are left out: "1小时", "1分1秒", "0秒". */
export const recordingLength = (ms = 0) =>
  durationText(ms / 1000, ['H小时[M分][S秒]', 'M分[S秒]', 'S秒'], { days: true })
