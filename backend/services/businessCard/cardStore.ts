/** Each person's business card in a project, and who looked at it. */
import type {
  BusinessCard,
  CardExchange,
  CardFile,
  ShareRecordBody,
} from '../../../src/pages/selfCard/cardApi'
import { keep } from '#backend/server/kept'
import { world } from '#backend/world'
import { roleNames, type Person } from '#backend/world/people'
import { chance } from '#backend/world/random'
import { hour, later, minute, msOf, stamp } from '#backend/world/time'

/**
 * One person who opened the card, with their questions and an optional rating. Visitors built from
 * customers reuse the customer's id, and none is kept without at least one view.
 */
export interface Visitor {
  id: string
  name: string
  phone: string
  avatar: string
  /** When the card was opened, oldest first. */
  views: string[]
  chats: (CardExchange & { time: string })[]
  rating?: { score: number; comment: string }
}
/**
 * The public card plus what its holder works with: files, sending lists and visitors.
 */
export interface StoredCard extends BusinessCard {
  cardId: string
  projectMaterialFiles: CardFile[]
  cardFiles: CardFile[]
  /** The two lists of the sending page. */
  sendFiles: [CardFile[], CardFile[]]
  visitors: Visitor[]
}

/**
 * Keyed by cardId, the project's id followed by the person's, as put together in cardOf.
 */
export const cards = keep('business cards', () => new Map<string, StoredCard>())
export const shares = keep(
  'business card shares',
  () => new Map<string, ShareRecordBody & { cardId: string }>(),
)

/**
 * The three samples differ in shape: the first has its thought in a separate field, the second
 * carries it inside the content in think tags, and the third has none. visitorsOf takes them from
 * the start, so the first is used most; stranger takes the last two.
 */
const exchanges = [
  {
    question: '118㎡的三房朝向怎么样？',
    thought: '客户关心朝向，户型手册里有采光说明，先答朝向再补充得房率。',
    content: '118㎡ 为**南北通透**的三房两卫：\n\n1. 客厅和两间卧室朝南\n2. 得房率约 82%',
    duration: 3200,
  },
  {
    question: '附近有哪些学校？',
    content:
      '<think>学区以教育部门的公示为准，回答时需要说明。</think>一公里内有一所九年一贯制学校，具体学区以当年公示为准。',
  },
  { question: '首付可以分期吗？', content: '可以。首付分期的期数与优惠，建议到案场与置业顾问确认。' },
]
/**
 * One entry is empty, for a visitor who gives a score without writing anything.
 */
const comments = [
  '讲解很清楚，资料也很全。',
  '回复及时，户型推荐很合适。',
  '',
  '很有耐心，帮我们算了两种贷款方案。',
]

/** About every third customer of the holder has opened the card since the last visit. */
function visitorsOf(person: Person, estateId: string): Visitor[] {
  const past = (time: string) => msOf(time) < Date.now()
  // The holder's customers with a visit are selected first, and every third of those is kept. The
  // index used below is the position among the kept ones.
  return world.customers
    .ofEstate(estateId)
    .filter(one => one.consultantId === person.id && one.lastVisitTime)
    .filter((_, index) => index % 3 === 0)
    .map((customer, index): Visitor => {
      const luck = chance(Number(customer.vorId) + 24)
      // The two foremost visitors opened the card one and two minutes before the data is built, so
      // there is fresh activity to show. For the others the first view comes two hours after their
      // last visit.
      const first =
        index < 2 ? stamp(Date.now() - (index + 1) * minute) : later(customer.lastVisitTime, 2 * hour)
      // Views lie 30 hours apart and future ones are dropped. If the first was 50 hours ago and
      // four are drawn, those at 0 and 30 hours remain and those at 60 and 90 go. A customer whose
      // visit is under two hours old can end up with none and is removed at the end.
      const views = Array.from({ length: luck.between(1, 4) }, (_, at) =>
        later(first, at * 30 * hour),
      ).filter(past)
      // Visitors at odd positions asked nothing. Positions 0, 2 and 4 get three, one and two
      // exchanges.
      const asked = index % 2 ? [] : exchanges.slice(0, 3 - (index % 3))
      // Every fourth visitor leaves a rating, and index / 4 walks through the comments: positions
      // 0, 4, 8 and 12 use each once, and 16 starts again.
      return {
        id: customer.cusId,
        name: customer.name,
        phone: customer.phone,
        avatar: customer.avatar.url,
        views,
        chats: asked.map((exchange, at) => ({ ...exchange, id: at + 1, time: first })),
        rating: index % 4 ? undefined : { score: luck.between(7, 10), comment: comments[(index / 4) % 4] },
      }
    })
    .filter(visitor => visitor.views.length)
}

/**
 * Doubles as the list of accepted types: sample leaves out library files whose type has no entry
 * here.
 */
const fileTypes: Record<string, string> = { doc: 'word', picture: 'image', video: 'video' }
export const libraryEntry = (id: unknown): CardFile | undefined => {
  const file = world.library.find(id)
  return (
    file && {
      fileName: file.name,
      fileType: fileTypes[file.type],
      fileExtension: file.fileExtension,
      fileSize: file.size,
      previewUrl: file.path,
      source: '知识库',
    }
  )
}
/** Somebody who has not signed in. */
const stranger = (): Visitor => ({
  id: 'anon-5c1e07b2',
  name: '微信访客',
  phone: '',
  avatar: '',
  views: [stamp(Date.now() - 3 * hour)],
  chats: exchanges.slice(1).map((exchange, at) => ({
    ...exchange,
    id: at + 1,
    time: stamp(Date.now() - 3 * hour),
  })),
})
/** Files that somebody has added to the usual ones. */
const ownFiles: Record<string, string[] | undefined> = { '9013': ['5171', '5172', '5173'] }

function sample(person: Person, estateId: string, cardId: string): StoredCard {
  const estate = world.estateOf(estateId)?.name ?? ''
  const usualFiles = world.library
    .ofEstate(estateId)
    .filter(file => fileTypes[file.type] && file.state === 'NORMAL' && file.risk === 'NORMAL')
    .slice(0, 5)
    .map(({ id }) => id)
  const added = estateId === '1101' ? (ownFiles[person.id] ?? []) : []
  // id numbers the files within this card from 1, while fileId refers to the library. The usual
  // files come first, so added ones get the higher numbers.
  const materials = [...usualFiles, ...added].map((fileId, index) => ({
    ...libraryEntry(fileId),
    id: index + 1,
    bizType: 2,
    fileId,
  }))
  const documents = materials.filter(file => file.fileType === 'word')
  // The sending lists are new arrays, so adding or removing files there leaves the card's own
  // lists as they are. The file objects inside are shared, so changing a field of one would show
  // in all lists.
  return {
    cardId,
    estateId,
    tenantId: person.tenantId,
    userId: person.id,
    name: person.name,
    mobile: person.phone,
    employmentProjectName: estate,
    positionName: roleNames[person.roles[estateId]] ?? '置业顾问',
    avatarFileId: 0,
    avatarUrl: person.avatar.url,
    displayConfig: {},
    personalIntroContext: `您好，我是${estate}的${person.name}。户型、贷款和周边配套的问题，随时都可以问我。`,
    projectIntroItems: [
      { id: 1, sortNo: 1, title: '区位与交通', content: '步行约 600 米到地铁口，三站直达市中心。' },
      { id: 2, sortNo: 2, title: '在售户型', content: '建面约 89 至 143㎡，两房到四房，全明户型。' },
    ],
    projectMaterialFiles: materials,
    cardFiles: documents,
    sendFiles: [[...materials], [...documents]],
    visitors: [...visitorsOf(person, estateId), ...(added.length ? [stranger()] : [])],
  }
}

export function cardOf(person: Person, estateId: string) {
  const cardId = estateId + person.id
  // The sample is built once per person and project and then kept, so edits last, and the times of
  // its views are fixed at the moment of first access.
  if (!cards.has(cardId)) cards.set(cardId, sample(person, estateId, cardId))
  return cards.get(cardId)!
}
