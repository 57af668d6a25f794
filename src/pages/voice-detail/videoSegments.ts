import { formatDate, toTimestampMs } from '@/utils/date'

export interface VideoSegment {
  startTime: string
  endTime: string
  location?: string
  videoUrl?: string
  filePath?: string
  [field: string]: any
}
export interface VideoEntry {
  region: string
  startTime: string
  endTime: string
  /** `videoPlayTime`: seconds into the segment's film at which its part begins. */
  locations: (VideoSegment & { region: string; videoPlayTime: number; videoUrl: string })[]
}

/** Recorded segments may overlap: each begins where the one before it ends, and one inside it is left out. */
export function videoEntries(segments: readonly VideoSegment[]): VideoEntry[] {
  return segments.flatMap((segment, index) => {
    const [start, end] = [toTimestampMs(segment.startTime), toTimestampMs(segment.endTime)]
    const previousEnd = index ? toTimestampMs(segments[index - 1].endTime) : 0
    const isOverlapped = previousEnd >= start
    if (start === end || (isOverlapped && end <= previousEnd)) return []
    const from = isOverlapped ? previousEnd : start
    const startTime = formatDate(from)
    const region = segment.location || `点位${index + 1}`
    const videoUrl = segment.videoUrl || segment.filePath || ''
    const location = { ...segment, startTime, region, videoPlayTime: (from - start) / 1000, videoUrl }
    return [{ region, startTime, endTime: segment.endTime, locations: [location] }]
  })
}
