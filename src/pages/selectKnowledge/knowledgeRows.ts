/*
 * Turns knowledge records, whose id, name and time come under several field names, into one row
 * shape, and types the event that carries the chosen rows.
 */
import dayjs from 'dayjs'
import type { appEvents } from '@/qv-base/utils/globalData'

declare module '@/platform/events' {
  interface Events {
    [appEvents.selectKnowledgeSelected]: KnowledgeRow[]
  }
}

/** A time as written, without a change of time zone; a text that is no date stays as it is. */
function timeText(time: unknown) {
  // '2024-05-06T07:08:09Z' becomes '05/06 07:08', whatever the phone's time zone.
  const written = /^\d{4}-(\d\d)-(\d\d)[ T](\d\d:\d\d)/.exec(String(time))
  if (written) return `${written[1]}/${written[2]} ${written[3]}`
  if (!time) return ''
  // Thirteen digits are a timestamp in milliseconds, which dayjs needs as a number.
  const parsed = dayjs(/^\d{13}$/.test(String(time)) ? Number(time) : (time as string))
  return parsed.isValid() ? parsed.format('MM/DD HH:mm') : String(time)
}

/**
 * `??` keeps an id of 0, while `||` also replaces an empty type or uploader.
 */
export const toKnowledgeRow = (record: Record<string, any>) => ({
  ...record,
  id: (record.id ?? record.optionId ?? record.itemId ?? record.fileId ?? record.fileKey ?? '') as
    string | number,
  name: String(record.name ?? record.fileName ?? record.title ?? ''),
  fileType: String(record.type || 'other'),
  source: String(record.uploader || record.updateUser || ''),
  time: timeText(record.uploadTime || record.updateTime),
})
export type KnowledgeRow = ReturnType<typeof toKnowledgeRow>
