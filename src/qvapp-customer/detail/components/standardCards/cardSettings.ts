/** The settings of the cards behind "更多". */
import type { DetailCardCfg } from '@/api/detailCardApi'
import { parseCardCustomParams } from '@/qv-base/utils/config-resolver'
import { crmLogo } from '@/utils/pictures'
import { cardValues, type CustomerIds } from '../../cardVisibility'

type Params = Record<string, any>

export interface CardConfig {
  type: string
  title?: string
  description?: string
  icon?: string
  dataUrl?: string
  showType?: number
  scene?: string
  isThird?: boolean
  params: Params
  /** The card as configured on the server. */
  rawData?: DetailCardCfg
}

/** What a card is handed. */
export interface MergedCardConfig extends Partial<Omit<CardConfig, 'params'>> {
  type: string
  params: Params
  appIcon?: string
  showHeader?: boolean
  collapse?: { enabled: boolean; height: number; expandText: string; collapseText: string }
}

/** `eventType` "more": show the customer in the second module. */
export interface CardEvent {
  cardType?: string
  eventType?: string
  type?: string
  data?: Params
}

/** What every card takes. */
export interface CardProps {
  /** The records lie in `data`. */
  cardData?: { data?: any }
  cardConfig?: Partial<MergedCardConfig>
  loading?: boolean
  error?: string | null
}

type Defaults = Omit<MergedCardConfig, 'type' | 'params'> & { defaultParams: Params }
const defaultsOf = (title: string): Defaults => ({
  title,
  defaultParams: {},
  appIcon: crmLogo,
  showHeader: true,
  collapse: { enabled: true, height: 200, expandText: '查看全部', collapseText: '收起' },
})

export const cardDefaultConfigs: Record<string, Defaults> = {
  vrz_cus_trajectory: defaultsOf('客户旅程'),
  vrz_cus_transaction: defaultsOf('成交信息'),
  vrz_cus_payment_collection: defaultsOf('回款情况'),
}

export function mergeCardConfig(type: string, overrides: Partial<CardConfig> = {}): MergedCardConfig {
  const { defaultParams, ...settings }: Defaults = cardDefaultConfigs[type] ?? {
    title: type,
    defaultParams: {},
    showHeader: true,
  }
  // A title that the project left empty does not hide the card's own.
  const title = overrides.title || settings.title
  return { type, ...settings, ...overrides, title, params: { ...defaultParams, ...overrides.params } }
}

export const toCardConfig = (card: DetailCardCfg, ids: CustomerIds): CardConfig => ({
  type: card.cardId || card.id,
  title: card.cardName,
  description: card.cardDesc,
  icon: card.icon,
  dataUrl: card.dataUrl,
  showType: card.showType,
  scene: card.scene,
  isThird: card.isThird,
  params: parseCardCustomParams(card.customParams, cardValues(ids)) ?? {},
  rawData: card,
})
