import { inject, type InjectionKey, type Ref } from 'vue'
import type { DataCard } from '@/api/vureDir'
import { openPage } from '@/platform/pages'

/** The board's copy of a card. Only the fields of `DataCard` go back to the server. */
export interface BoardCard<Data = any> extends DataCard {
  resData?: Data
  /** Whether all or only some of its requests failed. */
  failed?: 'all' | 'part'
}

export interface CardProps<Data = any> {
  itemData: BoardCard<Data>
  index: number
}

export interface CardReload {
  /** New settings, which are also saved on the server. */
  configData?: string
  /** Keeps the totals and reloads only the list. */
  reuse?: boolean
}

/** What the board offers to its cards. */
export interface Board {
  nowScroll: Readonly<Ref<boolean>>
  cardClick(index: number, options?: CardReload): unknown
  clickPopItem(action: 'remove' | 'edit', index: number): unknown
}

export const boardKey: InjectionKey<Board> = Symbol('data-card board')
export const useBoard = () => inject(boardKey)!

export const openCardDetail = (page: string) => void openPage(`/qvapp-vuredir/cardDetail/${page}`)
