/** Builds the app once, serves it with the local back end, and starts the browser that all tests share. */
import { rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type { TestProject } from 'vitest/node'
import { build, serve } from '../scripts/served.mjs'
import { browserOptions } from './chromium'

declare module 'vitest' {
  export interface ProvidedContext {
    url: string
    /** The folder of the tested build, '' where a running server is tested. */
    build: string
    browser: string
  }
}

// Several people may test at once.
const output = join(tmpdir(), `tested-app-${process.pid}`)

export default async function setup({ provide }: TestProject) {
  const ends: (() => unknown)[] = []
  const end = async () => {
    for (const work of ends.reverse()) await work()
  }
  try {
    // A running server (npm start) saves the build while a test is being written.
    let url = process.env.APP_URL?.replace(/\/$/, '')
    if (!url) {
      ends.push(() => rmSync(output, { recursive: true, force: true }))
      build(output, ['--mode', 'test'])
      const server = await serve(output)
      ends.push(server.close)
      url = server.url
    }
    const browser = await chromium.launchServer(browserOptions())
    ends.push(() => browser.close())
    provide('url', url)
    provide('build', process.env.APP_URL ? '' : output)
    provide('browser', browser.wsEndpoint())
  } catch (error) {
    await end()
    throw error
  }
  return end
}
