/*
 * Registers the module with the app: a preparer for the module's routes and two features.
 * `directOpen` and `launch` are imported only when their callbacks run.
 */
import { preparePages } from '@/platform/pages'
import { provideFeature } from '@/qv-base/features'
import { isModuleRoute } from '@/qv-base/utils/globalData'
import { endBrowserSession } from './qv-base/http/browserSession'

preparePages(isModuleRoute, async url => (await import('./qv-base/directOpen')).prepareModulePage(url))

provideFeature('standaloneModule', {
  install: async () => (await import('./qv-base/launch')).installStandalone(),
})

provideFeature('moduleSession', { end: endBrowserSession })
