import { createApp, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import MLWifiConnectStep1 from '../components/MLWifiConnectStep1.vue'

const seen = ['Lobby', 'Office', 'Sales']
const configOf = (names: string[]) =>
  JSON.stringify({ wifiList: names.map(name => ({ name, password: '' })) })
const sent = vi.fn()
let end: () => void

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  end()
  vi.useRealTimers()
})

/** The choice view over saved networks, with a badge whose scan takes 3 s. */
async function choose(personal: string[], project: string[]) {
  sent.mockClear()
  const config = { personalConfig: configOf(personal), projectConfig: configOf(project) }
  const backend = useBackend({ 'GET /ai-voice/app/visit/manager/device/config': { data: config } })
  const answer = (data: unknown = null) => ({ code: 200, data, msg: '' })
  const scan = () =>
    new Promise(done => setTimeout(done, 3000, answer(seen.map(ssid => ({ ssid, rssi: -50 })))))
  const putBack = standIn('badge', { init: async () => answer(), scanWifi: scan })
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp({ render: () => h(MLWifiConnectStep1, { params: { deviceNo: 'B' }, onSend: sent }) })
  app.mount(root)
  end = () => {
    app.unmount()
    root.remove()
    putBack()
    backend.end()
  }
  await vi.advanceTimersByTimeAsync(100)
}
const tap = (text: string) =>
  [...document.querySelectorAll('button')].findLast(one => one.textContent?.trim() === text)!.click()

async function send() {
  await vi.advanceTimersByTimeAsync(5000)
  tap('发送WIFI到工牌')
  await vi.advanceTimersByTimeAsync(500)
  return sent.mock.calls[0]?.[0].map(({ name }: { name: string }) => name)
}

it.each([
  ['the user’s own first', ['Home', 'Sales'], ['Office', 'Lobby'], ['Sales']],
  ['the project’s, when the user has none in reach', ['Home'], ['Office', 'Lobby'], ['Office']],
  ['none, when none is in reach', ['Home'], [], undefined],
])('offers one network that the badge sees: %s', async (_, personal, project, expected) => {
  await choose(personal, project)
  expect(await send()).toEqual(expected)
})

it('keeps the network that was chosen during the scan', async () => {
  await choose(['Home', 'Sales'], [])
  tap('Home')
  expect(await send()).toEqual(['Home'])
})
