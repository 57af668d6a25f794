/** Opens a page of one of the products: all of them are pages of this app. */
import { showLoading } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import { openPage } from '@/platform/pages'
import { hasMenu } from './hlv'
import { redirectTab } from './tools'

export async function openProductPage({
  redirectUrl,
  production,
}: {
  redirectUrl: string
  production?: string
}) {
  logNote('product page', production, redirectUrl)
  const hide = showLoading({ mask: true })
  try {
    if (hasMenu(redirectUrl.split('?')[0])) {
      await redirectTab(redirectUrl)
      return { code: '0' }
    }
    const { ok } = await openPage(redirectUrl)
    return { code: ok ? '0' : '-1' }
  } catch (error) {
    reportError('product page', error)
    return { code: '-1' }
  } finally {
    hide()
  }
}
