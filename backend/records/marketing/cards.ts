/** The consultants' business cards and each project's template. */
import type { CardMedia } from '@/qvapp-vrz/qvappPage/pages/aiCard/cardPages'
import { keep } from '../../server/kept'
import { estateOf } from '../../world/organisation'
import type { Person } from '../../world/people'
import { type Content, contents } from '../../world/sales/contents'

/**
 * Which texts are present matters: cardTexts lays them over the person's own name and picture, so
 * a stored key wins, even when its text is empty.
 */
export interface Card {
  id: string
  texts: Partial<
    Record<
      | 'saleName'
      | 'salePhone'
      | 'avatar'
      | 'saleQrCode'
      | 'saleWx'
      | 'post'
      | 'slogan'
      | 'signature'
      | 'briefTitle'
      | 'brief',
      string
    >
  >
  /** The modules of the AI card, as JSON text. */
  attach: string
  references: Content[]
  videos: CardMedia[]
  pictures: CardMedia[]
}

/**
 * Keyed by project and person, or by project and the word "template". cardOf hands out the stored
 * object itself, so changing a returned card changes what later calls see.
 */
export const cards = keep('sales cards', () => new Map<string, Card>())

/** The picture of a code that opens `path`. */
export const codeUrl = (origin: string, path: string) =>
  `${origin}/open-api/poster-code.png?path=${encodeURIComponent(path)}`

/**
 * The title is the last path segment and is encoded, so a slash or question mark in it cannot
 * break the address. Two contents with the same title and kind of page share one address.
 */
export const previewUrlOf = (origin: string, { cmeType, title }: Content) =>
  `${origin}/web/${cmeType === 60 ? 'sand-table' : 'docs'}/${encodeURIComponent(title)}`

const film = '/oss/estate/tour.mp4'

function sampleCard(id: string, estateId: string, person?: Person): Card {
  const estate = estateOf(estateId)?.name ?? ''
  // Filters before it cuts, so `count` applies to contents of that type alone; fewer come back
  // when the project has fewer.
  const firstOf = (cmeType: number, count: number) =>
    contents
      .ofEstate(estateId)
      .filter(content => content.cmeType === cmeType)
      .slice(0, count)
  const brief = `熟悉${estate}的每一个户型，也熟悉周边的学校、交通与商业。无论首置还是改善，都可以先聊聊您的生活，再谈房子。`
  // Entry ids are ten times the module's id plus the position: module 1 gives 10, 11 and 12,
  // module 2 gives 20. They stay distinct while a module has at most ten urls.
  const module = (id: number, modeType: string, modeTitle: string, urls: string[], content = '') => ({
    id,
    modeType,
    modeTitle,
    showWay: 'singleRow',
    list: urls.map((url, at) => ({ url, id: id * 10 + at })),
    content,
  })
  // A person's card leaves out name and picture, which cardTexts fills in live. The template has
  // no person to take them from, so it carries the project's name itself.
  return {
    id,
    texts: person
      ? {
          salePhone: person.phone,
          post: '置业顾问',
          slogan: '好房子，值得慢慢挑',
          briefTitle: `从业${person.workYears}年，用心为您选好房`,
          brief,
        }
      : {
          saleName: estate,
          post: '项目名片',
          slogan: `${estate}，把日子过成风景`,
          briefTitle: '您的专属置业顾问',
          brief,
        },
    attach: JSON.stringify([
      module(
        1,
        'image',
        '园林与样板间',
        ['garden', 'show-flat', 'floor-plan'].map(name => `/oss/estate/${name}.png`),
      ),
      module(2, 'video', '售楼处实景', [film]),
      module(
        3,
        'article',
        '项目介绍',
        [],
        `${estate}步行六分钟到地铁，人车分流。\n主力户型 89 至 143㎡，精装交付。`,
      ),
    ]),
    references: person ? firstOf(10, 1) : [...firstOf(10, 2), ...firstOf(60, 1), ...firstOf(40, 3)],
    videos: person ? [] : [{ id: `${id}1`, url: film }],
    pictures: [],
  }
}

/** `roleType` 2 is the project's template. */
export function cardOf(estateId: string, person: Person, roleType?: unknown) {
  // The role type may come as text or number; "2" and 2 both select the template, and undefined
  // becomes NaN and selects the person's card.
  const isTemplate = Number(roleType) === 2
  const key = `${estateId}/${isTemplate ? 'template' : person.id}`
  // The card is built on first request and then kept, so a later change of phone or project name
  // does not reach it.
  if (!cards.has(key))
    cards.set(
      key,
      isTemplate ? sampleCard(`58${estateId}`, estateId) : sampleCard(`57${person.id}`, estateId, person),
    )
  return cards.get(key)!
}

export function cardTexts(estateId: string, person: Person, roleType?: unknown) {
  const { id, texts } = cardOf(estateId, person, roleType)
  // Order matters: the person's name and picture come first so that edited texts can replace them.
  // For the template the spread of false adds nothing.
  return {
    aiCardId: id,
    ...(Number(roleType) !== 2 && { saleName: person.name, avatar: person.avatar.url }),
    ...texts,
  }
}
