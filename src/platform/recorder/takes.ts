import { fileInfo, filesIn, removeFile, writeFile } from '../files'
import { reportError } from '../log'
import { phoneFacts } from '../storage'
import { secondsOf } from './rates'

const folder = '_doc/recordings'
const day = 24 * 3600_000
const sentLife = 7 * day
const nothing = { filePath: '', duration: 0, size: 0, format: 'mp3' }

/** The last recording, noted before its first second is written, so that it is found again after a reload. */
export interface Take {
  path: string
  kbps: number
  /** Asked for by a `stop` while it ran: nobody gets it a second time. */
  handedOver?: boolean
}

const key = 'recording'
const sentKey = 'recordingsSent'
const sentTakes = () => phoneFacts.get<Record<string, number>>(sentKey) ?? {}
export const lastTake = () => phoneFacts.get<Take>(key)

const isLast = ({ path }: Take) => path === lastTake()?.path

/** Appends second by second. What cannot be written waits for the next one. */
export function createTake(kbps: number) {
  const path = `${folder}/${Date.now()}.mp3`
  phoneFacts.set(key, { path, kbps } satisfies Take)
  let size = 0
  let failures = 0
  let waiting: Blob[] = []
  let writing = Promise.resolve()

  async function write() {
    if (!waiting.length) return
    const due = waiting
    waiting = []
    try {
      size = (await writeFile(path, new Blob(due, { type: 'audio/mpeg' }), size)).size
      failures = 0
    } catch (thrown) {
      failures += 1
      waiting = [...due, ...waiting]
      // Probably the phone is full: what the server has makes room at once.
      if (failures === 3) void removeOldTakes(Date.now() + sentLife).catch(() => {})
      reportError('A second of the recording could not be stored yet', thrown)
    }
  }
  return {
    /** Returns how many writes have failed in a row. */
    async add(data?: Blob) {
      if (data) waiting.push(data)
      writing = writing.then(write)
      await writing
      return failures
    },
  }
}

/** A recording's file, once to the `stop` that ended it, else as often as asked. */
export async function handOver(take: Take | undefined, ended: boolean) {
  if (!take || (take.handedOver && !ended)) return nothing
  if (ended && isLast(take)) phoneFacts.set(key, { ...take, handedOver: true })
  const size = await fileInfo(take.path).then(
    info => info.size,
    () => 0,
  )
  if (!size) return nothing
  return { filePath: take.path, duration: Math.round(secondsOf(size, take.kbps)), size, format: 'mp3' }
}

export const forgetLastTake = () => phoneFacts.set(key, undefined)

export async function deleteTake(take: Take) {
  if (isLast(take)) forgetLastTake()
  await removeFile(take.path)
}

/** A recording that the server has may go a week later: until then a refused one can be sent again. */
export function recordingSent(path: string) {
  if (path.startsWith(`${folder}/`)) phoneFacts.set(sentKey, { ...sentTakes(), [path]: Date.now() })
}

/** Undoes `recordingSent` for a file that is uploaded but not submitted: the user may still add to the recording. */
export function recordingNeeded(path: string) {
  const { [path]: time, ...others } = sentTakes()
  if (time) phoneFacts.set(sentKey, others)
}

export async function removeOldTakes(now = Date.now()) {
  const sent = sentTakes()
  for (const { path, name } of await filesIn(folder)) {
    const old = sent[path] ? sent[path] <= now - sentLife : parseInt(name) < now - 180 * day
    if (!old || path === lastTake()?.path) continue
    await removeFile(path)
    delete sent[path]
  }
  phoneFacts.set(sentKey, sent)
}
