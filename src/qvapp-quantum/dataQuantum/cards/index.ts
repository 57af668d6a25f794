/*
 * Chooses the component that draws a card from the card's `type`. Two tables of card descriptions
 * are expanded so that the types in one table share one component, and the remaining types are
 * listed by hand. A card that is not in use, or whose type has no loader, gets the not-open card
 * before the table is read, so a new type needs an entry both here and in the loaders.
 */
import type { Component } from 'vue'
import type { BoardCard } from '../card'
import { isLoadable } from '../loaders'
import betaUsageData from './BetaUsageCard.vue'
import buycustotal from './DealCard.vue'
import followData from './FollowCard.vue'
import custotal from './IntentCard.vue'
import LunexRanking from './LunexRanking.vue'
import LunexVisit from './LunexVisit.vue'
import MetricCard from './MetricCard.vue'
import { metricCards } from './metricCards'
import ModelScoreCard from './ModelScoreCard.vue'
import notOpenCard from './NotOpenCard.vue'
import portraitData from './PortraitCard.vue'
import { rankingCards } from './rankingCards'
import attentionData from './ResistanceCard.vue'
import riskWarning from './RiskWarningCard.vue'
import SalesHotWord from './SalesHotWord.vue'
import specialVisitData from './SpecialVisitCard.vue'
import SpeechRankCard from './SpeechRankCard.vue'
import StaffRankCard from './StaffRankCard.vue'
import usageData from './UsageCard.vue'
import visitTotal from './VisitCard.vue'
import visitTime from './VisitTimeCard.vue'

/**
 * `family(metricCards, MetricCard)`, for example, maps `lunex_panke`, `lunex_deal` and the other
 * keys of that table to `MetricCard`, so a type added there needs no line below.
 */
const family = (table: object, component: Component) =>
  Object.fromEntries(Object.keys(table).map(type => [type, component]))

const components: Record<string, Component> = {
  ...family(metricCards, MetricCard),
  ...family(rankingCards, LunexRanking),
  deal: buycustotal,
  intent: custotal,
  usage: usageData,
  beta_usage: betaUsageData,
  sales_speech: ModelScoreCard,
  demand_speech: ModelScoreCard,
  communication_performance: ModelScoreCard,
  follow: followData,
  focus: attentionData,
  portrait_insight: portraitData,
  visit: visitTotal,
  receiption_time: visitTime,
  lunex_visit: LunexVisit,
  work_performance: StaffRankCard,
  work_quality: StaffRankCard,
  special_visit: specialVisitData,
  demand: SpeechRankCard,
  selling_point: SpeechRankCard,
  risk_warning: riskWarning,
  sales_hot_word: SalesHotWord,
}

/**
 * The `Record` type does not make the compiler demand an entry for each loader; a loadable type
 * without one yields undefined.
 */
export const componentOf = (card: BoardCard) => (isLoadable(card) ? components[card.type] : notOpenCard)
