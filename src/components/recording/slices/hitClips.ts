/*
 * Turns a request for a sales-talk point or risk rule into playable clips. `fetchNlpAudioHitList`
 * lets `buildVoiceHitListParams` choose between a search in recordings and one in a running
 * reception, then calls the matching endpoint. `hitClips` flattens the records that come back,
 * into one clip per hit or one per recording that is stored as several files.
 */
import { getSpeechHitList, type SpeechHit, type SpeechHitRecord } from '@/api/speechModelApi'
import type { Clip } from '@/composables/usePassagePlayer'
import { POST } from '@/qv-base/http/http'
import { listOf } from '@/qv-base/http/dataOf'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { getEstateInfoSync } from '@/qv-base/utils/store'

export interface SliceVoiceParam {
  /** "maidian" a sales-talk point, "fengkong" a risk rule. */
  targetType?: string
  targetId?: string
  targetName?: string
  text?: string
  speechId?: string
  audioIds?: string[] | null
  vorId?: string
  voiceApiPrefix?: string
  /** "realTimeDemand" or "realTimeModel" for a running reception. */
  voiceApiType?: string
  virtuallyVisitId?: string
  modelCategory?: string | number
}

/** One hit, or with `fragments` a whole recording that is stored as several files. */
export type HitClip = Clip & Partial<SpeechHit> & { audioId?: string; isLogicVoiceGroup?: boolean }

const riskModel = 3

/** Returns nothing when the request names no recordings to search. */
export function buildVoiceHitListParams(param: SliceVoiceParam, estateId?: string) {
  const { voiceApiType, virtuallyVisitId, audioIds, targetId = '' } = param
  // Outside the two real-time types the recordings decide: no `audioIds`, or an empty list, means
  // there is nothing to ask for.
  if (voiceApiType !== 'realTimeDemand' && voiceApiType !== 'realTimeModel')
    return audioIds?.length ? { audioIds: [...audioIds], estateId, speechIdList: [targetId] } : undefined
  const speechId = param.speechId || targetId
  if (!virtuallyVisitId || !speechId) return undefined
  // The category falls back to 1 and is sent for "realTimeModel" alone; a demand request leaves it
  // out.
  const modelCategory = param.modelCategory || 1
  return { virtuallyVisitId, speechId, ...(voiceApiType === 'realTimeModel' && { modelCategory }) }
}

export async function fetchNlpAudioHitList(param: SliceVoiceParam): Promise<SpeechHitRecord[] | undefined> {
  const params = buildVoiceHitListParams(param, getEstateInfoSync().id)
  // Without parameters no request is made, and the caller gets an empty list.
  if (!params) return []
  if ('audioIds' in params) return (await getSpeechHitList(params, param.voiceApiPrefix)).data
  // A demand wins over the category. "realTimeModel" with category '3' asks `risk:hitList`, with
  // '1' or none `model:hitList`.
  const model = Number(param.modelCategory) === riskModel ? 'risk' : 'model'
  const kind = param.voiceApiType === 'realTimeDemand' ? 'demand' : model
  const url = `${servicePrefixes.DEFAULT}/app/real/time/${kind}:hitList`
  return (await POST<SpeechHitRecord[]>({ url, params })).data
}

function logicVoiceGroup(record: SpeechHitRecord, param: SliceVoiceParam): HitClip[] {
  // Files without an address cannot be played and are dropped; a record left with none yields no
  // clip.
  const files = listOf(record.physicalFragmentList).filter(file => file?.fileId?.url)
  if (!files.length) return []
  const hits = files.flatMap(file => listOf(file.hitItemList))
  // Values of the record come first, then those of its hits or files, then the request. An empty
  // `text` falls through to the joined file texts, whereas an empty `matches` list is kept.
  return [
    {
      ...record,
      fragments: files.map(file => ({ url: file.fileId!.url!, duration: file.duration })),
      text: record.text || files.map(file => file.text ?? '').join(''),
      matches: record.matches ?? hits.flatMap(hit => hit.matches ?? []),
      speechId: record.speechId || hits[0]?.speechId || param.speechId || param.targetId || '',
      speechName: record.speechName || hits[0]?.speechName || param.targetName || '',
      isLogicVoiceGroup: true,
    },
  ]
}

export function hitClips(records: SpeechHitRecord[] | null | undefined, param: SliceVoiceParam): HitClip[] {
  const found = listOf(records)
  const logical = found.filter(record => record.logicFileId)
  // One record with a `logicFileId` decides for the whole answer: records without one then yield
  // no clips.
  if (logical.length) return logical.flatMap(record => logicVoiceGroup(record, param))
  // A hit overrides the fields of its file, except `id`, `url` and `name`, which are set last so
  // that the clip keeps pointing at the file.
  return found.flatMap(({ fileId, audioId, hitItemList }) =>
    listOf(hitItemList).map(hit => ({
      ...fileId,
      ...hit,
      id: fileId?.id,
      url: fileId?.url,
      name: fileId?.name,
      audioId,
    })),
  )
}
