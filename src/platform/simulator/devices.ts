/** Plain data, so that the local back end can bind the same devices. */
export interface SimulatedDevice {
  kind: 'badge' | 'backPanel'
  maker: string
  sn: string
  mac: string
  name: string
  near: boolean
  /** A badge that is found, but turns every connection down. */
  refuses?: boolean
  battery: number
  version: string
  recording: boolean
  supportWifi: boolean
  /** What it sees, with the right password. */
  networks: { ssid: string; key: string; rssi: number }[]
  /** The network that it is already set to. */
  wifi?: { ssid: string; key: string }
  /** Times in ms, sizes in bytes. */
  files: { fileName: string; sn: number; size: number; startTime: number; endTime: number; url: string }[]
  bytesPerSecond: { ble: number; wifi: number }
}

const networks = [
  { ssid: '云栖雅苑-案场', key: 'yunqi2024', rssi: -46 },
  { ssid: '云栖雅苑-访客', key: '88886666', rssi: -58 },
  { ssid: 'Sales-Office-5G', key: 'sales-5g', rssi: -71 },
]

/** Talks with two voices, as the local back end serves them. */
export const sampleTalks = [
  { url: '/local-backend/device/price-talk.mp3', size: 244809, seconds: 122 },
  { url: '/local-backend/device/first-visit.mp3', size: 810297, seconds: 405 },
  { url: '/local-backend/device/phone-follow-up.mp3', size: 152937, seconds: 76 },
  { url: '/local-backend/device/short.mp3', size: 50697, seconds: 25 },
]

const two = (value: number) => String(value).padStart(2, '0')
const stamp = (time: Date) =>
  `${time.getFullYear()}${two(time.getMonth() + 1)}${two(time.getDate())}${two(time.getHours())}${two(time.getMinutes())}${two(time.getSeconds())}`

/** The file of a recording that ended at `endTime`. */
export function recordedFile(
  device: Pick<SimulatedDevice, 'sn' | 'files'>,
  endTime: number,
): SimulatedDevice['files'][number] {
  const number = Math.max(0, ...device.files.map(file => file.sn)) + 1
  const { url, size, seconds } = sampleTalks[number % sampleTalks.length]
  const startTime = endTime - seconds * 1000
  return {
    fileName: `${device.sn}_${stamp(new Date(startTime))}_${number}.mp3`,
    sn: number,
    size,
    startTime,
    endTime,
    url,
  }
}

/** Talks of the last two days (hours before midnight), at times that stay the same all day. */
function talks(sn: string, hours: number[]) {
  const files: SimulatedDevice['files'] = []
  const today = new Date().setHours(0, 0, 0, 0)
  for (const hour of hours) files.push(recordedFile({ sn, files }, today - hour * 3600_000))
  return files
}

const device = (
  given: Pick<SimulatedDevice, 'kind' | 'maker' | 'sn' | 'mac'> & Partial<SimulatedDevice>,
): SimulatedDevice => ({
  name: given.sn,
  near: true,
  battery: 82,
  version: 'V2.3.8',
  recording: false,
  supportWifi: true,
  networks: networks.map(network => ({ ...network })),
  files: [],
  bytesPerSecond: { ble: 24_000, wifi: 1_500_000 },
  ...given,
})

/** What `phone.devices` begins with. */
export const sampleDevices: SimulatedDevice[] = [
  device({
    kind: 'badge',
    maker: 'hlv',
    sn: 'HB24010017',
    mac: 'C4:2D:1E:00:17:A1',
    wifi: { ssid: '云栖雅苑-案场', key: 'yunqi2024' },
    files: talks('HB24010017', [38, 14, 9]),
  }),
  device({
    kind: 'badge',
    maker: 'minglue',
    sn: 'MG23081506',
    mac: 'C4:2D:1E:15:06:B2',
    battery: 46,
    version: '1.9.12',
    files: talks('MG23081506', [10]),
  }),
  device({
    kind: 'badge',
    maker: 'hlv',
    sn: 'HB24010018',
    mac: 'C4:2D:1E:00:18:A2',
    near: false,
    battery: 9,
  }),
  device({
    kind: 'backPanel',
    maker: 'qix',
    sn: 'QX25030021',
    mac: 'E8:31:CD:30:21:0A',
    name: '录音背板-3021',
    version: '3.1.4',
    files: talks('QX25030021', [37, 33, 13, 8]),
  }),
  device({
    kind: 'backPanel',
    maker: 'qix',
    sn: 'QX25030022',
    mac: 'E8:31:CD:30:22:0B',
    name: '录音背板-3022',
    battery: 31,
    version: '2.8.0',
    supportWifi: false,
    files: talks('QX25030022', [11]),
  }),
  device({
    kind: 'backPanel',
    maker: 'qix',
    sn: 'QX25030023',
    mac: 'E8:31:CD:30:23:0C',
    name: '录音背板-3023',
    near: false,
  }),
  device({ kind: 'badge', maker: 'minglue', sn: 'MG23081507', mac: 'C4:2D:1E:15:07:B3', version: '1.9.12' }),
  device({ kind: 'badge', maker: 'minglue', sn: 'MG23081508', mac: 'C4:2D:1E:15:08:B4', version: '1.9.12' }),
  device({ kind: 'badge', maker: 'hlv', sn: 'HB24010019', mac: 'C4:2D:1E:00:19:A3' }),
  device({ kind: 'badge', maker: 'hlv', sn: 'HB24010032', mac: 'C4:2D:1E:00:32:A4' }),
]
