/*
 * Works through the badge pages against simulated devices, whose state is changed directly to
 * bring about lost connections or quick transfers. A test opens its own phone and leaves it in the
 * shared variable, where the helpers and the closing step find it. Most sign in through open();
 * the phone shell test opens the phone itself, because its script must be in place before the
 * first visit. After each test the phone is closed and its collected errors must be empty.
 */
import { readFileSync } from 'node:fs'
import { afterEach, expect, it } from 'vitest'
import { simulatedBadge } from '@/platform/badge/library'
import { sampleDevices } from '@/platform/simulator/devices'
import type { Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

let phone: Phone
afterEach(async () => {
  const { errors } = phone
  // Closes before the check, so the phone doesn't stay open when the check throws.
  await phone.close()
  expect(errors).toEqual([])
})

/** Each test signs in as a consultant whose devices no other test uses. */
async function open(account: string, url: string) {
  phone = await openPhone({ as: account as Account })
  await phone.visit(url)
}
const tap = (name: string) => phone.page.getByRole('button', { name, exact: true }).last().click()
const sees = (text: string, timeout?: number) => phone.page.getByText(text).last().waitFor({ timeout })

it('starts and ends a recording over Bluetooth, and says so when the badge goes out of reach', async () => {
  await open('13800000041', '/qvapp-aicard/aiCard/cardList')
  await sees('蓝牙已连接')
  await tap('开始录音')
  await sees('录音中')
  // Changes the simulated device in the page and returns its recording flag. An empty change only
  // reads the flag. The device is spread into a plain object before the flag is taken.
  const badge = (change: object) =>
    phone.page.evaluate(
      change =>
        ({
          ...Object.assign(
            window.phone.devices.find(({ sn }) => sn === 'MG23081508')!,
            change,
          ),
        }).recording,
      change,
    )
  // The badge goes on recording out of reach; only the connection is lost.
  expect(await badge({ near: false })).toBe(true)
  await sees('当前工牌设备离线')

  await badge({ near: true })
  await tap('重新连接')
  await tap('重新连接')
  await tap('结束录音')
  await sees('正在等待接访单匹配')
  expect(await badge({})).toBe(false)
})

it('receives with a badge that a phone shell connects by the script of docs/phone-shell.md', async () => {
  // Takes the first js block of the document, up to the nearest closing fence, so the documented
  // script is itself what runs.
  const [, script] = /```js\n([^]*?)```/.exec(readFileSync('docs/phone-shell.md', 'utf8'))!
  phone = await openPhone({ as: '13800000041' as Account })
  const { page } = phone
  // A copy, so that changing near and recording leaves the shared sample as it was.
  const device = { ...sampleDevices.find(({ sn }) => sn === 'MG23081508')! }
  const { onDisconnect, look, ...badge } = simulatedBadge({
    badges: () => [device],
    isBluetoothOn: () => true,
    configs: {},
  })
  // The calls the shell answers, by name: a method x of the simulated badge is reached as
  // "badge.x". The two members taken out above are for the test's own use.
  const functions: Record<string, (...args: any[]) => unknown> = {
    ...Object.fromEntries(Object.entries(badge).map(([name, work]) => [`badge.${name}`, work])),
    'bluetooth.bluetoothState': () => ({ available: true }),
  }
  // The test may have ended before the last answer.
  const tell = (message: object) =>
    page.evaluate(text => (window as any).fromNative(text), JSON.stringify(message)).catch(() => {})
  onDisconnect(() => void tell({ event: 'badgeLost' }))
  // The shell's side of the exchange. JSON writes an undefined argument in a list as null, so null
  // is turned back into undefined before the call. An unknown call gets an error under the same
  // id, so it doesn't wait for ever.
  await page.exposeFunction('toNative', async (text: string) => {
    const { id, call, args } = JSON.parse(text)
    const answer = functions[call]
      ? { id, result: await functions[call](...args.map((arg: unknown) => arg ?? undefined)) }
      : { id, error: { reason: 'notAvailable', code: 0, message: call } }
    await tell(answer)
    // Sends the same answer a second time, so the script has to cope with an id that is already
    // settled.
    await tell(answer)
  })
  // Runs before the page's own scripts on each load. The native object comes first, then the
  // script that talks through it.
  await page.addInitScript(`window.native = { postMessage: text => toNative(text) }\n${script}`)

  await phone.visit('/qvapp-aicard/aiCard/cardList')
  await sees('蓝牙已连接')
  await tap('开始录音')
  await sees('录音中')
  expect(device.recording).toBe(true)
  // This device lives in the test process, not in the page, so its fields are set here directly.
  device.near = false
  look()
  await sees('当前工牌设备离线')
  device.near = true
  await tap('重新连接')
  await tap('重新连接')
  await tap('结束录音')
  // Waits for the start button to return, so the flag is read after the recording has ended.
  await phone.page.getByRole('button', { name: '开始录音', exact: true }).waitFor()
  expect(device.recording).toBe(false)
})

it('searches when an edited range is closed, and restores the form when all filters are cancelled', async () => {
  await open('manager', '/qvapp-aicard/aiCard/cardList')
  await phone.top.locator('article').first().waitFor()
  const nextSearch = async () => (await phone.page.waitForRequest(/app\/visit\/page/)).postDataJSON()

  await tap('全部筛选')
  await phone.page.getByRole('radio', { name: '特殊来访' }).click()
  await tap('关闭')
  await tap('互动率')
  // The letter is dropped, so "3x0" is sent as 30, and the untouched upper end is sent as 100.
  await phone.page.getByLabel('最低互动率').fill('3x0')
  // The wait begins before the tap; the other way round, a quick request could be missed.
  const [sent] = await Promise.all([nextSearch(), tap('关闭')])
  expect(sent).toMatchObject({ page: 1, interactionRateMin: 30, interactionRateMax: 100 })
  // The radio was chosen but the form closed without confirming, so the choice must not reach the
  // search.
  expect(sent.visitSpecial).toBeFalsy()
})

// The wait for the connection alone may take 60 seconds, hence the longer limit.
it('binds a new badge by its number and puts it on Wi-Fi', { timeout: 150_000 }, async () => {
  await open('13800000015', '/qvapp-aicard/aiCard/devices')
  await tap('添加设备')
  await phone.page.getByText('4G佩戴式工牌').click()
  await phone.page.getByPlaceholder('请输入工牌ID').fill('MG23081507')
  await tap('下一步')
  await tap('确认绑定')
  await tap('完成')
  await tap('初始化')
  await tap('立即配置')
  await tap('下一步：为工牌联网')
  await tap('选择其它WIFI')
  await phone.page.getByText('云栖雅苑-访客').click()
  await phone.page.getByPlaceholder('请输入', { exact: true }).fill('88886666')
  await tap('确定')
  await phone.page.getByRole('dialog').getByRole('button', { name: '发送WIFI到工牌' }).click()
  await sees('设备已连接成功', 60_000)
  await tap('查看设备')
  await phone.page.getByText('在线', { exact: true }).click()
  await phone.top.getByRole('button', { name: '云栖雅苑-访客 当前连接' }).waitFor()
})

it(
  'refuses another project’s back panel, connects a free one and syncs its recording',
  { timeout: 150_000 },
  async () => {
    await open('13800000014', '/qvapp-aicard/aiCard/devices')
    // Brings all devices near and speeds up their transfers, so the recording can sync within the
    // 60 seconds allowed below.
    await phone.page.evaluate(() => {
      for (const device of window.phone.devices)
        Object.assign(device, { near: true, bytesPerSecond: { ble: 2e5, wifi: 1e6 } })
    })
    const connect = (name: string) =>
      phone.top.locator('article', { hasText: name }).getByRole('button').click()
    await tap('添加设备')
    await phone.page.getByText('磁吸录音背板').click()
    await connect('录音背板-3023')
    await sees('设备未授权到当前项目')
    await tap('重新选择设备')
    await connect('录音背板-3022')
    // The same button name comes on two steps in a row, so it is tapped twice.
    for (const step of ['下一步', '下一步', '进入设备']) await tap(step)
    await sees('已完成 1/1', 60_000)
  },
)

it('reads the files of the consultant’s own badge, and opens no network page that can’t serve it', async () => {
  await open('consultant', '/qvapp-aicard/aiCard/device-detail?deviceNo=HB24010017')
  await phone.top.getByText('在线', { exact: true }).click()
  await phone.top.getByRole('button', { name: '本地录音文件列表' }).click()
  await phone.top.getByText('录音开始时间：').first().waitFor({ timeout: 20_000 })
})
