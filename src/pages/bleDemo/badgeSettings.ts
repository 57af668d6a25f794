/** Changes to a badge's configuration: read the whole record, change one field, write it back. */
import type { BadgeConnection } from '@/composables/useBadgeConnection'
import type { BadgeConfig } from '@/platform/badge'
import { sleep } from '@/qv-base/utils/tools'
import { badgeRecModes, getBadgeConfig, rebootBadge, setBadgeConfig, type BleAnswer } from '@/utils/bleUtils'
import { deepClone } from '@/utils/deepClone'

const refusal = (msg: string): BleAnswer => ({ code: '-1', data: {}, msg })

async function changeConfig(failure: string, isValid: boolean, change: (config: BadgeConfig) => unknown) {
  const read = isValid ? await getBadgeConfig() : undefined
  if (read?.code !== 200) return refusal(failure)
  const config = deepClone(read.data)
  change(config)
  return setBadgeConfig(config)
}

export const setRecordControl = (mode: number) =>
  changeConfig(
    '设置录音模式失败',
    badgeRecModes.some(({ value }) => value === mode),
    config => (config.rec.rectrl = mode),
  )

export const setLights = (isOn: boolean) =>
  changeConfig('设置led失败', typeof isOn === 'boolean', config => (config.sys.led = isOn))

export const setUsbStorage = (isOn: boolean) =>
  changeConfig('设置U盘模式失败', typeof isOn === 'boolean', config => (config.sys.udisk = isOn))

/** Raises a counter in the configuration, to prove that writing works; a success carries the new count. */
export async function testConfig(): Promise<BleAnswer> {
  let eco = 0
  const answer = await changeConfig(
    '获取配置失败',
    true,
    ({ sys }) => (eco = sys.eco = sys.eco >= 99 ? 1 : (sys.eco || 0) + 1),
  )
  return answer.code === 200 ? { ...answer, data: { eco } } : answer
}

/** A typed configuration is a JSON object with at least one key. */
export function parseConfig(text: string): BadgeConfig | undefined {
  try {
    const config = JSON.parse(text)
    return config?.constructor === Object && Object.keys(config).length ? config : undefined
  } catch {
    return undefined
  }
}

/** Applies a setting to one badge after the other, and returns how many took it. */
export async function applyToBadges(
  connection: BadgeConnection,
  names: string[],
  setting: () => Promise<BleAnswer>,
) {
  let done = 0
  for (const name of names) {
    const connected = await connection.connect(name)
    await sleep(100)
    if (connected.code !== 200) continue
    if ((await setting()).code === 200) {
      await sleep(100)
      await rebootBadge()
      done++
      await sleep(100)
    }
    await connection.close()
    await sleep(200)
  }
  return done
}

export const batchResultText = (done: number, total: number) =>
  done === total ? '设置成功' : `设置成功${done}台；失败${total - done}台`
