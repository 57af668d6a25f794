import type { LaunchOptions } from 'playwright-core'
import { findChromium } from '../scripts/chromium.mjs'

export function browserOptions(): LaunchOptions {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('The browser tests need Chromium; "npm test" installs it or says how.')
  return {
    executablePath,
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      '--autoplay-policy=no-user-gesture-required',
      '--disable-background-networking',
    ],
  }
}
