import dayjs from 'dayjs'
import type { RealTimeRecordStep, VisitAudioFragment } from '@/api/realTimeApi'
import { sameId } from '@/utils/ids'

export interface HourGroup {
  /** "10:00-11:00", with the day when the steps belong to several. */
  time: string
  fileIds: string[]
  list: RealTimeRecordStep[]
}

const hourFormat = 'YYYY-MM-DD HH:00'

/** By the hour in which a step began; the order of the steps stays. */
export function groupByHour(steps: readonly RealTimeRecordStep[]): HourGroup[] {
  const hours = new Map<string, RealTimeRecordStep[]>()
  for (const step of steps) {
    const hour = step.startTime ? dayjs(step.startTime).format(hourFormat) : ''
    hours.set(hour, [...(hours.get(hour) ?? []), step])
  }
  const isOneDay = new Set([...hours.keys()].map(hour => hour.slice(0, 10))).size < 2
  return [...hours].map(([hour, list]) => {
    const start = dayjs(hour)
    const span = `${start.format('HH:mm')}-${start.add(1, 'hour').format('HH:mm')}`
    return {
      time: !hour ? '--' : isOneDay ? span : `${start.format('MM-DD')} ${span}`,
      fileIds: list.map(({ fileId }) => String(fileId)),
      list,
    }
  })
}

/** Where a step's sound stands among the pieces; -1 when it has not come. */
export const pieceOf = (
  pieces: readonly VisitAudioFragment[],
  { fileId, startTime }: Pick<RealTimeRecordStep, 'fileId' | 'startTime'>,
) => pieces.findIndex(piece => sameId(piece.fileId.id, fileId) || piece.startTime === startTime)
