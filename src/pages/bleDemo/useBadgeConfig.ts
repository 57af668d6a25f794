import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { useLoad } from '@/composables/useLoad'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { onPageLoad, onPageUnload, queryText, usePage } from '@/platform/pages'
import { seep } from '@/qv-base/utils/tools'
import { getBadgeConfig, getBadgeVersion } from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'

/** Connects to the badge of the page's query and reads its firmware version and configuration. */
export function useBadgeConfig() {
  const sn = queryText(usePage().entry.query, 'sn')
  const connection = useBadgeConnection()

  const badge = useLoad(async () => {
    if (!sn) throw new Error('参数错误')
    const hide = showLoading({ title: '连接中...' })
    try {
      await seep(1000)
      const connected = await connection.open(setupProvider, sn)
      if (connected.code !== 200) throw connected
      const version = await getBadgeVersion()
      const config = await getBadgeConfig()
      if (config.code !== 200) throw config
      return { version: version.data ?? '', config: config.data }
    } finally {
      hide()
    }
  })
  onPageLoad(() => void badge.load())
  onPageUnload(hideLoading)

  return { sn, badge, connection }
}
