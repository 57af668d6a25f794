import { actionToPage, backLocationPage } from '@/qv-base/navigationTarget'
import { redirectToHome } from '@/qv-base/utils/tools'
import { parseQuery } from '@/utils/query'
import type { EntryQuery } from './entry'

/** Opens a page of the app, in the entry's project when it names one. */
export const openHostPage = (url: string, { tenantId, estateId }: EntryQuery, more = {}) =>
  actionToPage({
    url: url.split('?')[0],
    filaAuthToHome: true,
    p: { ...parseQuery(url), ...more },
    ...((tenantId || estateId) && { tenantId, estateId }),
  })

/** Back to the page of the app that the user came from, or to its first page. */
export async function goBackToHost(query: EntryQuery): Promise<void> {
  let fullPath: string | undefined
  await backLocationPage('hlv', page => void (fullPath = page.fullPath))
  // A message names the module's ids, and the app never left its own project.
  const place = query.sourceType === 'message' ? {} : query
  await (fullPath ? openHostPage(fullPath, place, { appSourceType: 'vrz' }) : redirectToHome())
}
