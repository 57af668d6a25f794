import { provideFeature } from '@/qv-base/features'
import { isUserLoginAndEstateReady } from '@/qv-base/utils/store'

type Coordinator = typeof import('../qixRecordingSyncCoordinator')

let loading: Promise<Coordinator> | undefined
let loaded: Coordinator | undefined

/** In the order of the calls. Once loaded, at once: a hidden app may be ended without another word. */
function ask<T>(work: (coordinator: Coordinator) => T): T | Promise<Awaited<T>> {
  if (loaded) return work(loaded)
  loading ??= import('../qixRecordingSyncCoordinator').then(
    coordinator => (loaded = coordinator),
    thrown => {
      loading = undefined
      throw thrown
    },
  )
  return loading.then(work) as Promise<Awaited<T>>
}

provideFeature('recordingSync', {
  // Nobody who still has to sign in waits for it; the first wake starts it too.
  initRecordingSyncCoordinator: () =>
    void (isUserLoginAndEstateReady() && ask(coordinator => coordinator.initRecordingSyncCoordinator())),
  requestRecordingSync: trigger => ask(coordinator => coordinator.requestRecordingSync(trigger as never)),
  markRecordingSyncHidden: () => void (loading && ask(coordinator => coordinator.markRecordingSyncHidden())),
  persistTasks: () => void (loading && ask(coordinator => coordinator.persistTasks())),
  resetRecordingSyncForAccount: async () => ask(coordinator => coordinator.resetRecordingSyncForAccount()),
})
