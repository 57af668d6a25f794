/*
 * Pure helpers for the reception pages: they put a visit's recordings in order, turn lengths and
 * recorder errors into Chinese text, and find the transcript span for a moment.
 */
import { durationText } from '@/utils/duration'
import type { TranscriptSpan, VisitAudio } from '../api/sop'

export function audioConf(audios: readonly VisitAudio[]) {
  // Sorting is stable, so recordings without video keep their given order.
  const sorted = [...audios].sort((a, b) => Number(b.hasVideo ?? 0) - Number(a.hasVideo ?? 0))
  // For an empty list the maximum is -Infinity, which is found nowhere, so the id below falls back
  // to an empty string.
  const lengths = sorted.map(({ duration }) => Number(duration) || 0)
  return {
    audioIds: sorted.map(({ id }) => id).join(','),
    maxDurationAudioId: sorted[lengths.indexOf(Math.max(...lengths))]?.id ?? '',
    duration: lengths.reduce((sum, ms) => sum + ms, 0),
  }
}
export type PkMaxConf = ReturnType<typeof audioConf> & { hasVideo: number }

/**
 * The unit is chosen before rounding, so 59,999 ms reads 60秒.
 */
export const receptionLength = (ms: number) =>
  ms < 60_000 ? `${Math.max(1, Math.round(ms / 1000))}秒` : `${Math.round(ms / 60_000)}分钟`

export function explanationTime(ms?: number | null) {
  const seconds = Math.max(0, Number(ms) || 0) / 1000
  if (seconds < 60) return `${seconds.toFixed(2)} 秒`
  return durationText(seconds, 'MM分钟SS秒')
}

const recorderErrors = [
  ['麦克风被其他应用占用', '麦克风被其他应用占用，请先关闭其他录音应用'],
  ['录音器意外停止', '录音服务意外停止，请重试'],
  ['录音启动失败', '录音启动失败，请检查麦克风权限'],
]
export const recorderErrorText = (message?: string) =>
  recorderErrors.find(([part]) => message?.includes(part))?.[1] ??
  (/[一-龥]/.test(message ?? '') ? message! : '录音出错')

/** A span already counts one second before it begins. */
export const spanAt = (spans: readonly TranscriptSpan[], ms: number) =>
  spans.find(({ beginTime, endTime }) => beginTime - 1000 <= ms && ms <= endTime)

/**
 * A missing status counts as 0 and so as working.
 */
export const isWorking = (taskStatus?: number | null) => [0, 1].includes(Number(taskStatus ?? 0))
