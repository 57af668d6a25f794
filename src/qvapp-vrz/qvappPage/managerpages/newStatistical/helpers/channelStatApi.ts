/*
 * Builds the request functions for the channel figures: each name becomes a dashed POST path, so
 * `peopleIdentityRank` goes to `channel/people-identity-rank`.
 */
import { statEndpoints } from './saleManagerStatApi'

export const channelStatApi = statEndpoints('channel', [
  'statistics',
  'rank',
  'peopleIdentityRank',
  'agencyRank',
  'selfTeamRank',
  'peopleAgentRank',
  'agencyPersonnelRank',
  'selfAgentRank',
  'cycleStatistics',
  'peopleCycleStatistics',
  'agencyCycleStatistics',
  'selfCycleStatistics',
  'reportFunnel',
  'visitFunnel',
])
