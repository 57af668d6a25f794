/*
 * Holds the table of share channels and derives what a shared content shows: counted labels,
 * thumbnail, title, summary and mini-program path. An option set switches channels on through the
 * `option` that each one names. The tenant's `isShareH5` decides whether that set offers links or
 * the mini program; picture sharing has a set of its own.
 */
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { ossPicture } from '@/vorenza/qv-base/utils/ossPicture'
import type { AuthConfig } from '@/vorenza/qv-base/utils/storage'
import type { ContentItem } from './cmeApi'

export type ShareOptions = Partial<
  Record<'showWechatMin' | 'showWx' | 'showPYQ' | 'showShortlink' | 'shareImg' | 'saveImg', boolean>
>

export interface ShareChannel {
  option: keyof ShareOptions
  kind: 'wechatMin' | 'wx' | 'pyq' | 'copyLink' | 'shareImg' | 'saveImg'
  label: string
  icon: string
  receiver?: 'chat' | 'moments'
}

const chat = { label: '微信好友', icon: 'weixin', receiver: 'chat' } as const
const moments = { label: '朋友圈', icon: 'users', receiver: 'moments' } as const

/**
 * `shareImg` stands here twice with the same `kind`, so one option brings both picture channels
 * and only `receiver` tells them apart. Neither `option` nor `kind` can serve as a unique key.
 */
export const shareChannels: ShareChannel[] = [
  { option: 'showWechatMin', kind: 'wechatMin', ...chat },
  { option: 'showWx', kind: 'wx', ...chat },
  { option: 'showPYQ', kind: 'pyq', ...moments },
  { option: 'showShortlink', kind: 'copyLink', label: '复制链接', icon: 'link' },
  { option: 'shareImg', kind: 'shareImg', ...chat },
  { option: 'shareImg', kind: 'shareImg', ...moments },
  { option: 'saveImg', kind: 'saveImg', label: '保存图片', icon: 'download' },
]

export const linkOptions: ShareOptions = { showWx: true, showPYQ: true, showShortlink: true }

export const pictureOptions: ShareOptions = { shareImg: true, saveImg: true }

/** A tenant shares its contents either as links or as a mini program. */
export const tenantShareOptions = (): ShareOptions =>
  Number(getSessionUser().isShareH5) ? linkOptions : { showWechatMin: true }

/**
 * 12345 gives "(1.2万)", while exactly 10000 is still written out. A count of 0 leaves the text
 * bare.
 */
export const shareLabel = (text: string, count: number) =>
  count > 0 ? `${text}(${count > 10000 ? `${(count / 10000).toFixed(1)}万` : count})` : text

export const shareThumbnail = (url?: string) =>
  ossPicture(url, 'image/resize,limit_0,m_fill,w_90,h_90') || undefined

export function miniProgramPath(wxdMin: AuthConfig['wxdMin'], link: string, isCard: boolean) {
  // Only the first "?" separates the query; later ones belong to it, so "a?x=1?y=2" gives
  // "x=1?y=2".
  const query = link.split('?').slice(1).join('?')
  return `${wxdMin?.contentPath ?? ''}?${query}&sourceType=${isCard ? 'card' : 'cme'}&appId=${wxdMin?.appid ?? ''}`
}

/** What the share sheet shows of a content. */
export const contentShareTexts = ({ shareImg, imgUrl, shareTitle, title, guideAbstract }: ContentItem) => ({
  imageUrl: shareImg || imgUrl || '',
  shareTitle: shareTitle || title || '',
  summary: guideAbstract || shareTitle || title || '',
})

/** A link may name the project that it belongs to. */
export const isOtherEstate = (estateId: string) =>
  !!estateId && estateId !== String(getCurrentIdsSync().estateId)
