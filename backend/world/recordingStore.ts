/** Storage for `recordings` and `visits`, which both create recordings. Services use `recordings`. */
import { devices } from './devices'
import type { Recording, RecordingSketch } from './recordings'
import { talks } from './talks'
import { later } from './time'

/**
 * Ids are counted from the size of this map, the first being 790000001, so taking an entry out
 * would make a later id repeat.
 */
export const recordingsById = new Map<string, Recording>()

export function storeRecording(sketch: RecordingSketch): Recording {
  const talk = sketch.talk && talks.get(sketch.talk)
  const duration = sketch.duration ?? talk?.duration ?? 0
  // The sketch overrides the defaults above it. `duration` comes last, so a sketch that carries it
  // as undefined still gets the talk's length, or 0 without a talk.
  const recording: Recording = {
    id: `79${String(recordingsById.size + 1).padStart(7, '0')}`,
    vorId: '',
    visitId: '',
    name: `录音_${sketch.startTime}`,
    endTime: later(sketch.startTime, duration),
    status: 4,
    fileId: talk?.fileId ?? '',
    deviceName: '智能工牌',
    sn: devices.ofUser(sketch.userId)?.sn ?? '',
    ...sketch,
    duration,
  }
  recordingsById.set(recording.id, recording)
  return recording
}
