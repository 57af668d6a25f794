export interface BadgeFileEntry {
  sn: number
  fileName: string
  size: number
  scene: number
  startTime: number
  endTime: number
  crc: string
  frameSize: number
  transferStatus: number
  sampleRate: number
  channels: number
  marksCount: number
  /** iOS */
  frameMsX2?: number
  bitrateBps?: number
  /** Android and HarmonyOS */
  opusFrameSize?: number
  packetSize?: number
}

const start = [
  'sn',
  'fileName',
  'size',
  'scene',
  'startTime',
  'endTime',
  'crc',
  'frameSize',
  'transferStatus',
]
const android = [...start, 'sampleRate', 'channels', 'opusFrameSize', 'packetSize', 'marksCount']
const columns: Record<string, readonly string[]> = {
  ios: [...start, 'sampleRate', 'channels', 'frameMsX2', 'bitrateBps', 'marksCount'],
  android,
  harmony: android,
}
const texts = ['fileName', 'crc']

/** The panel's file list; one bad row refuses all of it. */
export function parseDeviceFileList(items: string, platform: string): BadgeFileEntry[] {
  const names = Object.hasOwn(columns, platform) && columns[platform]
  if (!names) throw new TypeError(`不支持的背板文件列表平台：${platform}`)
  if (typeof items !== 'string') throw new TypeError('背板文件列表 items 必须是字符串')
  if (!items) return []
  return items.split(';').map((row, index) => {
    const values = row.split('|')
    const line = `背板文件列表第 ${index + 1} 行`
    if (values.length !== names.length)
      throw new TypeError(`${line}应为 ${names.length} 列，实际为 ${values.length} 列`)
    if (!values[1]) throw new TypeError(`${line}缺少 fileName`)
    const entry = names.map((name, column) => {
      const value = values[column]
      if (texts.includes(name)) return [name, value]
      // A blank column is 0.
      const number = Number(value)
      if (!Number.isFinite(number)) throw new TypeError(`${line}的 ${name} 不是有效数字`)
      return [name, number]
    })
    return Object.fromEntries(entry) as BadgeFileEntry
  })
}
