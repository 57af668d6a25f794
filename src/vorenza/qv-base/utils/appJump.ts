import { clearLaunchText, launchText } from '@/platform/app'
import { relaunch } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { parseQuery } from '@/utils/query'
import { getSessionUser } from './gutils'
import { subAppRoutes } from './routes'
import { subAppStorageKeys } from './storage'

const targets = new Map([
  ['detail', '/qvapp-vrz/qvappPage/pages/clienteleEdit/index'],
  ['follow', '/qvapp-vrz/qvappPage/pages/visitorFollowUp/index'],
])

/** Stores the customer page that the sibling app asked for; the consultant's home page opens it. */
export async function appJump(): Promise<void> {
  const text = launchText()
  if (!text.includes('?') || getSessionUser().currentRoleCode !== 'ZYGW') return
  const { pathType, oppId, cusId } = parseQuery(text.slice(text.lastIndexOf('?')))
  if (!oppId || !cusId) return
  // With both ids present, the earlier request gives way even if `pathType` turns out to be
  // unknown.
  storage.remove(subAppStorageKeys.siblingJump)
  const path = targets.get(pathType)
  if (!path) return
  storage.set(subAppStorageKeys.siblingJump, JSON.stringify({ path, oppId, cusId }))
  clearLaunchText()
  await relaunch(subAppRoutes.consultantHome)
}
