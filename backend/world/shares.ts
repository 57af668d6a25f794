import { randomUUID } from 'node:crypto'
import { stamp } from './time'

/** A passage of a recording that somebody has shared as a case. */
export interface Share {
  id: string
  recordingId: string
  userId: string
  remark: string
  beginTime: number
  endTime: number
  /** JSON text {shareSummaryId} */
  shareConfig: string
  /** Opens it to people without a login. */
  token: string
  views: number
  listens: number
  createTime: string
  /** The colleagues it was sent to. */
  toUserIds: string[]
  /** One user id for each view and each listen of a colleague; the rest are outside visitors. */
  viewedBy: string[]
  listenedBy: string[]
}
/** What the link to chosen summaries stands for. */
export interface SummaryShare {
  token: string
  bizId: string
  tenantId: string
  estateId: string
  userId: string
}

const all = new Map<string, Share>()
const summaries = new Map<string, SummaryShare>()

export const shares = {
  add(share: Pick<Share, 'recordingId' | 'userId'> & Partial<Share>): Share {
    const made: Share = {
      id: `78${String(all.size + 1).padStart(7, '0')}`,
      remark: '',
      beginTime: 0,
      endTime: 0,
      shareConfig: '',
      token: randomUUID(),
      views: 0,
      listens: 0,
      createTime: stamp(),
      toUserIds: [],
      viewedBy: [],
      listenedBy: [],
      ...share,
    }
    all.set(made.id, made)
    return made
  },
  all: () => [...all.values()],
  find: (id: unknown) => all.get(String(id)),
  byToken: (token: unknown) => [...all.values()].find(share => share.token === token),
  ofRecording: (id: string) => [...all.values()].filter(({ recordingId }) => recordingId === id),

  addSummaries(share: Omit<SummaryShare, 'token'> & { token?: string }): SummaryShare {
    const made = { token: randomUUID(), ...share }
    summaries.set(made.token, made)
    return made
  },
  summariesByToken: (token: unknown) => summaries.get(String(token)),
  hasSummariesOf: (bizId: string) => [...summaries.values()].some(share => share.bizId === bizId),
}
