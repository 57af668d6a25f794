import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createWorld } from './testing/world'

/** One alone: SEED=17 npx vitest run src/services/takes/random.test.ts. Others: FROM=1000 SCRIPTS=5000. */
const { SEED, FROM, SCRIPTS } = process.env
const only = Number(SEED)
const first = Number(FROM) || 1
/** They once lost, doubled or misfiled a recording. */
const regressions = [109, 120, 153, 195, 228, 240, 256]
const seeds = only
  ? [only]
  : [...regressions, ...Array.from({ length: Number(SCRIPTS) || 60 }, (_, index) => first + index)]

const loadPages = async () => ({
  ...(await import('@/pages/messageChat/useVoiceMessage')),
  ...(await import('@/qv-base/pages/voiceprint/useTakeRecorder')),
})

function reset() {
  vi.restoreAllMocks()
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  localStorage.clear()
}
beforeEach(reset)
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it(
  'brings every recording to its place once, or the user has discarded it',
  { timeout: SCRIPTS ? 3_600_000 : 120_000 },
  async () => {
    const failed: string[] = []
    for (const seed of seeds) {
      reset()
      const { live, world } = createWorld(seed, loadPages)
      const problems = await live()
      if (!problems.length) continue
      failed.push(`SEED=${seed}: ${problems.join('; ')}`)
      if (only) console.log(world.log.join('\n'))
    }
    expect(failed).toEqual([])
  },
)
