import { type SimulatedDevice, sampleDevices } from '@/platform/simulator/devices'

/** The models that the server knows, by the code of their device records. */
export const deviceCategories = {
  DEVICE_GP_HLV: '智能工牌',
  DEVICE_GP_MINGLUE: '蓝牙工牌',
  DEVICE_GP_MINGLUE_4G: '4G工牌',
  DEVICE_GP_DUDU: 'Wi-Fi工牌',
  DEVICE_BACKPLANE: '录音背板',
}
type CategoryCode = keyof typeof deviceCategories

export interface BoundDevice extends Pick<
  SimulatedDevice,
  'kind' | 'maker' | 'sn' | 'mac' | 'name' | 'version' | 'battery'
> {
  /** Empty when nobody wears it. */
  userId: string
  estateId: string
  categoryCode: CategoryCode
  /** The server reaches it over Wi-Fi or 4G. */
  online: boolean
  /** 1: the server starts and ends its recordings with the receptions. */
  hasInterflow: 0 | 1
  /** 1: it has been given a network. */
  initStatus: 0 | 1
  /** Its service has run out. */
  isExpired?: boolean
  /** The networks that its wearer has saved, as JSON text. */
  personalConfig: string
}

/** The usual model of each maker. */
const usualCategories: Record<string, CategoryCode> = {
  hlv: 'DEVICE_GP_HLV',
  minglue: 'DEVICE_GP_MINGLUE',
  dudu: 'DEVICE_GP_DUDU',
  qix: 'DEVICE_BACKPLANE',
}
const mobile = { maker: 'minglue', categoryCode: 'DEVICE_GP_MINGLUE_4G', online: true } as const

/** Who wears which device, and how it differs from a new one. Those that nobody wears can be bound. */
const facts: Record<string, Partial<BoundDevice>> = {
  HB24010017: { userId: '9001', online: true, hasInterflow: 1 },
  HB24010018: { userId: '9014' },
  HB24010019: { estateId: '1102', online: true },
  HB24010032: { userId: '9032', estateId: '1102' },
  MG23081506: {
    userId: '9013',
    // The password is out of date, so sending this network fails.
    personalConfig: JSON.stringify({ wifiList: [{ name: 'Sales-Office-5G', password: 'sales2023' }] }),
  },
  MG23081508: { userId: '9041', estateId: '1201' },
  QX25030021: { userId: '9011' },
  QX25030023: { userId: '9033', estateId: '1102' },
  // These badges have no Bluetooth, so the simulated phone doesn't know them.
  LG24060031: { ...mobile, userId: '9016', hasInterflow: 1, battery: 67 },
  LG24060032: { ...mobile, battery: 95 },
  LG23020008: { ...mobile, online: false, isExpired: true },
  DD23110204: { maker: 'dudu', userId: '9015', online: true, battery: 58 },
  DD23110205: { maker: 'dudu', userId: '9042', estateId: '1201', online: true, battery: 64 },
}

function device(sn: string): BoundDevice {
  const {
    kind = 'badge',
    mac = '',
    version = '2.1.0',
    ...known
  } = sampleDevices.find(one => one.sn === sn) ?? {}
  const { maker = '', name = sn, battery = 80 } = known as Partial<SimulatedDevice>
  return {
    kind,
    maker,
    sn,
    mac,
    name,
    version,
    battery,
    userId: '',
    estateId: '1101',
    categoryCode: usualCategories[facts[sn]?.maker ?? maker],
    online: false,
    hasInterflow: 0,
    initStatus: maker === 'minglue' ? 0 : 1,
    personalConfig: '',
    ...facts[sn],
  }
}

const all = [...new Set([...sampleDevices.map(({ sn }) => sn), ...Object.keys(facts)])].map(device)

/** A back panel goes by its MAC, a badge by its serial number. */
const numberOf = ({ kind, mac, sn }: BoundDevice) => (kind === 'backPanel' ? mac : sn)

export const devices = {
  all,
  numberOf,
  find: (sn: unknown) => all.find(device => device.sn === String(sn)),
  byNumber: (deviceNo: unknown) =>
    all.find(device => numberOf(device) === String(deviceNo).trim().toUpperCase()),
  /** The user's badge; without one, the back panel. */
  ofUser: (userId: string) =>
    all.find(device => device.userId === userId && device.kind === 'badge') ??
    all.find(device => device.userId === userId),
  isOnline: (device: BoundDevice) => device.online && device.battery > 0,
  supportsInterflow: (device: BoundDevice) =>
    device.hasInterflow === 1 || device.categoryCode === mobile.categoryCode,
}
