/** The contract between the board and its cards. */
import type { InjectionKey, Ref } from 'vue'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import type { QuantumAnswers } from '../api/answers'

export interface BoardCard {
  templateCardId?: string
  cardInfoId: string
  type: string
  name: string
  /** The display settings as JSON text. */
  config?: string
  hasUse?: boolean
  rank?: number
  /** Client side: absent or null until the card has loaded. */
  resData?: any
  /** Client side: a request failed, and `resData` holds only what came before it. */
  loadFailed?: boolean
}

export interface BoardCardGroup<Card = BoardCard> {
  groupId: string
  name: string
  rank?: number
  cardInfoList: Card[]
}

export interface BoardCardRequest {
  dateType: string
  timeType: string
  tenantId?: string
  estateId?: string
  config?: string
  startTime: string
  endTime: string
  customerParam: QuantumTempCondition | null
}

/** New settings, and the tab inside the card to load. */
export interface CardPatch {
  config?: string
  visitType?: string
  dimension?: string
  /** Reuses `dimensions` instead of requesting them. */
  upList?: boolean
  dimensionId?: string
  dimensions?: QuantumAnswers['hotWordsDimensionList']
}

export type CardAction = 'edit' | 'remove'

export interface CardProps {
  itemData: BoardCard
  index: number
}

/** True while the board scrolls. Injected, because a prop would render every card again at each scroll. */
export const nowScrollKey: InjectionKey<Readonly<Ref<boolean>>> = Symbol('nowScroll')

export interface CardEvents {
  cardClick: [type: string, index: number, reloadOnly: boolean, patch?: CardPatch]
  clickPopItem: [action: CardAction, index: number, type: string]
  getScrollStatus: [isOpen: boolean]
  openPortrayal: []
}
