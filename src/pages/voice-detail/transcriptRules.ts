import type { Speaker, TranscriptInfo, TranscriptText } from '@/api/audioApi'
import { hasTranscript } from '@/utils/recordingLabels'

type Spoken = Pick<Speaker, 'role' | 'roleKey'>

/** -1 is the consultant to whom the recording belongs, other negative keys are colleagues, the rest visitors. */
export function resolveSpeaker({ role, roleKey = 0 }: Spoken, map: TranscriptInfo['roleVoiceMap']) {
  const known = map?.[roleKey]
  if (known)
    return { isConsultant: true, userId: known.userId, userName: known.userName, consultantLabel: '' }
  const isOwner = Number(roleKey) === -1
  const isSales = Number(roleKey) < 0
  return {
    isConsultant: isSales,
    userId: undefined,
    userName: isOwner
      ? role || '销售顾问'
      : isSales
        ? `其他销售（${roleKey}）`
        : (!map && role) || `客户${Number(roleKey) || ''}`,
    consultantLabel: isOwner ? '归属顾问' : '',
  }
}

/** Works on the answer itself, and once for each speaker: a day's recording has thousands of sentences. */
export function resolveSpeakers(transcript: TranscriptInfo): TranscriptInfo {
  const known = new Map<string, ReturnType<typeof resolveSpeaker>>()
  for (const one of [...transcript.talkRatios, ...transcript.texts]) {
    const key = `${one.roleKey} ${one.role}`
    if (!known.has(key)) known.set(key, resolveSpeaker(one, transcript.roleVoiceMap))
    const speaker = known.get(key)!
    one.isConsultant = speaker.isConsultant
    one.userId = speaker.userId
    one.userName = speaker.userName
    one.consultantLabel = speaker.consultantLabel
  }
  return transcript
}

/** Sentences may overlap, so the last one isn't always the one that ends last. */
export const endOf = (texts: readonly Pick<TranscriptText, 'endTime'>[]) =>
  texts.reduce((end, { endTime }) => Math.max(end, Number(endTime) || 0), 0)

const shortest = { recording: 5 * 60_000, followUp: 30_000, sentences: 3 }

/** Too short to be analysed; nobody knows before the transcript is there. */
export function isTooShort(at: { status?: number; duration?: number; sentences: number; isFollow: boolean }) {
  if (!hasTranscript(at.status)) return false
  if (at.isFollow) return at.sentences < shortest.sentences || (at.duration ?? 0) < shortest.followUp
  return (at.duration ?? 0) < shortest.recording
}

/** Lays a check over the sentences: its hits replace all earlier marks. */
export function markHits(texts: readonly TranscriptText[], check: Record<string, any>) {
  const hits = new Map<number, Record<string, any>>()
  for (const hit of check.hitItemList ?? []) {
    const before = hits.get(Number(hit.beginTime))?.matches ?? []
    hits.set(Number(hit.beginTime), { ...hit, matches: [...before, ...(hit.matches ?? [])] })
  }
  const textIndexList: number[] = []
  const marked = texts.map(({ feedback: _, flagInfo: __, ...text }, index): TranscriptText => {
    const hit = hits.get(Number(text.beginTime))
    if (!hit) return text
    textIndexList.push(index)
    return {
      ...text,
      feedback: hit.feedback,
      flagInfo: { ...check, matches: hit.matches, hitId: hit.hitId },
    }
  })
  const keyword = [...new Set([...hits.values()].flatMap(hit => hit.matches))] as string[]
  return { texts: marked, search: { keyword, type: 'multiple', displayName: check.name, textIndexList } }
}

/** The sentence that sounds at that moment, or the last one before it; -1 before the first. Sentences are in order. */
export function sentenceAt(texts: readonly Pick<TranscriptText, 'beginTime'>[], ms: number): number {
  let low = 0
  let high = texts.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (texts[middle].beginTime <= ms) low = middle + 1
    else high = middle
  }
  return low - 1
}

/** The sentences of the chosen speakers, and where they stand among all; no `places` when all are shown. */
export function sentencesOf(
  texts: TranscriptText[],
  speakers: readonly Speaker[],
  selected?: readonly Speaker[],
) {
  if (!selected || selected.length >= speakers.length) return { texts }
  const roles = new Set(selected.map(({ role }) => role))
  const places = texts.flatMap(({ role }, place) => (roles.has(role) ? [place] : []))
  return { texts: places.map(place => texts[place]), places }
}

export function speakerOf(text: TranscriptText, speakers: ReadonlyMap<string, Speaker>) {
  const speaker = speakers.get(text.role)
  return {
    userAvatar: text.userAvatar ?? speaker?.userAvatar,
    userName: text.userName || speaker?.userName || text.role,
    userId: text.userId,
    consultantLabel: text.consultantLabel,
  }
}
