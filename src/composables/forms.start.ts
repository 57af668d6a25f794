import { carryOutWith } from '@/platform/dialogs'
import { provideFeature } from '@/qv-base/features'

const forms = () => import('./forms')

provideFeature('forms', {
  hasInput: async () => (await forms()).hasInput(),
  mayCloseAll: async options => (await forms()).mayCloseAll(options),
})

carryOutWith(async task => (await import('./useReread')).carryOut(task))
