/*
 * Follows one recording from a wearable panel over Bluetooth to the server, through a reload in
 * mid-transfer and a lost network before the upload. The setup signs in by a request and leaves
 * the phone and the token in module variables for the test. The test steers the simulated devices
 * and network through `window.phone` and reads progress from the newest task in
 * `window.recordingSync`. Its steps depend on their order, as each waits for a state that the one
 * before it brings about.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { qixRecordingSync } from '@/stores/qixRecordingSync'
import { appUrl, openPhone, type Phone } from './phone'

/** 唐澈 wears the back panel of the sample project. */
const wearer = { username: '13800000011', password: 'Abc12345' }
const panelSn = 'QX25030021'

declare global {
  interface Window {
    recordingSync: { sync: ReturnType<typeof qixRecordingSync>; filesIn(folder: string): Promise<unknown[]> }
  }
}

let phone: Phone
let token: string
beforeAll(async () => {
  phone = await openPhone()
  const answer = await phone.page.request.post(appUrl('/login'), { data: wearer })
  token = (await answer.json()).data
  // Runs before the app's own scripts on each page load, so the app starts signed in. Pages
  // without a host, such as about:blank, are left out because storage is not accessible there.
  await phone.page.addInitScript(
    token => location.host && localStorage.setItem('app:_HLV_TOKEN', JSON.stringify(token)),
    token,
  )
  await phone.page.goto(appUrl())
  // The project is chosen on the way to the first tab.
  await phone.page.waitForFunction(
    () => localStorage.getItem('app:_HLV_ESTATE_INFO') && localStorage.getItem('app:_HLV_ROLE_INFO'),
  )
})
// Takes the errors first and closes the phone before judging them, so a failure here leaves no
// browser open.
afterAll(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

/**
 * Right after a reload the object may not exist yet, which the optional chaining turns into more
 * waiting.
 */
const reaches = (status: string) =>
  phone.page.waitForFunction(status => window.recordingSync?.sync.tasks.at(-1)?.status === status, status, {
    timeout: 30_000,
  })
const setNetwork = (network: 'none' | 'wifi') =>
  phone.page.evaluate(network => void (window.phone.network = network), network)
const setSpeed = (ble: number) =>
  phone.page.evaluate(
    ([sn, ble]) => void (window.phone.devices.find(device => device.sn === sn)!.bytesPerSecond.ble = ble),
    [panelSn, ble] as const,
  )

it('brings a recording of the panel to the server through a reload and a lost network', async () => {
  const { page } = phone
  await phone.visit('/dev/sync')
  await setSpeed(100_000)
  await page.evaluate(sn => {
    const panel = window.phone.devices.find(device => device.sn === sn)!
    // Starts from an empty panel that records for half a second, so the files checked at the end
    // stem from this test.
    Object.assign(panel, { files: [], recording: true })
    setTimeout(() => (panel.recording = false), 500)
  }, panelSn)
  // Stops the transfer in the same moment, so that the reload always comes in its middle.
  await page.waitForFunction(sn => {
    const isUnderWay = (window.recordingSync.sync.tasks.at(-1)?.downloadedBytes ?? 0) > 20_000
    if (isUnderWay) window.phone.devices.find(device => device.sn === sn)!.bytesPerSecond.ble = 0
    return isUnderWay
  }, panelSn)

  await phone.visit('/dev/sync')
  await page.waitForFunction(() => window.recordingSync?.sync.transferPhase === 'BLE_ACTIVE')
  // The network goes before the transfer is sped up. The file can then arrive from the panel, but
  // its upload must fail.
  await setNetwork('none')
  await setSpeed(1_000_000)
  await reaches('UPLOAD_FAILED')
  await setNetwork('wifi')
  await reaches('COMPLETED')

  const [task, held, staged] = await page.evaluate(async sn => {
    const task = window.recordingSync.sync.tasks.at(-1)!
    const panel = window.phone.devices.find(device => device.sn === sn)!
    // Copies the task into a plain object that can be passed out of the page.
    return [{ ...task }, panel.files, await window.recordingSync.filesIn('_doc/badge')] as const
  }, panelSn)
  // Once completed, the recording may remain neither on the panel nor in the phone's folder.
  expect([held, staged]).toEqual([[], []])
  const headers = { 'x-auth-token': token }
  const answer = await page.request.get(appUrl(`/ai-voice/app/audio/info?id=${task.uploadRecordId}`), {
    headers,
  })
  expect((await answer.json()).data).toMatchObject({ id: task.uploadRecordId })
  const sound = await page.request.get(appUrl(`/file/storage/${task.fileId}`))
  // Equal length shows that the transfer resumed after the reload neither lost nor repeated bytes.
  expect((await sound.body()).length).toBe(task.size)
}, 90_000)
