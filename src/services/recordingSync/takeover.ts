import type { Sync } from './sync'

/** Before Wi-Fi takes the panel's link, or the panel is let go: nothing else may be asking it. */
export async function prepareTakeover({ link, phone }: Sync) {
  link.detailQuery?.answered.resolve()
  link.isScanning = false
  await phone.panel.stopScan().catch(() => {})
}
