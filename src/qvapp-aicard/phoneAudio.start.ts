/** The recorder may be needed without a network before the badge tab was ever open. */
import { whenQuiet } from '@/platform/app'
import { events } from '@/platform/events'
import { appEvents } from '@/qv-base/utils/globalData'

events.on(appEvents.applicationSwitchEstate, async () => {
  await whenQuiet()
  await (await import('./phoneAudio')).ensurePhoneAudio()
})
