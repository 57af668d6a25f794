import { computed, ref } from 'vue'
import type { BadgeConnection } from '@/composables/useBadgeConnection'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { sleep } from '@/qv-base/utils/tools'
import { getBadgeConfiguredWifi, getBadgeWifiState } from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'
import { fetchDeviceConfig, type DeviceConfigParams } from '../../api/device'
import { networksOf, type Network } from './wifiRules'

export interface NetworkRow extends Network {
  source: 'project' | 'personal'
  /** Its position in the list that it comes from. */
  index: number
  /** "1": the badge is connected to it. */
  status: '0' | '1'
}

/** The networks known for a badge, marked with what the badge itself says. */
export function useBadgeNetworks(connection: BadgeConnection, params: DeviceConfigParams) {
  const reads = useLatest()
  const config = useLoad(() => fetchDeviceConfig(params), { isEmpty: () => false })
  const loadingStatus = ref(true)
  const prevConnectWifiName = ref('')
  const configuredSsid = ref('')

  const saved = computed(() => networksOf(config.data))
  const wifiList = computed(() => {
    const rows = (['project', 'personal'] as const).flatMap(source =>
      saved.value[source].map((network, index): NetworkRow => ({ ...network, source, index, status: '0' })),
    )
    const connected = rows.find(({ name }) => name === prevConnectWifiName.value)
    if (connected) connected.status = '1'
    return rows
  })

  async function readBadge(isLatest: () => boolean) {
    await sleep(300)
    if (!isLatest() || (await connection.open(setupProvider, params.deviceNo)).code !== 200) return
    await sleep(300)
    const configured = await getBadgeConfiguredWifi()
    const wifi = await getBadgeWifiState()
    if (!isLatest()) return
    if (configured.code === 200) configuredSsid.value = configured.data.wifi?.ssid ?? ''
    if (wifi.code === 200) prevConnectWifiName.value = wifi.data.connect === 1 ? wifi.data.ssid : ''
  }

  async function getCardConnectStatus() {
    const isLatest = reads.begin()
    loadingStatus.value = true
    await readBadge(isLatest)
    if (isLatest()) loadingStatus.value = false
  }

  return {
    config,
    wifiList,
    personalWifiList: computed(() => saved.value.personal),
    loadingStatus,
    configuredSsid,
    fetchConfig() {
      void getCardConnectStatus()
      return config.refresh()
    },
    refreshList() {
      prevConnectWifiName.value = ''
      return Promise.all([getCardConnectStatus(), config.load()])
    },
  }
}
