/** The networks that are saved for a badge. */
import { reportError } from '@/platform/log'
import { saveDeviceUserConfig, type BadgeWifiConfig, type DeviceConfigParams } from '../../api/device'

export interface Network {
  name: string
  /** Empty for an open network. */
  password: string
}

const punctuation = `'!@?._-#%^*~,:"><()`
const allowed = /^[A-Za-z0-9'!@?._\-#%^*~,:"><()]*$/
const fits = (text: string, least: number, most: number) =>
  text.length >= least && text.length <= most && allowed.test(text)

export const passwordProblem = (password: string) =>
  password && !fits(password, 8, 64) ? `密码仅支持8-64位英文、数字及部分字符${punctuation}` : ''

/** The toast for an entry that breaks the rules; '' for a good one. */
export const networkProblem = ({ name, password }: Network) =>
  fits(name, 1, 32) ? passwordProblem(password) : `名称仅支持1-32位英文、数字及部分字符${punctuation}`

export function parseConfigWifiList(text?: string | null): Network[] {
  try {
    const list = text ? JSON.parse(text)?.wifiList : []
    return Array.isArray(list) ? list.filter(network => network?.name) : []
  } catch (error) {
    reportError('unreadable Wi-Fi list', error)
    return []
  }
}

export const networksOf = (config?: BadgeWifiConfig) => ({
  personal: parseConfigWifiList(config?.personalConfig),
  project: parseConfigWifiList(config?.projectConfig),
})

export const savePersonalNetworks = (params: DeviceConfigParams, wifiList: Network[]) =>
  saveDeviceUserConfig({ ...params, personalConfig: JSON.stringify({ wifiList }) })

export const toBadgeWifi = ({ name, password }: Network) => ({ ssid: name, key: password ?? '' })

/** Two entries may share a name, so the position decides as long as it still holds that name. */
export const indexOfNetwork = (list: Network[], name?: string, position?: string) =>
  list[Number(position)]?.name === name ? Number(position) : list.findIndex(network => network.name === name)
