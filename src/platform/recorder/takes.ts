import { showToast } from '../dialogs'
import { fileInfo, filesIn, removeFile, writeFile } from '../files'
import { reportError } from '../log'
import { asPhoneError } from '../phone'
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
}

const key = 'recording'
const sentKey = 'recordingsSent'
const sentTakes = () => phoneFacts.get<Record<string, number>>(sentKey) ?? {}
export const lastTake = () => phoneFacts.get<Take>(key)

/** The name tells the bit rate, from which the length follows. */
const pathOf = (kbps: number) => `${folder}/${Date.now()}-${kbps}.mp3`
export const takeAt = (path: string): Take => ({ path, kbps: parseFloat(path.split('-').at(-1)!) })

const isLast = ({ path }: Take) => path === lastTake()?.path

/** Appends second by second. What cannot be written waits for the next one. */
export function createTake(kbps: number) {
  const path = pathOf(kbps)
  phoneFacts.set(key, { path, kbps } satisfies Take)
  let size = 0
  let failures = 0
  let problem = ''
  let waiting: Blob[] = []
  let writing = Promise.resolve()

  async function write() {
    if (!waiting.length) return
    const due = waiting
    waiting = []
    try {
      size = (await writeFile(path, new Blob(due, { type: 'audio/mpeg' }), size)).size
      failures = 0
      problem = ''
    } catch (thrown) {
      failures += 1
      problem = asPhoneError(thrown).message
      waiting = [...due, ...waiting]
      // Probably the phone is full: what the server has makes room at once.
      if (failures === 3) void removeOldTakes(Date.now() + sentLife).catch(() => {})
      if (failures === 5 && asPhoneError(thrown).reason === 'refused')
        showToast({ title: '录音无法保存：手机存储空间不足', duration: 5000 })
      reportError('A second of the recording could not be stored yet', thrown)
    }
  }
  return {
    path,
    kbps,
    problem: () => problem,
    /** Returns how many writes have failed in a row. */
    async add(data?: Blob) {
      if (data) waiting.push(data)
      writing = writing.then(write)
      await writing
      return failures
    },
  }
}

/** Rejects when the phone's files can't be read: a recording that counts as empty would be deleted. */
export async function fileOf(take: Take | undefined) {
  if (!take) return nothing
  const size = await fileInfo(take.path).then(
    info => info.size,
    thrown => {
      if (asPhoneError(thrown).reason !== 'notFound') throw thrown
      return 0
    },
  )
  if (!size) return nothing
  return { filePath: take.path, duration: Math.round(secondsOf(size, take.kbps)), size, format: 'mp3' }
}

export async function deleteTake(take: Take) {
  if (isLast(take)) phoneFacts.set(key, undefined)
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
