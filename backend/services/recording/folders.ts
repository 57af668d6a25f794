/** The recording centre's list and folders. */
import type { RecordingCenterRecord } from '@/api/recordingCenter'
import { sceneOf, talkNameOf } from '#backend/records/recordingRecords'
import { keep } from '#backend/server/kept'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import type { Recording } from '#backend/world/recordings'
import { ownRecording, recordingsSeen } from './recordings'

interface Folder {
  folderId: string
  folderName: string
  /** Owner and project. */
  scope: string
  /**
   * Moving a recording takes it out of the user's other folders first, so its id is in at most one
   * of them per project.
   */
  audioIds: Set<string>
}
/**
 * The two folders given here use the ids 1 and 2, so newest starts at 2 and the next folder gets
 * '3'.
 */
const store = keep('recording folders', () => ({
  newest: 2,
  folders: [
    { folderId: '1', folderName: '优秀接待案例', scope: '9001 1101', audioIds: new Set(['701000012']) },
    {
      folderId: '2',
      folderName: '复盘与培训',
      scope: '9001 1101',
      audioIds: new Set(['795000007', '795000008']),
    },
  ] as Folder[],
}))

/**
 * User and project together, such as '9001 1101': one person has separate folders in each project,
 * and managers do not see those of others.
 */
const scopeOf = ({ user, session }: Call) => `${user.id} ${session.estateId}`
const ownFolders = (call: Call) => store.folders.filter(({ scope }) => scope === scopeOf(call))
/**
 * Searches only the caller's own folders, so the id of someone else's folder is answered like one
 * that does not exist.
 */
const requireFolder = (call: Call, id: unknown) =>
  ownFolders(call).find(({ folderId }) => folderId === String(id)) ?? refuse('404', '文件夹不存在')

/**
 * Checks a name for a new folder, or for the one being renamed. The length counts after trimming,
 * and names need to differ only within the same scope.
 */
function requireName(call: Call, renamed?: Folder) {
  const name = String(call.body.folderName ?? '').trim()
  if (!name || name.length > 50) refuse('400', '文件夹名称应为 1 至 50 个字符')
  // Compares by identity, so a folder may be saved again under its own name.
  if (ownFolders(call).some(folder => folder !== renamed && folder.folderName === name))
    refuse('400', '文件夹名称已存在')
  return name
}

/**
 * Statuses other than 0, 1 and 5 count as success, so a recording with a transcript that still
 * waits for its analysis (3) is already shown as done.
 */
const statusOf = ({ status }: Recording) =>
  ({ 0: 'NONE', 1: 'PROCESSING', 5: 'FAILED' })[status as number] ?? 'SUCCESS'

/**
 * Starts from what the caller may hear now, so ids of recycled or deleted recordings that are
 * still in a folder are neither listed nor counted.
 */
function inFolder(call: Call, { folderType, folderId }: { folderType?: string; folderId?: string }) {
  const recordings = recordingsSeen(call).filter(({ kind }) => kind !== 'follow')
  if (folderType === 'CUSTOM') {
    const { audioIds } = requireFolder(call, folderId)
    return recordings.filter(({ id }) => audioIds.has(id))
  }
  // For 'ALL', or no type at all, the list of folders to leave out is empty and every recording
  // stays.
  const folders = folderType === 'UNCATEGORIZED' ? ownFolders(call) : []
  return recordings.filter(({ id }) => !folders.some(({ audioIds }) => audioIds.has(id)))
}

export default defineService({
  'POST /vorane-audio/app/audios/page': call => {
    const { body, world } = call
    // A filter that is missing or empty lets everything through. Both time limits are compared
    // with the start as text, so a talk that begins before the limit and ends after it is still
    // found.
    const found = inFolder(call, body).filter(
      one =>
        (!body.consultantUserId || one.userId === String(body.consultantUserId)) &&
        (!body.startTime || one.startTime >= body.startTime) &&
        (!body.endTime || one.startTime <= body.endTime) &&
        (!body.transcriptionStatus || statusOf(one) === body.transcriptionStatus) &&
        (!body.businessScene || sceneOf(one) === body.businessScene) &&
        talkNameOf(one).includes(body.keyword ?? ''),
    )
    const { content, total, page, size } = paged(found, body)
    const records = content.map((one): RecordingCenterRecord => ({
      audioId: one.id,
      audioShowName: talkNameOf(one),
      businessScene: sceneOf(one),
      transcriptionStatus: statusOf(one),
      consultantName: world.people.find(one.userId)?.name,
      startTime: one.startTime,
      endTime: one.endTime,
      duration: String(Math.round(one.duration)),
    }))
    return { records, total, page, size }
  },
  'PUT /vorane-audio/app/audios/:audioId/business-scene': call => {
    const recording = ownRecording(call, call.params.audioId)
    const { businessScene } = call.body
    // The change goes one way: a general recording can become a meeting, but a meeting cannot go
    // back.
    if (sceneOf(recording) === 'meeting' && businessScene !== 'meeting')
      refuse('400', '会议场景不支持改回通用录音')
    recording.businessScene = businessScene
  },

  'GET /vorane-audio/app/audio/folders': call =>
    [
      { folderId: '-1', folderName: '全部录音', folderType: 'ALL' },
      { folderId: '0', folderName: '未分类', folderType: 'UNCATEGORIZED' },
      ...ownFolders(call).map(({ folderId, folderName }) => ({ folderId, folderName, folderType: 'CUSTOM' })),
    ].map((folder, sortNo) => ({ ...folder, sortNo, audioCount: inFolder(call, folder).length })),
  'POST /vorane-audio/app/audio/folders': call => {
    // The name is checked before the counter moves, so a refused name uses up no id.
    const folderName = requireName(call)
    store.folders.push({
      folderId: String(++store.newest),
      folderName,
      scope: scopeOf(call),
      audioIds: new Set(),
    })
  },
  'PUT /vorane-audio/app/audio/folders/:folderId': call => {
    const folder = requireFolder(call, call.params.folderId)
    folder.folderName = requireName(call, folder)
  },
  'DELETE /vorane-audio/app/audio/folders/:folderId': call =>
    void store.folders.splice(store.folders.indexOf(requireFolder(call, call.params.folderId)), 1),
  'POST /vorane-audio/app/audio/folders/move': call => {
    const { audioIds, folderId, folderType } = call.body
    // The target is found before anything is taken out, so an unknown folder leaves the recordings
    // where they are.
    const target = folderType === 'CUSTOM' ? requireFolder(call, folderId) : undefined
    // Accepts one id or a list. All ids are checked before the first is moved, so one refusal
    // leaves every folder as it was.
    for (const { id } of [audioIds ?? []].flat().map(id => ownRecording(call, id))) {
      for (const folder of ownFolders(call)) folder.audioIds.delete(id)
      // Without a target the recording ends up in none of the user's folders, which makes it
      // uncategorized.
      target?.audioIds.add(id)
    }
  },
})
