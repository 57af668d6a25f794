import type { SpeechHit, SpeechHitRecord } from '@/api/speechModelApi'
import { listOf } from '@/qv-base/http/dataOf'
import { sameId } from '@/utils/ids'

/** A recording in which a speech item was hit. */
export interface HitMatch {
  fileId?: { id?: string } | null
  speechId?: string
  speechName?: string
}
/** One passage: the fields of its file record, overlaid with those of the hit. */
export interface SpeechHitItem extends SpeechHit {
  id?: string
  url?: string
  audioId?: string
}
export type Judgement = SpeechHitItem & { index: number; feedback: 1 | -1; checkStatus: 1 | -1 }

/** A card row's matches, each named after the row's speech item. */
export const matchesOf = ({ matches, speechName }: { matches?: HitMatch[] | null; speechName?: string }) =>
  listOf(matches).map((match): HitMatch => ({ ...match, speechName }))

export const passagesOf = (records: SpeechHitRecord[] | null | undefined, matches: HitMatch[] = []) =>
  listOf(records).flatMap(({ fileId, audioId, hitItemList }) => {
    const found = matches.filter(match => sameId(match.fileId?.id, fileId?.id))
    // One recording may hold passages of several speech items.
    const nameOf = ({ speechId, speechName }: SpeechHit) =>
      found.find(match => sameId(match.speechId, speechId))?.speechName ?? speechName ?? found[0]?.speechName
    return listOf(hitItemList).map((hit): SpeechHitItem => ({
      audioId,
      ...fileId,
      ...hit,
      speechName: nameOf(hit),
    }))
  })
