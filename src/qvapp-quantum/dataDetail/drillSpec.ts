/** What one page of the drill-down frame defines for itself. */
import type { QuantumRequestName } from '../api/quantumApi'
import type { CardConfig } from '../utils/condition'
import type { PeriodColumn } from '../utils/detail'
import type { CardFigures } from './components/FigureCard.vue'
import type { Tab } from './enum'
import type { DetailScope } from './useDetailScope'

export interface DrillCard extends CardFigures {
  /** A tap sets this field of the selection to `value`. A card without one only informs. */
  field?: string
  value?: string | number
  /** The row that the card stands in. */
  row: 'large' | 'middle' | 'wechat'
}

/** One card, or with `conditions` a block of one card per indicator. */
export interface DrillTeam extends CardFigures {
  teamId?: string
  userIds?: string[]
  conditions?: DrillCard[]
}

interface Selection {
  teamObj: DrillTeam
  /** Always empty: a tapped staff member narrows only the list that opens. */
  userId: ''
  [field: string]: any
}

export interface DrillState {
  scope: DetailScope
  cardParams: Selection
}

export interface DrillTap extends DrillState {
  /** Absent for a tap on the strip. */
  tappedUserId?: string
  /** The consultants behind the tap: the staff member, the chosen team, or else everybody. */
  userIds: string[]
}

/** A label and the figure after it. */
export type Fact = [label: string, figure?: string | number]
export type StaffRow = Record<string, any>

export interface DrillSpec {
  /** Pages that the staff centre doesn't open. */
  ignoresQuery?: boolean
  normalize?(config: CardConfig): CardConfig
  /** Tabs over `config.dimension`. */
  tabs?: Tab[]
  refuseTab?(id: string, config: CardConfig): string | undefined
  /** Both tabs' cards come with one response, so a tab change only reloads strip and staff. */
  shownCards?(cards: DrillCard[], state: DrillState): DrillCard[]
  /** The page's own fields of a fresh selection. */
  reset(scope: DetailScope): object
  /** The request fields that stand for the selection. */
  params(state: DrillState): object

  /** The placeholders while the cards and the teams load. */
  skeleton: { large: number; middle: number; teams: number }
  loadCards(state: DrillState): Promise<DrillCard[]>
  /** There is a card for each indicator of the card settings, whatever the server answers. */
  cardsFromSettings?: boolean
  /** The card that is selected once the cards are in; the first one by default. */
  firstCard?(cards: DrillCard[], state: DrillState, query: Record<string, string>): DrillCard | undefined
  /** Writes a card's choice into the selection, where that takes more than setting its field. */
  choose?(card: DrillCard, state: DrillState): void
  /** Reloads the WeChat cards for a newly chosen card of another row. */
  loadWechatCards?(state: DrillState): Promise<DrillCard[]>

  /** The cards are indicators: every team has a card for each, and a choice doesn't reload the teams. */
  hasIndicators?: boolean
  /** Strip and staff responses hold all indicators, so only another team needs a request. */
  holdsAllIndicators?: boolean
  teams: {
    name: QuantumRequestName
    read(data: any, state: DrillState): DrillTeam[]
    params?(state: DrillState): object
    isAbortable?: boolean
    isHidden?(state: DrillState): boolean
  }
  strip: {
    name: QuantumRequestName
    title(state: DrillState): string
    /** What stands left and right of a slash in the columns' labels. */
    caption?: string
    column(item: PeriodColumn, state: DrillState): { count?: number; label?: string }
  }
  staff: {
    name: QuantumRequestName
    rows(data: any, state: DrillState): StaffRow[] | null | undefined
    /** The field that sets the length of a row's bar. */
    figure: string
    facts(row: StaffRow, state: DrillState): Fact[]
    /** Tabs for best or worst first, sent as `config.dimension`. */
    isRanked?: boolean
  }
  /** Opens the records behind a figure, or returns the text of the refusal. */
  drill?(tap: DrillTap): string | void
}
