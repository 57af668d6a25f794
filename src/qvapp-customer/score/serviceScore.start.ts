/*
 * Registers the score popup as the feature `serviceScore`; its code is imported when the loader
 * runs.
 */
import { provideFeature } from '@/qv-base/features'

provideFeature('serviceScore', {
  loadDetailPopup: () => import('./ServiceScoreDetailPopup.vue'),
})
