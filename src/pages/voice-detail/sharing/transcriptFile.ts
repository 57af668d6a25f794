import type { Speaker, TranscriptText } from '@/api/audioApi'
import { formatDuration } from '@/utils/duration'

export interface Spoken {
  roles?: Speaker[]
  talkRatios?: Speaker[]
  texts?: Partial<TranscriptText>[]
}

const moment = (ms: unknown) => formatDuration(Number(ms) / 1000, true)

/** A talk as a text file: who says what, from when to when. `names` are the speakers by role key. */
export function buildTranscriptText(
  { roles, talkRatios, texts }: Spoken,
  names: Record<string, string> = {},
) {
  const speakers = new Map((roles ?? talkRatios ?? []).filter(one => one.role).map(one => [one.role, one]))
  return (texts ?? [])
    .flatMap(({ role, roleKey, roleName, text, beginTime, endTime }) => {
      const speaker = speakers.get(role ?? '')
      const name = names[roleKey ?? ''] || speaker?.roleName || speaker?.name || roleName || role
      const line = (name ? `${name}:` : '') + (text ?? '')
      return line.trim() ? [`开始时间:${moment(beginTime)}\n${line}\n结束时间:${moment(endTime)}`] : []
    })
    .join('\n\n')
}
