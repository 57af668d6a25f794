/*
 * Sends a card to a chat as a mini program message, with a web link beside it when a web address
 * is configured.
 */
import { BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { share } from '@/platform/share'
import { hostPicture } from '@/utils/pictures'
import { cardMiniProgram } from '../selfCard/materials/materialSources'

/**
 * Blanks around the token are cut before it is encoded, and a blank token throws.
 */
export function buildCardShareLink(shareToken?: string) {
  const [web, token] = [BaseUrlOem.web.trim(), shareToken?.trim()]
  if (!token) throw new Error('shareToken is empty')
  if (!web) throw new Error('BaseUrlOem.web is empty')
  return `${web}/business-card?shareToken=${encodeURIComponent(token)}&scan=true`
}

export async function shareCardToWechat(shareToken: string, name: string, picture?: string) {
  const path = `pages/businessCardDetail/businessCardDetail?shareToken=${encodeURIComponent(shareToken)}`
  await share('chat', {
    title: `${name}的名片`,
    imageUrl: picture || hostPicture('/app/business-card.png'),
    miniProgram: { ...cardMiniProgram(path), webUrl: BaseUrlOem.web && buildCardShareLink(shareToken) },
  })
  // Reached only once `share` has resolved; a rejection goes to the caller instead.
  showToast('成功')
}
