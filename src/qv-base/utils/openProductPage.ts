/** Opens a page of one of the products: all of them are pages of this app. */
import { hideLoading, showLoading } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { maskSecrets } from '@/utils/query'
import { hasMenu } from './hlv'
import { redirectTab } from './tools'

export async function openProductPage({
  redirectUrl,
  production,
}: {
  redirectUrl: string
  production?: string
}) {
  console.log('product page', production, maskSecrets(redirectUrl))
  showLoading({ mask: true })
  try {
    if (hasMenu(redirectUrl.split('?')[0])) {
      await redirectTab(redirectUrl)
      return { code: '0' }
    }
    const { ok } = await openPage(redirectUrl)
    return { code: ok ? '0' : '-1' }
  } catch (error) {
    console.error('product page', error)
    return { code: '-1' }
  } finally {
    hideLoading()
  }
}
