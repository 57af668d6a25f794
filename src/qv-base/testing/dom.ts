/** All test files of a worker share the classes of its DOM. */
import { afterAll, vi } from 'vitest'

afterAll(() => void vi.restoreAllMocks())

// Vue skips a handler that was added in the very millisecond of the event, and tests can be that quick.
Object.assign(Event.prototype, { _vts: Infinity })
