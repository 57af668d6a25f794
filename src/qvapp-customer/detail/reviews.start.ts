import { phoneFacts } from '@/platform/storage'
import { provideFeature } from '@/qv-base/features'
import { readPankeSessionCache } from './panke-session-cache'

/** What runs or waits is always stored, also by an earlier run. Without it the code need not load. */
provideFeature('reviews', {
  async sendRunning() {
    if (phoneFacts.get('uploadedRecordFile')) await (await import('@/stores/recordStore')).finishPhoneRecord()
    return !readPankeSessionCache() || (await import('./pankeSession')).pankeSession().sendRunning()
  },
})
