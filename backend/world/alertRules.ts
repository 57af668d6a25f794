/*
 * Decides whether a reception is watched automatically, using the strategy chosen for its estate.
 * Rules are kept in memory per estate and created from a default on first use. isWatched looks up
 * the estate's strategy by id and asks it about the ordinal of the visit.
 */
import type { Reception } from './receptions'
import { dayAt } from './time'

/** Whom the AI receptionist of a project watches by itself; others are analysed when somebody asks for it. */
export const strategies = [
  { strategyTemplateId: '44001', strategyTemplateName: '全部到访客户', watches: () => true },
  {
    strategyTemplateId: '44002',
    strategyTemplateName: '首访客户',
    // Ordinals count from 1, so this and the next strategy split the visits between them.
    watches: (ordinal: number) => ordinal === 1,
  },
  {
    strategyTemplateId: '44003',
    strategyTemplateName: '复访客户',
    watches: (ordinal: number) => ordinal > 1,
  },
]

const byManager = { by: '沈岚', at: dayAt(-3, '18:20') }
/**
 * New estates start with strategy 44002, which watches first visits only.
 */
const first = { strategy: '44002', strategyBy: byManager, seconds: 60, secondsBy: byManager }
const byEstate = new Map<string, typeof first>()

export function rulesOf(estateId: string) {
  // The copy is shallow: each estate has its own strategy and seconds, but byManager is shared.
  // Replace strategyBy or secondsBy as a whole; changing a field inside would show in other
  // estates.
  if (!byEstate.has(estateId)) byEstate.set(estateId, { ...first })
  // Returns the stored object itself, so a change made by the caller stays in force for the
  // estate.
  return byEstate.get(estateId)!
}

/**
 * The stored strategy must be one of the ids above; with any other, find gives undefined and this
 * throws.
 */
export const isWatched = ({ visit }: Reception) =>
  strategies
    .find(({ strategyTemplateId }) => strategyTemplateId === rulesOf(visit.estateId).strategy)!
    .watches(visit.ordinal)
