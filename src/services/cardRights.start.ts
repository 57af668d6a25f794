/** A change of project drops the stored rights, and not every page that reads them loads them first. */
import { whenQuiet } from '@/platform/app'
import { events } from '@/platform/events'
import { appEvents } from '@/qv-base/utils/globalData'

events.on(appEvents.applicationSwitchEstate, async () => {
  await whenQuiet()
  const { ensureCardPermission } = await import('./cardRights')
  await ensureCardPermission({ isShowToast: 'none' })
})
