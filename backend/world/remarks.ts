/*
 * Keeps discussion threads about recordings in one in-memory list, newest thread first. Loading
 * the module seeds sample threads through the same `open` that `at` falls back on, so `recordings`
 * must already hold the sample recordings.
 */
import { recordings } from './recordings'
import { dayAt, later, minute, stamp } from './time'

/** A comment of colleagues on a recording, or on one sentence of it. */
export interface Remark {
  userId: string
  toUserIds: string[]
  text: string
  time: string
}
export interface RemarkThread {
  id: string
  recordingId: string
  /** Empty: the whole recording. */
  text: string
  startTime: number
  remarks: Remark[]
}

const all: RemarkThread[] = []
/**
 * Incremented before use, so the first thread gets id "970001".
 */
let newest = 970000

function open(recordingId: string, place: { text: string; startTime: number }): RemarkThread {
  const thread = { id: String(++newest), recordingId, ...place, remarks: [] }
  // Added at the front because `of` filters without sorting.
  all.unshift(thread)
  return thread
}

const consultant = '9001'
const manager = '9002'
const by = (userId: string, time: string, text: string, ...toUserIds: string[]): Remark => ({
  userId,
  toUserIds,
  text,
  time,
})

/** `said`: a part of the sentence. */
function seed(recordingId: string, said: string, remarks: Remark[]) {
  const recording = recordings.find(recordingId)!
  // A fragment picks the first line containing it; the thread stores that line's whole text, which
  // `at` compares exactly.
  const line = said ? recordings.lines(recording).find(({ text }) => text.includes(said))! : undefined
  open(recordingId, { text: line?.text ?? '', startTime: line?.beginTime ?? 0 }).remarks.push(...remarks)
}

/** Minutes after this morning's talk, which may have ended just now. */
const afterwards = (minutes: number) =>
  [later(recordings.find('701000012')!.endTime, minutes * minute), stamp()].sort()[0]

// If the talk ended 10 minutes ago, `afterwards(9)` is one minute ago, while `afterwards(34)` is
// capped at now.
seed('701000012', '首付分期', [
  by(manager, afterwards(9), '先说明分期要审批几天，再报方案，客户心里有数。', consultant),
  by(consultant, afterwards(34), '明白，下次先讲审批时间。', manager),
])
seed('701000012', '我不能向您保证', [
  by(manager, afterwards(5), '这句答得好：不承诺，又给了客户可以自己核实的依据。'),
])
seed('701000012', '', [by(manager, afterwards(14), '学区和老人房讲得很细，周会上放这一段。', '9011', '9012')])
seed('701000011', '您觉得我们这里，哪一点', [
  by(manager, dayAt(-7, '18:10'), '问出了真正的顾虑，接下去可以先比总价，再比通勤。', consultant),
])

export const remarks = {
  /** Newest thread first. */
  of: (recordingId: string) => all.filter(thread => thread.recordingId === recordingId),
  find: (id: unknown) => all.find(thread => thread.id === String(id)),
  // Asking for a place without a thread opens an empty one, so even a lookup can change the list.
  at: (recordingId: string, place: { text: string; startTime: number }) =>
    all.find(
      thread =>
        thread.recordingId === recordingId &&
        thread.text === place.text &&
        thread.startTime === place.startTime,
    ) ?? open(recordingId, place),
  add: (thread: RemarkThread, remark: Omit<Remark, 'time'>) =>
    void thread.remarks.push({ ...remark, time: stamp() }),
  // Opens nothing. The text check skips whole-recording threads, whose start of 0 could equal that
  // of a first sentence.
  countAt: (recordingId: string, startTime: number) =>
    all.find(thread => thread.recordingId === recordingId && thread.text && thread.startTime === startTime)
      ?.remarks.length ?? 0,
}
