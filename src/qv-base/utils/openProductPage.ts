/** Opens a page of one of the products: all of them are pages of this app. */
import { logNote, reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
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
  try {
    return await masked('', async () => {
      if (!hasMenu(redirectUrl.split('?')[0])) return { code: (await openPage(redirectUrl)).ok ? '0' : '-1' }
      await redirectTab(redirectUrl)
      return { code: '0' }
    })
  } catch (error) {
    reportError('product page', error)
    return { code: '-1' }
  }
}
