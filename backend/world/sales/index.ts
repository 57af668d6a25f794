/**
 * The sales module's part of the sample project, reached as `world.sales`. Every function takes the app's own
 * project and person ids (`session.estateId`, `user.id`); requests and responses carry `moduleId` and `saleId`.
 * States and figures are derived from the records, never stored twice.
 *
 * Ids begin with 44 reports, 45 desk visits, 46 clues, 47 houses, 48 deals, 49 applications, 54 brokers,
 * 55 joint groups and 56 buildings. The catalogue uses four digits from 6001.
 */
import { customers } from '../customers'
import { agents, channelTeams } from './agents'
import * as catalogue from './catalogue'
import { deals } from './deals'
import { deskVisits } from './deskVisits'
import { estateClues } from './estateClues'
import { houses } from './houses'
import { jointGroups } from './jointGroups'
import { opportunities } from './opportunities'
import { reports } from './reports'

export const sales = {
  ...catalogue,
  opportunities,
  jointGroups,
  estateClues,
  agents,
  channelTeams,
  reports,
  deskVisits,
  houses,
  deals,
}

customers.onMerge((from, into) => {
  for (const { ofEstate } of [reports, estateClues, deskVisits])
    for (const record of ofEstate(from.estateId)) if (record.customer === from) record.customer = into
})
