/** A busy machine may need longer than Vitest's default of a second. */
import { vi } from 'vitest'

const { waitFor, waitUntil } = vi
vi.waitFor = (check, options) => waitFor(check, options ?? 10_000)
vi.waitUntil = (check, options) => waitUntil(check, options ?? 10_000)
