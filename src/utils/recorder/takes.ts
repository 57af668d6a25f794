import { removeFile } from '@/platform/files'
import { reportError } from '@/platform/log'
import { phoneFacts } from '@/platform/storage'
import { isSameOwner, type Owner, type RecorderState } from './machine'
import type { RecordingResult } from './types'

interface Kept extends Owner {
  result: RecordingResult
}
interface Stored {
  /** What the device still holds. */
  take?: RecorderState['take']
  /** What the device has not handed over in time. */
  owed?: Owner[]
  kept?: Kept[]
  /** Paths of released files: a device may hand over its last file again. */
  released?: unknown[]
}

const key = 'recorderTakes'
const mostReleased = 50
const stored = () => phoneFacts.get<Stored>(key) ?? {}
const change = (changes: Stored) => phoneFacts.set(key, { ...stored(), ...changes })
const pathOf = ({ result }: Kept) => result.tempFilePath
/** Paths that features were given since the app's launch. */
const handedOver = new Set<unknown>()
const keptFor = (owner: Owner, isHandedOver: boolean) =>
  (stored().kept ?? []).filter(one => isSameOwner(one, owner) && handedOver.has(pathOf(one)) === isHandedOver)
const handOver = (kept: Kept) => {
  handedOver.add(pathOf(kept))
  return kept.result
}

export function deleteFile(path: unknown) {
  if (path)
    removeFile(path as string).catch(thrown => reportError('The recording could not be deleted', thrown))
}

/** Recorded files until their features release them. They outlive a reload and a sign-out. */
export const recordedFiles = {
  atDevice: () => stored().take,
  setAtDevice: (take: RecorderState['take']) => change({ take }),

  owed: () => stored().owed ?? [],
  /** Without a path, a device no longer finds them after a reload. */
  setOwed: (owed: Owner[]) => change({ owed: owed.filter(({ filePath }) => filePath) }),

  isKnown(path: unknown): boolean {
    const { kept = [], released = [] } = stored()
    return released.includes(path) || kept.some(one => pathOf(one) === path)
  },
  keep({ feature, account, recordingId }: Owner, result: RecordingResult, isHandedOver = false) {
    const added = { feature, account, result: { ...result, recordingId } }
    if (isHandedOver) handOver(added)
    change({ kept: [...(stored().kept ?? []), added] })
  },
  has: (owner: Owner) => keptFor(owner, false).length > 0,
  collectAll: (owner: Owner): RecordingResult[] => keptFor(owner, false).map(handOver),
  /** The newest. */
  collect(owner: Owner): RecordingResult | undefined {
    const newest = keptFor(owner, false).at(-1)
    return newest && handOver(newest)
  },
  /** For the next `collect`. */
  putBack: (path: unknown) => handedOver.delete(path),
  /** What the feature was given and has not released. */
  inUse: (owner: Owner) => keptFor(owner, true).map(pathOf),
  /** The feature has noted the file itself or no longer needs it. Until then a reload hands it over again. */
  release(path: unknown): void {
    const { kept = [], released = [] } = stored()
    if (!kept.some(one => pathOf(one) === path)) return
    change({
      kept: kept.filter(one => pathOf(one) !== path),
      released: [...released, path].slice(-mostReleased),
    })
  },
}
