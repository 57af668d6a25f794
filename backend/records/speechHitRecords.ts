/** What the speech models found, as cards and hit lists refer to it. */
import type { SpeechHitRecord } from '@/api/speechModelApi'
import { type Call, refuse } from '../server/service'
import { world } from '../world'
import type { Recording } from '../world/recordings'
import type { SpeechItem } from '../world/speechItems'
import { talkNameOf } from './recordingRecords'

/** Sample recordings share their sound files, so a hit's file record carries the recording's id. */
export const fileOf = (recording: Recording) => ({
  id: recording.id,
  audioId: recording.id,
  name: talkNameOf(recording),
  url: `/file/storage/${recording.fileId}`,
})

/** A speech item with the recordings in which it was hit. */
export function speechTag(item: SpeechItem, recordings: Recording[]) {
  const counts = recordings.map(recording => world.speechItems.hits(recording, item).length)
  const matches = recordings
    .filter((_, at) => counts[at])
    .map(one => ({ fileId: fileOf(one), speechId: item.id }))
  return {
    speechId: item.id,
    speechName: item.name,
    dimensionId: item.group,
    dimensionName: item.group,
    hasSelected: matches.length ? 1 : 0,
    count: counts.reduce((sum, count) => sum + count, 0),
    matches,
  }
}

/** `fileIdList` comes as a list or joined by ",". */
export function hitsByFile({ body, user }: Call): SpeechHitRecord[] {
  const idsOf = (list: unknown) => [...new Set(String(list ?? '').split(','))]
  const items = idsOf(body.speechIdList).flatMap(id => world.speechItems.find(id) ?? [])
  return idsOf(body.fileIdList).map(id => {
    const recording = world.recordings.find(id) ?? refuse('404', '录音不存在或已删除')
    const visit = world.visits.find(recording.visitId)
    const isOwn = [recording.userId, visit?.userId, ...(visit?.helperIds ?? [])].includes(user.id)
    if (!isOwn && !world.people.manages(user, recording.estateId)) refuse('403', '暂无权限查看该录音')
    const hitItemList = items.flatMap(item => world.speechItems.hits(recording, item))
    return { audioId: id, fileId: fileOf(recording), hitItemList }
  })
}
