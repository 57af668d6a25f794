/*
 * Provides the serviceScore feature; its popup code is imported only when loadDetailPopup runs.
 */
import { provideFeature } from '@/qv-base/features'

provideFeature('serviceScore', {
  loadDetailPopup: () => import('./components/score/ServiceScoreDetailPopup.vue'),
})
