/** Measures the built app beside a bare page of the same kit and prints a table. Arguments choose topics by name. */
import { readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { chromium } from 'playwright-core'
import { runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'
import { installPackages } from './run.mjs'
import { build, serve } from './served.mjs'

const folder = 'tests/bench'
/**
 * The process id keeps two runs at the same time from overwriting or removing each other's builds.
 */
const output = join(tmpdir(), `bench-${process.pid}`)
const bare = ['--config', `${folder}/bare/vite.config.ts`]
const alias = { '@': resolve('src'), '#backend': resolve('backend') }

installPackages()
/**
 * Without arguments argv holds just node and the script, so its length is 2 and no topic is left
 * out. Otherwise one matching word is enough.
 */
const topics = readdirSync(folder)
  .filter(
    name =>
      name.endsWith('.bench.ts') &&
      (process.argv.length < 3 || process.argv.slice(2).some(word => name.includes(word))),
  )
  .sort()

build(`${output}/app`)
build(`${output}/dev`, ['--mode', 'test'])
build(`${output}/bare`, bare)
const servers = [
  await serve(`${output}/app`),
  await serve(`${output}/dev`),
  await serve(`${output}/bare`, bare),
]
const browser = await chromium.launch({ executablePath: findChromium() })

const tools = {
  browser,
  appUrl: servers[0].url,
  devUrl: servers[1].url,
  bareUrl: servers[2].url,
  // The topic's options are spread last, so they override these defaults.
  async openPhone(options) {
    const context = await browser.newContext({
      viewport: { width: 375, height: 812 },
      isMobile: true,
      hasTouch: true,
      // The download of the app's files would go on beside whatever is measured.
      serviceWorkers: 'block',
      ...options,
    })
    const page = await context.newPage()
    const cdp = await context.newCDPSession(page)
    await cdp.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    return { page, context, cdp }
  },
  // The runs follow one another so that they don't compete for the processor. The minimum counts
  // because disturbances mostly add time.
  async quickest(run, runs = 5) {
    let best = Infinity
    for (let n = 0; n < runs; n++) best = Math.min(best, await run())
    return best
  },
}

/**
 * With the unit ms, 3.14 becomes "3.1 ms" and 42.4 becomes "42 ms"; an undefined value leaves the
 * cell empty.
 */
const figure = (value, unit) =>
  value === undefined ? '' : `${value.toFixed(value < 10 ? 1 : 0)} ${unit}`.trim()
const table = []
let missed = 0
try {
  for (const topic of topics) {
    console.error(`Measuring ${topic.replace('.bench.ts', '')} ...`)
    const { module } = await runnerImport(`./${folder}/${topic}`, { resolve: { alias } })
    // A topic that fails adds no rows, and the others still run. Closing its contexts keeps its
    // pages from slowing what is measured next.
    const rows = await module.default(tools).catch(async thrown => {
      console.error(`${topic} failed:`, thrown)
      process.exitCode = 1
      await Promise.all(browser.contexts().map(context => context.close()))
      return []
    })
    for (const { what, unit, value, bare, most, mostTimes } of rows) {
      // A fixed limit wins over a relative one: mostTimes 1.5 with a bare value of 200 allows 300,
      // and exactly 300 still meets it. Without a bare value there is no relative goal.
      const goal = most ?? (mostTimes && bare ? mostTimes * bare : undefined)
      const isMissed = goal !== undefined && value > goal
      if (isMissed) missed++
      table.push({
        '': what,
        app: figure(value, unit),
        bare: figure(bare, unit),
        'at most': figure(goal, unit),
        met: goal === undefined ? '' : isMissed ? 'no' : 'yes',
      })
    }
  }
} finally {
  await browser.close()
  for (const server of servers) server.close()
  rmSync(output, { recursive: true, force: true })
}
console.table(table)
if (missed) process.exitCode = 1
