/** The stored review session: it outlives a reload and a sign-out, until it has been sent. */
import type { VorId } from '@/api/customerApi'
import { storage } from '@/platform/storage'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { pankeRuntimeId, pankeSessionKey as key } from '@/services/pankeRuntime'
import { isRecord } from '@/utils/looseFields'
import {
  resumed,
  type PankeSession,
  type PankeSessionDraft,
  type PankeVoiceRecordState,
  type Review,
} from './panke/review'

export interface PankeSessionCache {
  /** The id of the app run that wrote the record. */
  runtimeId: string
  userId: string
  vorId: VorId
  visitId: string
  pankeSession: PankeSession & { enabled: boolean; sessionId: string; sopId: string; voiceDuration: number }
  pankeSessionDraft: PankeSessionDraft
  knownLevel: string
  pankeVoiceRecordState: PankeVoiceRecordState
  earlierId?: string
  unanswered?: Review['unanswered']
  updatedAt: number
  /** Sessions of other people on this phone. */
  others?: PankeSessionCache[]
}

function readAll(): PankeSessionCache[] {
  const stored = storage.get<PankeSessionCache>(key)
  if (!isRecord(stored)) return []
  const { others = [], ...newest } = stored as PankeSessionCache
  return [newest, ...others]
}

function writeAll([newest, ...others]: PankeSessionCache[]) {
  if (newest) storage.set(key, others.length ? { ...newest, others } : newest)
  else storage.remove(key)
}

const signedIn = () => getLoginInfoSync().userinfo?.id ?? ''

export const readPankeSessionCache = (userId = signedIn()): PankeSessionCache | undefined =>
  readAll().find(cache => cache.userId === userId && cache.pankeSession?.status === 'running')

export function clearPankeSessionCache(userId = signedIn()): void {
  writeAll(readAll().filter(cache => cache.userId !== userId))
}

export function writePankeSessionCache(review: Review): void {
  const { userId, vorId, visitId, session, draft, knownLevel, voice, earlierId, unanswered } = review
  const cache = {
    runtimeId: pankeRuntimeId(),
    ...{ userId, vorId, visitId, knownLevel },
    // Only a running session is stored, so it has no record id yet.
    pankeSession: { enabled: true, sessionId: '', sopId: '', voiceDuration: 0, ...session },
    pankeSessionDraft: draft,
    pankeVoiceRecordState: voice,
    ...{ earlierId, unanswered },
    updatedAt: Date.now(),
  }
  writeAll([cache, ...readAll().filter(one => one.userId !== userId)])
}

/** The time in which the app was closed doesn't count for a review in writing. */
const sessionOf = ({ pankeSession: session, updatedAt }: PankeSessionCache) =>
  session.mode === 'voice' || session.leftAt ? session : resumed(session, updatedAt, Date.now())

export const reviewOf = (cache: PankeSessionCache): Review => ({
  userId: cache.userId,
  vorId: cache.vorId,
  visitId: cache.visitId,
  session: sessionOf(cache),
  draft: cache.pankeSessionDraft,
  knownLevel: cache.knownLevel,
  voice: cache.pankeVoiceRecordState,
  earlierId: cache.earlierId,
  unanswered: cache.unanswered,
})
