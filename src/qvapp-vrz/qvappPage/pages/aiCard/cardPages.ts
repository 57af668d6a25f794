import { events } from '@/platform/events'
import { openPage, pageUrl } from '@/platform/pages'
import type { OpenOptions } from '@/platform/pages'
import { openConfiguredPage } from '@/qv-base/webPages'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { pictureOptions, tenantShareOptions } from '@/qvapp-vrz/util/contentShare'
import type { AiCardInfo, CardProgram } from '@/vorenza/qv-base/api/card'
import { subAppRefreshEvents } from '@/vorenza/qv-base/utils/refreshEvents'

export interface CardMedia {
  id: Id
  url?: string
  title?: string
  imgUrl?: string
  previewUrl?: string
  /** 2: an uploaded picture, not a reference to the library. */
  attachType?: number
}

/** The card or, with `roleType` 2, the project's template. */
export interface CardDetail {
  id?: Id
  saleName?: string
  avatar?: string
  saleQrCode?: string
  slogan?: string
  saleWx?: string
  post?: string
  briefTitle?: string
  brief?: string
  vrs?: CardMedia[] | null
  articles?: CardMedia[] | null
  attachVideo?: CardMedia[] | null
  attachImg?: CardMedia[] | null
}

export const mediaKinds = {
  sand: { key: 'vrs', word: '微沙盘', icon: 'building', max: 3 },
  video: { key: 'attachVideo', word: '视频', icon: 'video', max: 0 },
  article: { key: 'articles', word: '文章', icon: 'notes', max: 3 },
  image: { key: 'attachImg', word: '相册', icon: 'picture', max: 9 },
} as const
export type MediaKind = keyof typeof mediaKinds

export const roleTypeOf = (joinRole: string) => (joinRole === 'manager' ? 2 : 1)

/** 0 deletes an uploaded file, 1 a reference. */
export const deleteTypeOf = (kind: MediaKind, { attachType }: CardMedia) =>
  kind === 'video' || (kind === 'image' && Number(attachType) === 2) ? 0 : 1

export const openCardPage = (name: string, query?: Record<string, unknown>, options?: OpenOptions) =>
  openPage(pageUrl(`/qvapp-vrz/qvappPage/pages/aiCard/${name}`, query), options)

/** The address comes from the card's server. */
export function openMaterial(kind: MediaKind, webUrl?: string) {
  const name = kind === 'sand' ? 'chooseSand/sandDetail' : 'chooseArticle/articleDetail'
  return openConfiguredPage(pageUrl(`/qvapp-vrz/qvappPage/pages/aiCard/${name}`, { webUrl }))
}

/** Opens a page; `tell` sends the event that it listens for. The channel tells the page that one is coming. */
export async function handOver(name: string, tell: () => void) {
  const moved = await openCardPage(name, {}, { on: {} })
  if (moved.ok) tell()
}

/** What the share sheet shares: the card's page, or the card's QR code where the server has no page for it. */
export function cardShareProps(
  program: CardProgram | null,
  { saleQrCode, slogan }: Pick<AiCardInfo, 'saleQrCode' | 'slogan'>,
) {
  const { shareUrl, title, imageUrl } = program ?? {}
  const texts = { shareTitle: title, summary: slogan, copyValue: title ?? null }
  return !shareUrl && saleQrCode
    ? { ...texts, shareUrl: 'noUrl', imageUrl: saleQrCode, shareOptions: pictureOptions }
    : { ...texts, shareUrl, imageUrl, shareOptions: tenantShareOptions() }
}

export function announce(...names: (keyof typeof subAppRefreshEvents)[]) {
  for (const name of names) events.emit(subAppRefreshEvents[name])
}
