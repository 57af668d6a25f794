import { provideFeature } from '@/qv-base/features'

provideFeature('forms', { mayCloseAll: async () => (await import('./frames')).mayCloseAll() })
