/**
 * The sample project: one world that all services share, so that the customer in a list is the one in
 * the recording and in the chat. It is made anew at each start, around today and always the same.
 *
 *   world.people.find(id), .consultants(estateId), .manages(person, estateId)
 *   world.customers.seenBy(user.id, session.estateId), .find(vorId), .byAivoice(id), .byPanke(id), .byOpp(id), .add(estateId, {...})
 *   world.visits.ofCustomer(vorId), .ofEstate(estateId), .find(id), .byReception(virtuallyVisitId)
 *   world.virtualVisits.running(userId, estateId), .start(...), .end(reception): badge receptions, matched to a visit or not
 *   world.recordings.find(id), .ofEstate(estateId), .ofVisit(visitId), .lines(recording), .add({...})
 *   world.shares.find(id), .byToken(token), .add({...}): passages of recordings shared as cases, and summaries
 *   world.receptions.of(visit), .pieces(reception): what the badge sends while somebody is received, minute by minute
 *   world.remarks.of(recordingId): comments on its sentences; world.speechItems.hits(recording, item): what models find
 *   world.follows.ofCustomer(customer): calls and chats; world.groups.of(user, estateId): the user's customer groups
 *   world.devices.ofUser(user.id): the badge that the person wears; the simulated phone has the same devices
 *   world.templates; world.summaries.of(bizId): what the AI has written of a recording or a customer, by template
 *   world.sales: stages, clues, reports, desk visits, houses and deals of the sales module (see sales/index.ts)
 *   world.talks.get(name): what is said, with the times of the sentences, and what the AI makes of it
 *
 * Everything is a plain record: change it and all services see it. A kind of data is one file here;
 * add yours, and a line to `world` below. Records that belong to a customer also need a `customers.onMerge`. `stories.ts` has the customers that show each state.
 *
 * Ids of each kind begin differently, so that a mix-up fails at once. Eight digits: 1 `vorId`, then the
 * same customer as 2 of the badge service, 3 of the review, 4 `oppId` and 5 `cusId` of the second module.
 * Longer: 6 visits, 7 recordings (78 their shares), 8 badge receptions; 41 templates, 42 summaries, 43 pieces of receptions. Four digits: 11.. and 12.. projects, 15.. teams, 9... people;
 * the second module calls people 89... (user) and 79... (consultant), projects 51.. and 52...
 */
import { customers } from './customers'
import { devices } from './devices'
import { follows } from './follows'
import { groups } from './groups'
import * as organisation from './organisation'
import { people } from './people'
import './oddRecordings'
import { library } from './library'
import { receptions } from './receptions'
import { recordings } from './recordings'
import { remarks } from './remarks'
import { reviews } from './reviews'
import { sales } from './sales'
import { shares } from './shares'
import { speechItems } from './speechItems'
import { summaries } from './summaries'
import { talks } from './talks'
import { templateKinds, templates } from './templates'
import { virtualVisits } from './virtualVisits'
import { visits } from './visits'

export const world = {
  ...organisation,
  people,
  customers,
  visits,
  virtualVisits,
  follows,
  groups,
  receptions,
  recordings,
  remarks,
  reviews,
  library,
  sales,
  shares,
  speechItems,
  summaries,
  talks,
  templates,
  templateKinds,
  devices,
}

export type World = typeof world
