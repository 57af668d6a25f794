import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { simulatedBadge, type BadgeWorld } from '@/platform/badge/library'
import { standIn } from '@/platform/phone'
import { sampleDevices } from '@/platform/simulator/devices'
import { initBadgeSdk } from '@/utils/bleUtils'
import { applyToBadges, batchResultText, parseConfig, setLights, testConfig } from './badgeSettings'

let putBack: () => void
let configs: BadgeWorld['configs']
beforeEach(() => {
  vi.useFakeTimers()
  // Only B is out of reach, so a run over all three gives 2 done and 1 failed.
  const badges = ['A', 'B', 'C'].map(sn => ({ ...sampleDevices[0], sn, maker: 'minglue', near: sn !== 'B' }))
  configs = reactive({
    C: { wifi: { ssid: 'Office', key: '' }, rec: { rectrl: 4 }, sys: { led: true, udisk: true, eco: 99 } },
  })
  putBack = standIn('badge', {
    ...simulatedBadge({ badges: () => badges, isBluetoothOn: () => true, configs }),
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

async function apply(names: string[], setting: Parameters<typeof applyToBadges>[2]) {
  await initBadgeSdk('minglue')
  // Not awaited yet: the pauses between badges end only when the fake timers are run on the next
  // line.
  const done = applyToBadges(effectScope().run(useBadgeConnection)!, names, setting)
  await vi.runAllTimersAsync()
  return batchResultText(await done, names.length)
}

it('changes one field on each badge in reach and counts the others as failed', async () => {
  expect(await apply(['A', 'B', 'C'], () => setLights(false))).toBe('设置成功2台；失败1台')
  expect(configs.A?.sys.led).toBe(false)
  expect(configs.C).toMatchObject({
    wifi: { ssid: 'Office' },
    rec: { rectrl: 4 },
    sys: { led: false, udisk: true },
  })
})

it('wraps the test counter after 99', async () => {
  expect(await apply(['C'], testConfig)).toBe('设置成功')
  // The counter started at 99, so it goes to 1, not to 100 or 0.
  expect(configs.C?.sys.eco).toBe(1)
})

it.each(['', '{}', '[1]', 'null', '"a"'])('refuses the configuration %j', text => {
  expect(parseConfig(text)).toBeUndefined()
})
