import { expect, it } from 'vitest'
import { runScript } from './testing/script'

/** One alone: SEED=17 npx vitest run src/services/recordingSync/random.test.ts */
const only = Number(process.env.SEED)
/**
 * 118: the library connects another panel than the selected one. 3893: a project switch on a full phone.
 * 15122, 30416: the phone stays in the panel's hotspot. 16997: a wake after the sign-out never ends.
 * 28232: a download breaks off before its file is known.
 */
const regressions = [118, 3893, 15122, 16997, 28232, 30416]
const seeds = only
  ? [only]
  : [...regressions, ...Array.from({ length: Number(process.env.SCRIPTS) || 250 }, (_, index) => index + 1)]

it(
  'brings every recording to the server once, whatever happens on the way',
  { timeout: 120_000 },
  async () => {
    const failed: string[] = []
    for (const seed of seeds) {
      const { problems, world } = await runScript(seed)
      if (!problems.length) continue
      failed.push(`SEED=${seed}: ${problems.join('; ')}`)
      if (only) console.log(world.log.join('\n'))
    }
    expect(failed).toEqual([])
  },
)
