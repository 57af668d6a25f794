import { expect, it, vi } from 'vitest'

const modules = import.meta.glob(['./**/*.ts', '!./**/*.test.ts'])

// The modules of the base need one another in circles; whichever a page loads first, all must load.
it.each(Object.entries(modules))(
  '%s can be loaded first',
  async (_, load) => {
    vi.resetModules()
    await expect(load()).resolves.toBeDefined()
  },
  30_000,
)
