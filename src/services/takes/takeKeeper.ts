import { shallowRef } from 'vue'
import { copyFile, readFile, removeFile, writeFile } from '@/platform/files'
import { reportError } from '@/platform/log'
import { recordingNeeded } from '@/platform/recorder'
import { phoneFacts } from '@/platform/storage'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { recordedFiles } from '@/utils/recorder/takes'
import type { Interruption, StartAnswer, TakeFile, TakeRecorder } from './takeRecorder'
import { messageOf, uploadTake, type Uploaded } from './uploading'

type TakeState =
  | 'recording'
  /** It has ended against the user's will, and can go on. */
  | 'interrupted'
  | 'stopped'
  /** It is over, but the recorder has not handed over all its files yet. */
  | 'late'
  /** The server has the file, but not yet what it is for. */
  | 'uploaded'
  | 'submitted'

/** What was recorded without a break. */
interface Piece {
  id: string
  /** '' while the recorder has the file. */
  path: string
  seconds: number
}

interface KeptTake<About> {
  id: string
  userId: string
  /** What it was recorded for: there is one take for each. */
  subject: string
  /** What its submission needs. */
  about: About
  state: TakeState
  pieces: Piece[]
  fileId: string
}

export interface SentTake extends Uploaded {
  path: string
  seconds: number
  /** "none": nothing was recorded. "late": the file comes later. */
  failed?: 'none' | 'late' | 'upload'
}

const folder = '_doc/recordings'
const signedIn = () => getLoginInfoSync().userinfo?.id ?? ''
const newId = () => `${Date.now()}-${Math.random().toString(36).slice(2, 8)}`
const deleteFile = (path: string) =>
  removeFile(path).catch(thrown => reportError('A recording was not deleted', thrown))
const lengthOf = (pieces: Piece[]) => pieces.reduce((sum, { seconds }) => sum + seconds, 0)
const isWhole = ({ pieces }: { pieces: Piece[] }) => pieces.every(({ path }) => path)

/** The recorder clears its own folders. */
async function lastingPath(path: string): Promise<string> {
  if (path.startsWith('_doc/')) return path
  try {
    return (await copyFile(path, `${folder}/${newId()}.mp3`)).path
  } catch (thrown) {
    reportError('file not kept', thrown)
    return path
  }
}

/**
 * Keeps a feature's recordings until the server has them or the user gives them up: over an interruption, a closed
 * page, a reload, a sign-out and a lost network. Each belongs to the user who made it.
 */
export function createTakeKeeper<About>(
  feature: string,
  recorder: TakeRecorder,
  upload: (path: string) => Promise<Uploaded> = uploadTake,
) {
  const key = `takes.${feature}`
  const takes = shallowRef<KeptTake<About>[]>(phoneFacts.get(key) ?? [])
  let running: { piece: string; since: number } | undefined
  /** The recorder hands over one file at a time. */
  let fetching: Promise<unknown> = Promise.resolve()
  /** Recordings that the user has discarded before their files were there. */
  const givenUp = new Set<string>()
  let hearInterruption: (reason: Interruption['reason']) => void = () => {}
  let hearArrival: () => void = () => {}

  function store(next: KeptTake<About>[]) {
    takes.value = next
    phoneFacts.set(key, next.length ? next : undefined)
  }
  const change = (id: string, work: (take: KeptTake<About>) => Partial<KeptTake<About>>) =>
    store(takes.value.map(take => (take.id === id ? { ...take, ...work(take) } : take)))
  const isRunning = ({ pieces }: KeptTake<About>) => pieces.some(({ id }) => id === running?.piece)
  /** A page that closes after the sign-out still means the recording that runs. */
  const ownerOf = (subject: string) =>
    takes.value.find(take => take.subject === subject && isRunning(take))?.userId ?? signedIn()
  const find = (subject: string, userId = ownerOf(subject)) =>
    takes.value.find(take => take.subject === subject && take.userId === userId && take.state !== 'submitted')
  const runningSeconds = () => (running ? Math.floor((performance.now() - running.since) / 1000) : 0)

  /** Until its file is noted here, the recorder keeps it. */
  async function receive(file: TakeFile) {
    await note(file)
    recordedFiles.release(file.path)
  }

  async function note({ path, seconds, recordingId }: TakeFile) {
    // An older version of the app gave its recordings no id.
    const isMeant = (piece: Piece) => (recordingId ? piece.id === recordingId : !piece.path)
    const take = takes.value.findLast(({ pieces }) => pieces.some(isMeant))
    const piece = take?.pieces.findLast(isMeant)
    // A device may hand over an older file for a start that has failed: only what was given up is deleted.
    if (!take || !piece) return void (recordingId && givenUp.has(recordingId) && deleteFile(path))
    // Devices may hand a file over twice.
    if (piece.path) return
    const lasting = await lastingPath(path)
    change(take.id, ({ pieces, state }) => {
      const next = pieces.map(one =>
        one.id === piece.id ? { ...one, path: lasting, seconds: seconds || one.seconds } : one,
      )
      return { pieces: next, state: state === 'late' && isWhole({ pieces: next }) ? 'stopped' : state }
    })
  }

  /** The recorder has nothing for these pieces. */
  const dropEmpty = (isEmpty: (piece: Piece, take: KeptTake<About>) => boolean) =>
    store(
      takes.value
        .map(take => {
          const pieces = take.pieces.filter(piece => piece.path || !isEmpty(piece, take))
          const state = take.state === 'late' && isWhole({ pieces }) ? 'stopped' : take.state
          return { ...take, pieces, state } as const
        })
        .filter(({ pieces }) => pieces.length),
    )

  function fetch(work: () => Promise<unknown>) {
    fetching = fetching.then(work).catch(thrown => reportError('A recording was not handed over', thrown))
    return fetching
  }

  function end(state: 'stopped' | 'interrupted', handOver: () => Promise<TakeFile>) {
    const piece = running!.piece
    const seconds = runningSeconds()
    const take = takes.value.find(isRunning)
    running = undefined
    if (take)
      change(take.id, ({ pieces }) => ({
        state,
        pieces: pieces.map(one => (one.id === piece ? { ...one, seconds } : one)),
      }))
    return fetch(async () => {
      const file = await handOver()
      if (file.path) await receive({ ...file, recordingId: file.recordingId ?? piece })
      const isHere = takes.value.some(({ pieces }) => pieces.some(one => one.id === piece && one.path))
      if (!isHere && !file.isLate) await collectMissing()
      if (take) change(take.id, now => ({ state: isWhole(now) ? now.state : 'late' }))
    })
  }

  /** Asks the recorder for what a reload, an interruption or a slow device has left with it. */
  async function collectMissing() {
    const userId = signedIn()
    const isMissing = (piece: Piece, take: KeptTake<About>) =>
      !piece.path && piece.id !== running?.piece && take.userId === userId
    const isAnyMissing = () => takes.value.some(take => take.pieces.some(piece => isMissing(piece, take)))
    if (recorder.isRecording()) return
    for (let tries = 10; tries && isAnyMissing() && recorder.hasTake(); tries--) {
      const file = await recorder.collect()
      if (file.isLate) return
      if (file.path) await receive(file)
    }
    // Another feature's start may be fetching it right now.
    if (isAnyMissing() && !recorder.hasTake()) dropEmpty(isMissing)
  }

  /** Joins the pieces into one file, because a submission names only one. */
  async function join({ id, pieces }: KeptTake<About>): Promise<string> {
    if (pieces.length === 1) return pieces[0].path
    const sound = await Promise.all(
      pieces.map(({ path }) =>
        readFile(path).catch(thrown => {
          // A file that is gone must not hold back the others.
          if (thrown?.reason === 'notFound') return new Blob()
          throw thrown
        }),
      ),
    )
    const { path } = await writeFile(`${folder}/${newId()}.mp3`, new Blob(sound, { type: 'audio/mpeg' }))
    const joined = { id: newId(), path, seconds: lengthOf(pieces) }
    change(id, now => ({ pieces: [joined, ...now.pieces.slice(pieces.length)] }))
    void deleteFiles(pieces)
    return path
  }

  async function deleteFiles(pieces: Piece[]) {
    pieces.forEach(({ id }) => recorder.forget(id))
    await Promise.all(pieces.filter(({ path }) => path).map(({ path }) => deleteFile(path)))
  }
  const drop = ({ id }: KeptTake<About>) => store(takes.value.filter(take => take.id !== id))
  const clearUp = async (take: KeptTake<About>) => {
    await deleteFiles(take.pieces)
    drop(take)
  }

  /** Resolves once the recorder has handed over the file or has run out of time. */
  async function stop(subject: string, userId?: string): Promise<void> {
    const take = find(subject, userId)
    await (take && isRunning(take) ? end('stopped', recorder.stop) : fetching)
  }

  recorder.onInterrupted(({ reason, take }) => {
    if (!running) return
    void end('interrupted', take ? async () => take : recorder.collect)
    hearInterruption(reason)
  })
  recorder.onLateFile(async file => {
    if (!file.path) return
    await receive(file)
    hearArrival()
  })
  // The app was closed while it recorded, or before it could clean up.
  store(
    takes.value.map(take =>
      take.state === 'recording' || !isWhole(take) ? { ...take, state: 'late' } : take,
    ),
  )
  takes.value.filter(({ state }) => state === 'submitted').forEach(clearUp)

  return {
    recorder,
    find,
    /** The take of a subject, with what the recorder still had of it. */
    async open(subject: string) {
      if (takes.value.some(take => !isWhole(take))) await fetch(collectMissing)
      return find(subject)
    },
    /** Continues the take of this subject if there is one. */
    async record(subject: string, about: About, seconds: number): Promise<StartAnswer> {
      const userId = signedIn()
      // A second start would cut off the take of another subject.
      if (recorder.isTaken() || (running && recorder.isRecording())) return 'occupied'
      if (!(await recorder.allow())) return 'refused'
      // The recorder may still be handing over what a call has cut off.
      await fetching
      const piece = { id: newId(), path: '', seconds: 0 }
      // The recorder gives the recording to whoever is signed in when it starts.
      const answer = await recorder.start(seconds, piece.id, () => signedIn() === userId)
      if (answer !== 'recording') return answer
      running = { piece: piece.id, since: performance.now() }
      const before = find(subject, userId)
      const now = { about, state: 'recording', fileId: '' } as const
      if (before) change(before.id, ({ pieces }) => ({ ...now, pieces: [...pieces, piece] }))
      else store([...takes.value, { ...now, id: newId(), userId, subject, pieces: [piece] }])
      return answer
    },
    stop,
    secondsOf(subject: string, userId?: string): number {
      const take = find(subject, userId)
      return take ? lengthOf(take.pieces) + (isRunning(take) ? runningSeconds() : 0) : 0
    },
    note: (subject: string, about: About) => {
      const take = find(subject)
      if (take) change(take.id, () => ({ about }))
    },
    /** Ends the recording if it still runs. A take that was uploaded is not uploaded again. */
    async upload(subject: string, userId?: string): Promise<SentTake> {
      await stop(subject, userId)
      if (find(subject, userId)?.state === 'late') await fetch(collectMissing)
      const take = find(subject, userId)
      const seconds = take ? lengthOf(take.pieces) : 0
      const about = { path: take?.pieces[0]?.path ?? '', seconds }
      if (!take) return { ...about, failed: 'none' }
      if (take.fileId) return { ...about, fileId: take.fileId }
      if (!isWhole(take)) return { ...about, failed: 'late' }
      const path = await join(take).catch(thrown => ({ msg: messageOf(thrown) }))
      if (typeof path !== 'string') return { ...about, ...path, failed: 'upload' }
      // The recorder took its time, and somebody else has signed in.
      if (take.userId !== signedIn()) return { ...about, failed: 'upload' }
      const { fileId, ...failure } = await upload(path)
      const pieces = takes.value.find(({ id }) => id === take.id)?.pieces
      // The user may have gone on recording, or given it up.
      const isCurrent = pieces?.length === 1 && pieces[0].path === path
      if (!fileId || !isCurrent) return { ...about, ...failure, failed: 'upload' }
      // The user may still go on recording before it is submitted.
      recordingNeeded(path)
      change(take.id, () => ({ state: 'uploaded', fileId }))
      return { ...about, fileId }
    },
    /** Deletes a take that the server has accepted. */
    submitted(subject: string, userId?: string): void {
      const take = find(subject, userId)
      // The user may have gone on recording meanwhile.
      if (take?.state !== 'uploaded') return
      change(take.id, () => ({ state: 'submitted' }))
      void clearUp(take)
    },
    /** Deletes a take unsent. Only the user may decide that. */
    discard(subject: string, userId?: string): void {
      const take = find(subject, userId)
      if (!take) return
      drop(take)
      for (const { id, path } of take.pieces) if (!path) givenUp.add(id)
      void deleteFiles(take.pieces)
      if (!isRunning(take)) return
      const recordingId = running!.piece
      running = undefined
      void fetch(async () => receive({ recordingId, ...(await recorder.stop()) }))
    },
    /** Takes over a recording that an older version of the app has kept; "" while the recorder has its file. */
    adopt(
      userId: string,
      subject: string,
      about: About,
      kept: { path: string; seconds: number; fileId?: string },
    ) {
      const { fileId = '', ...file } = kept
      const state = fileId ? 'uploaded' : file.path ? 'stopped' : 'late'
      const pieces = [{ id: newId(), ...file }]
      store([...takes.value, { id: newId(), userId, subject, about, state, pieces, fileId }])
    },
    onInterrupted: (listener: typeof hearInterruption) => void (hearInterruption = listener),
    /** A late file has come. */
    onArrived: (listener: typeof hearArrival) => void (hearArrival = listener),
  }
}
export type TakeKeeper<About> = ReturnType<typeof createTakeKeeper<About>>
