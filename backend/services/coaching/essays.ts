/*
 * Manages model essays, the exemplary wordings for sales speeches that staff study by reading
 * aloud and can contribute to. Speeches of the taught models form a tree of model, dimension and
 * speech, and every essay hangs on one speech. The shared essays list starts with samples and
 * grows through the commit route. Lists pass through essayRecord, which adds the tree path and the
 * viewer's study state, before pageOf filters them. Submissions start as pending, and only then
 * can their author edit them.
 */
import type {
  CollectSpeech,
  EssayCommitItem,
  EssayDetail,
  EssayModelTree,
} from '@/qvapp-aicard/essay/api/essay'
import { keep } from '#backend/server/kept'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import { analysisModels } from '#backend/world/models'
import { people } from '#backend/world/people'
import { linesAbout } from '#backend/world/salesLines'
import { type SpeechItem, speechItems } from '#backend/world/speechItems'
import { dayAt, stamp, toMinute } from '#backend/world/time'

interface Essay {
  estateId: string
  essayId: string
  speechId: string
  essay: string
  essayType: number
  userId: string
  /** -1 disabled, 0 pending, 1 accepted, 2 not accepted. */
  status: number
  createTime: string
  audioPath?: string
  /** The path of each user's reading. */
  readings: Map<string, string>
}

/**
 * Evaluated once on loading, so the speeches below and the samples rest on the same set of models.
 */
const taughtModels = analysisModels.available().filter(({ modelCategory }) => modelCategory <= 2)
const speeches = taughtModels.flatMap(model => speechItems.ofModel(model))
/** Only 云栖雅苑 collects model essays. */
const collects = (estateId: string) => estateId === '1101'
/**
 * A dimension has no id of its own and borrows that of the first speech in its group: if that
 * speech is 7, all in the group get 'd7'. Groups with the same name in different models share the
 * id. The speech must be among speeches.
 */
const dimensionIdOf = (speech: SpeechItem) => `d${speeches.find(({ group }) => group === speech.group)!.id}`

/**
 * Each speech gets up to three essays. Rank 0 is the standard one, accepted and by 9002; the
 * others are contributions whose author and status rotate with the running number. The number of
 * readers varies too: (5 + at * 3) % 7 gives 5, 1 and 4 for the first three.
 */
const essays = keep('essays', () =>
  speeches
    .flatMap(speech =>
      linesAbout(speech.words.map(word => word.ruleValue))
        .slice(0, 3)
        .map((line, rank) => ({ speech, line, rank })),
    )
    .map(({ speech, line, rank }, at): Essay => ({
      estateId: '1101',
      essayId: String(495001 + at),
      speechId: speech.id,
      essay: line.text,
      essayType: rank ? 2 : 1,
      userId: rank ? ['9012', '9001', '9001'][at % 3] : '9002',
      status: rank ? [1, 1, 0, 2, -1][at % 5] : 1,
      createTime: dayAt(-1 - at, '19:20'),
      audioPath: line.audioPath,
      readings: new Map(
        ['9011', '9012', '9013', '9014', '9015', '9001']
          .slice(0, (5 + at * 3) % 7)
          .map(id => [id, line.audioPath]),
      ),
    })),
)

function pathOf(speech: SpeechItem) {
  const { id: modelId, modelName } = speechItems.modelOf(speech)
  return {
    modelId,
    modelName,
    dimensionId: dimensionIdOf(speech),
    dimensionName: speech.group,
    speechId: speech.id,
    speechName: speech.name,
  }
}

/**
 * readings is taken out because a Map would turn into an empty object in JSON; the viewer gets
 * studyStatus instead.
 */
function essayRecord({ readings, audioPath: _audioPath, ...essay }: Essay, viewerId: string) {
  // 2 marks a disabled essay, whether or not it was read; otherwise 1 means the viewer has a
  // reading and 0 that there is none.
  const studyStatus = essay.status === -1 ? 2 : Number(readings.has(viewerId))
  return {
    ...essay,
    ...pathOf(speechItems.find(essay.speechId)!),
    avatar: people.get(essay.userId).avatar,
    studyStatus,
    createTime: toMinute(essay.createTime),
  }
}

/**
 * The caller chooses whether status or studyStatus is the filter, as contributors follow
 * acceptance and readers their progress.
 */
function pageOf(list: Essay[], { body, user }: Call, statusKey: 'status' | 'studyStatus') {
  // Filtering follows the mapping because model, dimension and study state exist only on the
  // record. A key absent from the body does not filter; the others must match in type too.
  const keys = ['modelId', 'dimensionId', 'speechId', statusKey] as const
  return paged(
    list
      .map(essay => essayRecord(essay, user.id))
      .filter(row => keys.every(key => body[key] === undefined || body[key] === row[key])),
    body,
  )
}

const requireEssay = (id: unknown) =>
  essays.find(({ essayId }) => essayId === String(id)) ?? refuse('404', '范文不存在')
const essaysOf = ({ session }: Call) => essays.filter(({ estateId }) => estateId === session.estateId)
/**
 * Returns a new array, so the contribution page may sort it without reordering essays.
 */
const contributedBy = (call: Call) =>
  essaysOf(call).filter(({ userId, essayType }) => userId === call.user.id && essayType === 2)

/**
 * The essay page keeps statuses 1 and -1 through Math.abs, so disabled essays stay in the list.
 * Pending and unaccepted ones appear only to their contributor.
 */
export default defineService({
  'GET /ai-voice/essayCollect/model/selector': ({ session }): EssayModelTree =>
    (collects(session.estateId) ? taughtModels : []).map(model => {
      const own = speechItems.ofModel(model)
      return {
        modelId: model.id,
        modelName: model.modelName,
        dimensionInfos: [...new Set(own.map(({ group }) => group))].map(dimensionName => {
          // Never empty, since the names come from the same speeches, so items[0] can supply the
          // dimension id.
          const items = own.filter(({ group }) => group === dimensionName)
          return {
            dimensionId: dimensionIdOf(items[0]),
            dimensionName,
            speechInfos: items.map(({ id, name }) => ({ speechId: id, speechName: name })),
          }
        }),
      }
    }),
  'POST /ai-voice/app/essay/page': call =>
    pageOf(
      essaysOf(call).filter(({ status }) => Math.abs(status) === 1),
      call,
      'studyStatus',
    ),
  'GET /ai-voice/app/essay/detail/:essayId': ({ params, user, origin }): EssayDetail => {
    const essay = requireEssay(params.essayId)
    // A Map keeps insertion order, so reversing it puts the latest reading first. Stored paths
    // lack the origin, which is added here for each request.
    return {
      ...essayRecord(essay, user.id),
      audioUrl: essay.audioPath && origin + essay.audioPath,
      studyUserList: [...essay.readings].reverse().map(([userId, path]) => ({
        userId,
        userName: people.get(userId).name,
        avatar: people.get(userId).avatar,
        audioUrl: origin + path,
      })),
    }
  },
  'POST /ai-voice/app/essay/study': ({ body, user, files }) => {
    // This is the essay's own Map, so the changes below are stored without writing it back.
    const { readings, status } = requireEssay(body.essayId)
    if (status === -1) refuse('400', '该范文已禁用')
    const file = files.find(body.fileId) ?? refuse('400', '录音文件不存在')
    // Setting an existing key would keep its old place; deleting it first moves a repeated reading
    // to the end, where the detail page takes it as the latest.
    readings.delete(user.id)
    readings.set(user.id, files.url(file.id))
  },

  'POST /ai-voice/app/essay/contribute/stat': call => ({
    contributedNum: contributedBy(call).length,
    acceptedNum: contributedBy(call).filter(({ status }) => status === 1).length,
  }),
  'POST /ai-voice/app/essay/contribute/page': call =>
    pageOf(
      contributedBy(call).sort((a, b) => b.createTime.localeCompare(a.createTime)),
      call,
      'status',
    ),
  'POST /ai-voice/app/essay/contribute/edit': ({ body, user }) => {
    const essay = requireEssay(body.essayId)
    // Only the author may edit, and only while the essay is pending.
    if (essay.userId !== user.id || essay.status !== 0) refuse('400', '该范文已处理，不能修改')
    // Just the text is passed on, so other fields in the body cannot reach the essay.
    applyEdit(essay, { essay: body.essay })
    // The old recording no longer matches the new text.
    essay.audioPath = undefined
  },
  'GET /ai-voice/essayCollect/speech/essays': (call): CollectSpeech[] =>
    (collects(call.session.estateId) ? speeches.slice(0, 6) : []).map(speech => ({
      ...pathOf(speech),
      standardEssayList: essaysOf(call)
        .filter(({ speechId, essayType }) => speechId === speech.id && essayType === 1)
        .map(({ essay }) => essay),
    })),
  'POST /ai-voice/essayCollect/commit': ({ body, user, session }) => {
    const items: EssayCommitItem[] = body.essayCollectCommitInfos ?? []
    // All speeches are checked before anything is added, so one unknown id rejects the whole
    // submission.
    if (items.some(({ speechId }) => !speechItems.find(speechId))) refuse('404', '话术不存在或已删除')
    // Empty texts are skipped. New ids continue from the length of the list: with 30 essays the
    // next is 495031. This stays unique only as long as essays are never removed.
    for (const { speechId, essayList } of items)
      for (const essay of essayList.filter(Boolean))
        essays.push({
          estateId: session.estateId,
          essayId: String(495001 + essays.length),
          speechId,
          essay,
          essayType: 2,
          userId: user.id,
          status: 0,
          createTime: stamp(),
          readings: new Map(),
        })
  },
})
