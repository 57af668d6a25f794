/*
 * Registers the assistant with the messaging service, then opens the configured page inside the
 * module's webview page, with the user's and the card's ids in its address.
 */
import { pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { openConfiguredPage } from '@/qv-base/webPages'
import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'

/**
 * With `isReject` off, a refusal is meant to be read from `code` below.
 */
const registerIm = vrzEndpoint('POST', `${vrzServicePrefixes.vazavivIm}/im/v1/register`, { isReject: false })

/** Opens the business card's messaging page for a digital assistant. Resolves to whether it opened. */
export async function openCubeImPage(
  path = '',
  {
    cubeId = '',
    cubeName = '',
    cubeFace = '',
  }: { cubeId?: string; cubeName?: string; cubeFace?: string } = {},
): Promise<boolean> {
  const { user, card } = getAuthConfig()
  const values = Object.entries({
    boxPlatform: 'app',
    tenantId: user?.tenantId,
    opId: user?.currentOpId,
    estateId: user?.currentEstateId,
    role: user?.currentRoleCode,
    cardId: card?.aiCardId,
    cubeId,
    userId: user?.imUserId,
  })
  const { code } = await registerIm({
    userId: cubeId,
    userName: cubeName,
    avatar: cubeFace,
    opId: user?.currentOpId,
  })
  // Every parameter is required: a user without a project or a card without an id ends here with
  // false.
  if (!isOk(code) || !card?.imPath || values.some(([, value]) => !value)) return false
  // No "?" is added, so `imPath` and `path` have to bring it. Each pair ends with "&", the last
  // one too.
  const url =
    card.imPath + path + values.map(([key, value]) => `${key}=${encodeURIComponent(value!)}&`).join('')
  await openConfiguredPage(pageUrl('/qvapp-vrz/qvappPage/pages/webview/webview', { url }))
  return true
}
