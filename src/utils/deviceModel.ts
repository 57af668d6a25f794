/** The makers of recording devices and what their models can do. No other module names a maker or a model. */

/** What a server record tells of a device's model. */
export interface DeviceRecord {
  provider?: string
  deviceCategoryCode?: string
  recordUploadPattern?: string
}

/** How a badge is reached: through the server, over Bluetooth, both ways or not at all. */
export type CardActionType = 'wifiBle' | 'wifi' | 'ble' | ''

interface Maker {
  reachedBy: CardActionType
  /** The phone can read and write the badge's Wi-Fi networks. Badges without it may still have Wi-Fi. */
  takesWifi?: boolean
  /** The phone can put the badge back to its factory settings. */
  resets?: boolean
}

/** The app's own badge line. */
export const ownProvider = 'hlv'
/** The badges that are set up over Bluetooth; also meant where no record names a maker. */
export const setupProvider = 'minglue'

const makers: Record<string, Maker | undefined> = {
  [ownProvider]: { reachedBy: 'wifiBle', resets: true },
  [setupProvider]: { reachedBy: 'ble', takesWifi: true },
  dudu: { reachedBy: 'wifi' },
  rcrai: { reachedBy: '' },
}

export const panelDetailRoute = '/qvapp-aicard/aiCard/qix-device-detail'

export const usesBluetooth = (type: CardActionType) => type === 'ble' || type === 'wifiBle'
export const usesServer = (type: CardActionType) => type === 'wifi' || type === 'wifiBle'

export function modelOf(device?: DeviceRecord | null) {
  const { provider = '', deviceCategoryCode, recordUploadPattern } = device ?? {}
  const maker = makers[provider]
  const { reachedBy = '', takesWifi = false, resets = false } = maker ?? {}
  const needsWifiSetup = takesWifi && deviceCategoryCode === 'DEVICE_GP_MINGLUE'
  const isWatchedOnly = !!maker && !reachedBy
  const is4G = deviceCategoryCode === 'DEVICE_GP_MINGLUE_4G'
  const isPanel = deviceCategoryCode === 'DEVICE_BACKPLANE'
  const uploadsLive = recordUploadPattern === 'SIMULTANEITY'
  return {
    reachedBy,
    takesWifi,
    resets,
    needsWifiSetup,
    /** The app shows its state and gives it no orders. */
    isWatchedOnly,
    is4G,
    /** A recording back panel, which only the phone reaches. */
    isPanel,
    uploadsLive,
    /** How the badge home drives it; '' for a model that the home can't drive. */
    drivenAs: uploadsLive && (needsWifiSetup || !takesWifi) ? reachedBy : '',
    /** An unknown maker's library may still know the badge. */
    hasBluetooth: !maker || usesBluetooth(reachedBy),
    /** Whether the device's row offers to clear its data. */
    hasCard: !(resets && recordUploadPattern === 'NOTHING') && !isWatchedOnly && !needsWifiSetup,
    /** Other 4G models have no page of their own. */
    detailRoute: isPanel ? panelDetailRoute : `/qvapp-aicard/aiCard/device-detail${is4G ? '-4g' : ''}`,
  }
}
