/*
 * Keeps one voiceprint record per user and takes it from recording check to finished voiceprint. A
 * task marks the record as processing with an end time; no timer runs, and the next read after
 * that time turns it active. Both the status route and the task route therefore read through
 * recordOf.
 */
import type { VoiceprintQuality, VoiceprintStatus } from '../../../src/qv-base/http/interfaces/voiceprint'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { voicedTime } from '#backend/assets/voicedTime'
import { dayAt, stamp } from '#backend/world/time'

type Voiceprint = VoiceprintStatus & { /** When the running task ends. */ readyAt?: number }

const none: Voiceprint = { status: 'NONE', hasActive: false }
/**
 * Milliseconds, since it is added to Date.now(): a task takes 12 seconds.
 */
const taskTime = 12_000

/** Voiceprints by person: the consultant has none yet, the others show the other states. */
const voiceprints = keep(
  'voiceprints of people',
  () =>
    new Map<string, Voiceprint>([
      ['9002', { status: 'ACTIVE', hasActive: true, activeTime: dayAt(-40, '10:26') }],
      ['9003', { status: 'FAILED', hasActive: false, failReason: '录音中有其他人的声音，请单独录制' }],
      [
        '9004',
        { status: 'PROCESSING', hasActive: true, activeTime: dayAt(-200, '16:05'), readyAt: Infinity },
      ],
    ]),
)

function recordOf(userId: string): Voiceprint {
  // Everyone without an entry shares the one object none, so a record must be replaced in the map,
  // not changed in place.
  const record = voiceprints.get(userId) ?? none
  // An end time of Infinity is never below the present, so such a record stays in processing.
  if (record.status !== 'PROCESSING' || !(record.readyAt! < Date.now())) return record
  // The active time is when the task ended, however much later the status is read.
  const ready: Voiceprint = { status: 'ACTIVE', hasActive: true, activeTime: stamp(record.readyAt) }
  voiceprints.set(userId, ready)
  return ready
}

async function checkQuality({ body, files, request }: Call): Promise<VoiceprintQuality> {
  const file = files.find(body.fileId)
  if (!file?.complete) refuse('400', '录音文件不存在，请重新录制')
  // The new request carries just the URL, so no header of the caller, such as a range, affects
  // which bytes are measured.
  const bytes = new Uint8Array(await files.serve(file.id, new Request(request.url)).arrayBuffer())
  const { seconds, voiced } = voicedTime(bytes)
  // Exactly half is not enough: of 30 seconds, 15 voiced fail and 16 pass.
  const isHeard = voiced > seconds / 2
  const passed = { duration: seconds >= 29, noise: true, clarity: isHeard }
  return {
    pass: Object.values(passed).every(Boolean),
    items: Object.entries(passed).map(([key, passed]) => ({ key, passed })),
    qcPayload: { speechLevelDbfs: isHeard ? -20 : -60, clippingRatio: 0 },
  }
}

export default defineService({
  'GET /saas/voiceprint/status': ({ user }) => {
    // readyAt is internal and is taken out before the record is sent.
    const { readyAt: _, ...record } = recordOf(user.id)
    return record
  },
  'POST /saas/voiceprint/quality': checkQuality,
  'POST /saas/voiceprint/task': ({ body, user, files, world }) => {
    if (!files.find(body.fileId)?.complete) refuse('400', '录音文件不存在，请重新录制')
    if (!world.estateOf(String(body.projectId))) refuse('400', '项目不存在')
    // Read through recordOf so that a task whose time is up no longer blocks a new one.
    const { hasActive, activeTime, status } = recordOf(user.id)
    if (status === 'PROCESSING') refuse('400', '已有声纹正在生成，请稍后再试')
    // The earlier voiceprint's hasActive and activeTime carry over while the new one is made; an
    // earlier failReason is dropped.
    voiceprints.set(user.id, { status: 'PROCESSING', hasActive, activeTime, readyAt: Date.now() + taskTime })
  },
  'DELETE /saas/voiceprint': ({ user }) => void voiceprints.delete(user.id),
})
