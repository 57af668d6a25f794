import type { LaunchOptions } from 'playwright-core'
import { findChromium } from '../scripts/chromium.mjs'

const disabledFeatures = [
  // Each window would render the address bar's popups in processes of their own, which doubles its start.
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,InitialWebUI,WebUIReloadButton,PreloadTopChromeWebUI',
  // The switch replaces Playwright's own, so its entries are repeated.
  'AvoidUnnecessaryBeforeUnloadCheckSync,DestroyProfileOnBrowserClose,HttpsUpgrades,HttpsFirstBalancedModeAutoEnable',
  'LensOverlay,MediaRouter,PaintHolding,SuppressFullscreenFromUnfocusedView,ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect,OptimizationHints,NetworkTimeServiceQuerying,AimEnabled,PreconnectToSearch',
]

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
      `--disable-features=${disabledFeatures.join()}`,
    ],
  }
}
