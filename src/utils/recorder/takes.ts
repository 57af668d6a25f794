import { phoneFacts } from '@/platform/storage'
import { isSameOwner, type Owner, type RecorderState } from './machine'
import type { RecordingResult } from './types'

/** Who is signed in. The session tells it at start: a recording is never handed to the next person. */
export const recorderAccount = { id: () => '' }

interface Kept extends Owner {
  result: RecordingResult
}
interface Stored {
  /** What the device still holds. */
  take?: RecorderState['take']
  kept?: Kept[]
}

const key = 'recorderTakes'
const mostKept = 50
const stored = () => phoneFacts.get<Stored>(key) ?? {}

/** Recordings that their features have not fetched yet. They outlive a reload and a sign-out. */
export const takes = {
  atDevice: () => stored().take,
  setAtDevice: (take: RecorderState['take']) => phoneFacts.set(key, { ...stored(), take }),

  keep({ feature, account }: Owner, result: RecordingResult) {
    const { kept = [], take } = stored()
    const others = kept.filter(one => one.result.tempFilePath !== result.tempFilePath)
    phoneFacts.set(key, { take, kept: [...others, { feature, account, result }].slice(-mostKept) })
  },
  has: (owner: Owner) => (stored().kept ?? []).some(one => isSameOwner(one, owner)),
  /** The newest; it is the caller's then. */
  collect(owner: Owner): RecordingResult | undefined {
    const { kept = [], take } = stored()
    const newest = kept.findLast(one => isSameOwner(one, owner))
    if (newest) phoneFacts.set(key, { take, kept: kept.filter(one => one !== newest) })
    return newest?.result
  },
}
