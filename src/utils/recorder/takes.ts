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
const grace = 2000
const stored = () => phoneFacts.get<Stored>(key) ?? {}
const pathOf = ({ result }: Kept) => result.tempFilePath
/** Their listeners have them. */
const handedOver = new Set<unknown>()
const waitingFor = (owner: Owner) =>
  (stored().kept ?? []).filter(one => isSameOwner(one, owner) && !handedOver.has(pathOf(one)))
const drop = (dropped: Kept) => {
  const { kept = [], take } = stored()
  phoneFacts.set(key, { take, kept: kept.filter(one => pathOf(one) !== pathOf(dropped)) })
}

/** Recordings that their features have not fetched yet. They outlive a reload and a sign-out. */
export const takes = {
  atDevice: () => stored().take,
  setAtDevice: (take: RecorderState['take']) => phoneFacts.set(key, { ...stored(), take }),

  keep({ feature, account, recordingId }: Owner, result: RecordingResult) {
    const { kept = [], take } = stored()
    const others = kept.filter(one => pathOf(one) !== result.tempFilePath)
    const added = { feature, account, result: { ...result, recordingId } }
    phoneFacts.set(key, { take, kept: [...others, added].slice(-mostKept) })
  },
  /** Until its listener has noted the file: only a reload within that moment finds it here. */
  keepBriefly(owner: Owner, result: RecordingResult) {
    handedOver.add(result.tempFilePath)
    takes.keep(owner, result)
    setTimeout(drop, grace, { ...owner, result })
  },
  has: (owner: Owner) => waitingFor(owner).length > 0,
  collectAll: (owner: Owner): RecordingResult[] =>
    waitingFor(owner).map(kept => {
      drop(kept)
      return kept.result
    }),
  /** The newest; it is the caller's then. */
  collect(owner: Owner): RecordingResult | undefined {
    const newest = waitingFor(owner).at(-1)
    if (newest) drop(newest)
    return newest?.result
  },
}
