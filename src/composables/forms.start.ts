import { provideFeature } from '@/qv-base/features'

const frames = () => import('./frames')

provideFeature('forms', {
  hasInput: async () => (await frames()).hasInput(),
  mayCloseAll: async () => (await frames()).mayCloseAll(),
})
