import { carryOutWith } from '@/platform/dialogs'
import { provideFeature } from '@/qv-base/features'

const frames = () => import('./frames')

provideFeature('forms', {
  hasInput: async () => (await frames()).hasInput(),
  mayCloseAll: async options => (await frames()).mayCloseAll(options),
})

carryOutWith(async task => (await import('./useReread')).carryOut(task))
