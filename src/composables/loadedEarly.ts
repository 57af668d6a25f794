import { defineAsyncComponent, type AsyncComponentLoader, type Component } from 'vue'
import { whenQuiet } from '@/platform/app'

/** Loads code while the phone is idle, because it may be needed without a network. */
export const loadEarly = (load: () => Promise<unknown>) =>
  void whenQuiet()
    .then(load)
    .catch(() => {})

export function loadedEarly<T extends Component>(load: AsyncComponentLoader<T>): T {
  loadEarly(load)
  return defineAsyncComponent(load)
}
