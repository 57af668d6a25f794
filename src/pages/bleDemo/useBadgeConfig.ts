/*
 * Loads a badge's details for a page as soon as the page opens. `badge.load` checks the serial
 * number, then runs `read` under a mask: pause, connect, version, configuration. Whatever `read`
 * throws becomes the failure of `badge`.
 */
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { useLoad } from '@/composables/useLoad'
import { masked } from '@/platform/masked'
import { onPageLoad, queryText, usePage } from '@/platform/pages'
import { sleep } from '@/qv-base/utils/tools'
import { getBadgeConfig, getBadgeVersion } from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'

/** Connects to the badge of the page's query and reads its firmware version and configuration. */
export function useBadgeConfig() {
  const sn = queryText(usePage().entry.query, 'sn')
  const connection = useBadgeConnection()

  async function read() {
    await sleep(1000)
    const connected = await connection.open(setupProvider, sn)
    if (connected.code !== 200) throw connected
    const version = await getBadgeVersion()
    // The configuration is required, so any code but 200 fails the load, whereas missing version
    // data just becomes an empty text.
    const config = await getBadgeConfig()
    if (config.code !== 200) throw config
    return { version: version.data ?? '', config: config.data }
  }
  const badge = useLoad(async () => {
    if (!sn) throw new Error('参数错误')
    return masked('连接中...', read, { taps: true })
  })
  onPageLoad(() => void badge.load())

  return { sn, badge, connection }
}
