/*
 * Registers callbacks that import the form code only when they are called, so that registering
 * them doesn't load it; later calls reuse the loaded module.
 */
import { carryOutWith } from '@/platform/dialogs'
import { askBeforeReload } from '@/platform/pages/missingCode'
import { provideFeature } from '@/qv-base/features'

const forms = () => import('./forms')

provideFeature('forms', {
  hasInput: async () => (await forms()).hasInput(),
  mayCloseAll: async options => (await forms()).mayCloseAll(options),
})

askBeforeReload(async () => (await forms()).mayCloseAll({ endsRecording: true }))
carryOutWith(async task => (await import('./useReread')).carryOut(task))
