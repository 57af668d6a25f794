import { whenQuiet } from '@/platform/app'
import { provideFeature } from '@/qv-base/features'

type Coordinator = typeof import('../qixRecordingSyncCoordinator')

let loading: Promise<Coordinator> | undefined
let loaded: Coordinator | undefined

/** In the order of the calls. Once loaded, at once: a hidden app may be ended without another word. */
function ask<T>(work: (coordinator: Coordinator) => T): T | Promise<Awaited<T>> {
  if (loaded) return work(loaded)
  loading ??= whenQuiet()
    .then(() => import('../qixRecordingSyncCoordinator'))
    .then(
      coordinator => (loaded = coordinator),
      thrown => {
        loading = undefined
        throw thrown
      },
    )
  return loading.then(work) as Promise<Awaited<T>>
}

provideFeature('recordingSync', {
  initRecordingSyncCoordinator: () =>
    void ask(({ initRecordingSyncCoordinator }) => initRecordingSyncCoordinator()),
  requestRecordingSync: trigger => ask(({ requestRecordingSync }) => requestRecordingSync(trigger as never)),
  markRecordingSyncHidden: () => void ask(({ markRecordingSyncHidden }) => markRecordingSyncHidden()),
  persistTasks: () => void ask(({ persistTasks }) => persistTasks()),
  resetRecordingSyncForAccount: async () =>
    ask(({ resetRecordingSyncForAccount }) => resetRecordingSyncForAccount()),
})
