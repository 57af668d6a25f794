import { provideFeature } from '@/qv-base/features'
import { readPankeSessionCache } from './panke-session-cache'

/** A running review is always stored, also one of an earlier run. Without one its code need not load. */
provideFeature('reviews', {
  sendRunning: async () =>
    !readPankeSessionCache() || (await import('./pankeSession')).pankeSession().sendRunning(),
})
