/** What the journey stage shares with its panels. */
import { inject, onScopeDispose, provide, type InjectionKey } from 'vue'
import type { CommunicationUser } from '@/api/communicationApi'
import type { CustomerRecord } from '@/api/customerApi'
import type { LoadState } from '@/composables/useLoad'
import type { TrackVisitDetail } from '../utils/trackBizType'
import type { CustomerTrack } from './tracks'

export interface IntentInfo {
  intentLevel?: string
  /** The level waits for the consultant's confirmation. */
  confirm?: boolean
  vorId?: string
}

/** Each panel is mounted for one track, so no figure outlives its track. */
export interface PanelProps {
  track: CustomerTrack
}

export interface SummaryControls {
  refreshSummary(): unknown
  deleteCurrentSummaryTab(): unknown
}

export interface Stage {
  readonly userInfo: CommunicationUser
  readonly userLoading: boolean
  readonly userFailed: boolean
  retryUser(): unknown
  readonly visit: LoadState<TrackVisitDetail>
  readonly visitDetail: TrackVisitDetail
  readonly intentInfo: IntentInfo
  /** The badge reception of the active track. */
  readonly virtualId: string
  /** That reception is running now. */
  readonly isLive: boolean
  readonly showRealTimeModules: boolean
  analysisRange: 'pending' | 'empty' | 'inside'
  /** From the customer's record; undefined unless the active track is the last visit. */
  readonly lastReceptionState?: CustomerRecord['aiVoiceStatus']
  summaries?: SummaryControls
}

type Refresh = () => unknown
const stageKey: InjectionKey<Stage> = Symbol('journey stage')
const refreshKey: InjectionKey<Set<Refresh>> = Symbol('journey cards')

export function provideStage(stage: Stage) {
  const refreshers = new Set<Refresh>()
  provide(stageKey, stage)
  provide(refreshKey, refreshers)
  return { refreshCards: () => Promise.all([...refreshers].map(refresh => refresh())) }
}

export const useStage = () => inject(stageKey)!

/** Runs when the stage refreshes the cards of the track that stays on screen. */
export function onRefreshCards(refresh: Refresh) {
  const refreshers = inject(refreshKey)!
  refreshers.add(refresh)
  onScopeDispose(() => refreshers.delete(refresh))
}
