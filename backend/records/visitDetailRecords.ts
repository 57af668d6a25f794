/** One visit with its recordings and AI cards. */
import type { BadgeVisitDetail, CardContent, VisitAudio } from '@/qvapp-aicard/visitorDetail/api'
import { type Call, refuse } from '../server/service'
import { world } from '../world'
import { analysisModels } from '../world/models'
import type { Person } from '../world/people'
import type { Recording } from '../world/recordings'
import type { SpeechItem } from '../world/speechItems'
import type { Visit } from '../world/visits'
import { authorityOf, faceOf, phoneFor } from './customerRecords'
import { visitsOfRecording } from './recordingFiles'
import { talkNameOf, visitCard } from './recordingRecords'
import { speechTag } from './speechHitRecords'

/**
 * `knowsVisit` lets these visits through on both lines and others only outside the path it tests.
 */
export const isOfClinic = ({ estateId }: Visit) => estateId.startsWith('12')
/** The first badge line's service has every visit, that of the second line only those of the clinics. */
const knowsVisit = ({ request }: Call, visit: Visit) =>
  isOfClinic(visit) || !new URL(request.url).pathname.startsWith('/lunex-ai-voice/')

/** Those who received the visitor, and all who may see the customer. */
export function requireVisit(call: Call, id: unknown): Visit {
  const { user } = call
  const visit = world.visits.find(id)
  // A visit that this line's service doesn't have gets the same answer as one that doesn't exist.
  if (!visit || !knowsVisit(call, visit)) refuse('404', '来访单不存在')
  // Helpers count as well as the main receiver. For them the customer's authority isn't looked up;
  // anybody else needs one other than 'NONE'.
  const tookPart = [visit.userId, ...visit.helperIds].includes(user.id)
  if (!tookPart && authorityOf({ user }, world.customers.find(visit.vorId)!) === 'NONE')
    refuse('403', '暂无权限操作该来访单')
  return visit
}

export function saleUser(id: string) {
  // An unknown id still gives an object with that id, while name, avatar and phone are undefined.
  const person = world.people.find(id)
  return { id, name: person?.name, avatar: person?.avatar, phone: person?.phone }
}

/**
 * The current visit is left out of `otherVisitCount` by identity, so pass the stored object and
 * not a copy. A recording shared by three visits then counts 2.
 */
export const visitAudio = (recording: Recording, visit: Visit): VisitAudio => ({
  id: recording.id,
  name: talkNameOf(recording),
  hasValid: recording.talk === 'quiet' ? 0 : 1,
  status: recording.status,
  otherVisitCount: visitsOfRecording(recording).filter(one => one !== visit).length,
  user: saleUser(recording.userId),
  startTime: recording.startTime,
  endTime: recording.endTime,
  duration: recording.duration,
})

export const visitCards = [
  { cardId: 1, type: 'analyze', name: '销讲分析' },
  { cardId: 2, type: 'risk', name: '风控' },
  { cardId: 3, type: 'demand', name: '需求挖掘' },
  { cardId: 4, type: 'portrait', name: '客户画像' },
  { cardId: 5, type: 'label', name: '客户标签' },
  { cardId: 6, type: 'scene', name: '销讲动线' },
]

export function visitDetail(visit: Visit, user: Person) {
  const customer = world.customers.find(visit.vorId)!
  const recordings = world.recordings.ofVisit(visit.id)
  const has = (...states: number[]) => recordings.some(({ status }) => states.includes(status))
  // The first match wins: one recording in status 5 or 6 gives -1 whatever the others are, then
  // any in 1 to 3 gives 1. Statuses 4 and 2 together therefore report 1, although the cards below
  // already appear, as they need just one recording in status 4. Without recordings the result is
  // 0.
  const taskStatus = has(5, 6) ? -1 : has(1, 2, 3) ? 1 : has(4) ? 2 : 0
  // Taking part as a helper doesn't suffice here: changing the salespeople takes the main receiver
  // or a manager of the estate.
  const mayEdit = visit.userId === user.id || world.people.manages(user, visit.estateId)
  // The card is spread first so that the fields after it win where both have the same name.
  const facts = {
    ...visitCard(visit, user),
    id: visit.id,
    sourceTypeText: visit.isLive ? '自建' : '案场登记',
    thirdVisitId: visit.isLive ? '' : `LF${visit.id}`,
    majorSaleUser: saleUser(visit.userId),
    minorSaleUsers: visit.helperIds.map(saleUser),
    visitSpecial: Boolean(visit.special),
    serviceScore: customer.serviceScore,
  }
  const { aivoiceId: id, vorId, name, gender, aiIntentLevel: intentLevelAi } = customer
  const visitor = {
    id,
    vorId,
    name,
    gender,
    intentLevelAi,
    phone: phoneFor(customer, user),
    avatar: faceOf(customer),
  }
  // The task status is worked out for the whole visit, so its models all show the same one. It is
  // set on copies, which keeps it out of the shared model objects.
  return {
    visit: facts,
    customer: visitor,
    audios: recordings.map(recording => visitAudio(recording, visit)),
    cards: has(4) ? visitCards : [],
    models: analysisModels.ofVisit(visit).map(model => ({ ...model, taskStatus })),
    canEditMajorSale: mayEdit,
    canEditMinorSales: mayEdit,
  } satisfies BadgeVisitDetail
}

type Tag = ReturnType<typeof speechTag>
const said = (tags: Tag[]) => tags.filter(({ count }) => count)
/**
 * A fraction from 0 to 1; the length check prevents 0 / 0, which would be NaN. With 3 of 8 items
 * said, this gives 0.375 and `percent` gives 38.
 */
const share = (tags: Tag[]) => (tags.length ? said(tags).length / tags.length : 0)
const percent = (tags: Tag[]) => Math.round(100 * share(tags))

/**
 * Groups follow the first appearance of each dimension name, because a Set keeps insertion order.
 * The name doubles as the id, so equal names end up in one group.
 */
export const byDimension = (tags: Tag[]) =>
  [...new Set(tags.map(tag => tag.dimensionName))].map(dimensionName => {
    const speechTags = tags.filter(tag => tag.dimensionName === dimensionName)
    return { dimensionId: dimensionName, dimensionName, speechTags }
  })

/** The speech items of one category that were hit in these visits. Every visit gets the label model. */
export function foundTags(visits: Visit[], category: number) {
  const models = category === 4 ? analysisModels.all : visits.flatMap(visit => analysisModels.ofVisit(visit))
  // Several visits or models can lead to the same item; the Set keeps it once, by identity, and
  // its hits are then counted over all the recordings together. `ofModel` is passed without its
  // object, so it must not depend on `this`.
  const items = new Set(
    models.filter(model => model.modelCategory === category).flatMap(world.speechItems.ofModel),
  )
  const recordings = visits.flatMap(visit => world.recordings.ofVisit(visit.id))
  // Items without a hit are dropped, so an empty result means that nothing was said, or that no
  // model has this category.
  return said([...items].map(item => speechTag(item, recordings)))
}

/** Where in the sales office each group of speech items belongs. */
const scenes: { id: string; sceneName: string; areas: Record<string, string[]> }[] = [
  {
    id: '1',
    sceneName: '首访动线',
    areas: { 区位图: ['区位交通'], 沙盘区: ['小区配套', '基本情况'], 样板间: ['样板间'] },
  },
  { id: '2', sceneName: '复访动线', areas: { 样板间: ['家庭成员', '居住品质'], 洽谈区: ['购买力'] } },
]

function sceneContent(tagOf: (item: SpeechItem) => Tag, sceneId?: string): CardContent {
  // An unknown or missing scene id falls back to the first scene.
  const { areas } = scenes.find(({ id }) => id === sceneId) ?? scenes[0]
  const area = Object.entries(areas).map(([areaName, groups]) => {
    // Items are picked by group from all speech items, whatever models the visit has. Those not
    // said stay in, since the area's rate needs the full number.
    const tags = world.speechItems.all.filter(({ group }) => groups.includes(group)).map(tagOf)
    // A single item's rate is all or nothing, 100 or 0, while the area's is a share: 2 of 5 items
    // said give 40.
    const dimension = byDimension(tags).map(({ dimensionId, speechTags }) => ({
      dimensionId,
      speech: speechTags.map(({ speechId, speechName, count }) => ({
        speechId,
        speechName,
        execRate: count ? 100 : 0,
        ifHaveRange: count > 0,
      })),
    }))
    return { areaId: areaName, areaName, execRate: percent(tags), dimension }
  })
  // The scene list names every scene to choose from, but the dimensions and areas are those of the
  // chosen one.
  return {
    scenes: scenes.map(({ id, sceneName }) => ({ id, sceneName })),
    dimensions: Object.values(areas)
      .flat()
      .map(name => ({ dimensionId: name, dimensionName: name })),
    area,
  }
}

export function cardContent(
  visit: Visit,
  type: string,
  { modelId, sceneId }: Record<string, string>,
): CardContent {
  const tagOf = (item: SpeechItem) => speechTag(item, world.recordings.ofVisit(visit.id))
  // Each early return fills only the fields of its own card. A type that matches none of them,
  // such as 'analyze', goes on to the analysis at the end.
  if (type === 'risk') return { tags: foundTags([visit], 3) }
  if (type === 'portrait') return { dimensionTags: byDimension(foundTags([visit], 4)) }
  if (type === 'label') return { labels: byDimension(foundTags([visit], 4)) }
  if (type === 'scene') return sceneContent(tagOf, sceneId)
  if (type === 'demand') {
    const tags = foundTags([visit], 2)
    return { tags, match: tags.length }
  }
  const models = analysisModels.ofVisit(visit).filter(({ modelCategory }) => modelCategory === 1)
  // An id that isn't among the visit's models of category 1 falls back to the first of them. If
  // there are none, `modelId` is undefined, the lists are empty and the rate is 0.
  const model = models.find(({ id }) => id === modelId) ?? models[0]
  const speechTags = model ? world.speechItems.ofModel(model).map(tagOf) : []
  // Unsaid items are kept here, unlike in `foundTags`. Note the two scales: with 1 of 4 items
  // said, a group's `rate` is 0.25, while an overall `compRate` would be 25.
  const dimensionReaches = byDimension(speechTags).map(group => ({
    id: group.dimensionId,
    name: group.dimensionName,
    count: said(group.speechTags).length,
    rate: share(group.speechTags),
  }))
  return { modelId: model?.id, models, speechTags, dimensionReaches, compRate: percent(speechTags) }
}
