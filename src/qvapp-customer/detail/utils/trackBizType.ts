/** Routes, icons and recordings of the cards in a track's panel. */
import { openPage } from '@/platform/pages'

type CardContext = { visitId?: string; [more: string]: unknown }
const lunexPage = (page: string) => ({
  path: `/qvapp-lunex-card/pages/${page}/index`,
  // Only the visit id is taken from the context; its other fields do not reach the page.
  params: ({ visitId }: CardContext) => ({ visitId, source: 'customer' }),
})

/**
 * The empty path of `risk` marks a card without a page: `openTrackCard` returns before it builds a
 * query.
 */
export const trackCardRoutes = {
  communication: lunexPage('audio-detail'),
  risk: { path: '', params: () => ({}) },
  evaluation: lunexPage('consultation/evaluation'),
  sop: lunexPage('consultation/quality'),
}

export const trackMetricIcons = {
  communication: 'headphones',
  risk: 'shield',
  isRisk: 'alert-fill',
  quality: 'star',
  intent: 'target',
  intentConfirm: 'help',
}

export const trackMetricCards = [
  { type: 'risk', cardId: 2, title: '沟通风险' },
  { type: 'quality', title: '沟通质量' },
] as const

/**
 * Only null, undefined and the empty string count as unset; 0 and false are kept.
 */
const isSet = (value: unknown) => (value ?? '') !== ''

/**
 * Unset values are dropped, so an empty `visitId` with source 'customer' gives 'source=customer'.
 */
export const buildCardQuery = (params: Record<string, unknown> = {}) =>
  Object.entries(params)
    .filter(([, value]) => isSet(value))
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&')

export function openTrackCard(key: keyof typeof trackCardRoutes, context: CardContext = {}) {
  const route = trackCardRoutes[key]
  if (!route?.path) return
  const query = buildCardQuery(route.params(context))
  void openPage(query ? `${route.path}?${query}` : route.path)
}

export interface VisitAudio {
  audioId?: string
  id?: string
  fileId?: string
  audioFileId?: string
  /** ms */
  duration?: number
}
export interface TrackVisitDetail {
  visit?: Record<string, any> | null
  longAudioId?: string | string[]
  audios?: (VisitAudio | null)[] | null
  [field: string]: any
}

/**
 * Uses `||`, so an empty id moves on to the next field. Without any id the result is an empty
 * string.
 */
export const audioIdOf = (audio?: VisitAudio | null) =>
  String(audio?.audioId || audio?.id || audio?.fileId || audio?.audioFileId || '')

type WithLongAudio = Pick<TrackVisitDetail, 'longAudioId' | 'audios'>
export function resolveTrackLongAudioId({
  visitDetail,
  track,
  cardData,
}: Partial<Record<'visitDetail' | 'track' | 'cardData', WithLongAudio>>): string {
  // The visit's own id comes before the track's and the card's. If the chosen one yields no id,
  // the first recording present is used, whatever its length.
  const candidate = visitDetail?.longAudioId || track?.longAudioId || cardData?.longAudioId
  return String([candidate].flat().find(isSet) ?? audioIdOf(visitDetail?.audios?.find(Boolean)))
}

/**
 * A missing or non-numeric duration counts as 0, which keeps NaN out of the sort and the sum.
 */
const lengthOf = (audio?: VisitAudio | null) => Number(audio?.duration) || 0

/** The detail's long recording, else its longest one. */
export function pickLongAudioId({ longAudioId, audios }: TrackVisitDetail): string {
  // Sorts a copy, since `sort` would reorder the caller's list. Recordings of equal length keep
  // their order, so the earlier one wins.
  const longest = [...(audios ?? [])].sort((a, b) => lengthOf(b) - lengthOf(a))[0]
  return String([longAudioId].flat().find(Boolean) ?? audioIdOf(longest))
}

/**
 * `durationInfo` counts only when there are no recordings, not when their sum is 0.
 */
export const totalDurationMs = ({ audios, durationInfo }: TrackVisitDetail): number =>
  audios?.length ? audios.reduce((sum, audio) => sum + lengthOf(audio), 0) : lengthOf(durationInfo)
