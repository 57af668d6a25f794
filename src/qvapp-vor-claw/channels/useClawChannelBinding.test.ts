/*
 * Runs the channel binding against a fake backend and fake timers, so that minutes of polling pass
 * at once. Each test starts with an unbound channel and a code that is waiting to be scanned, then
 * replaces single answers to move the flow on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { channelStateOf } from './clawChannels'
import { useClawChannelBinding } from './useClawChannelBinding'

const base = '/vorclaw/app/v2/channels'
let backend: ReturnType<typeof useBackend>
let binding: ReturnType<typeof useClawChannelBinding>
/**
 * Puts the base path after the method: 'GET /status' asks for the status below base, and 'GET '
 * with nothing behind it for the channel list itself.
 */
const answer = (request: string, data: unknown) =>
  (backend.answers[request.replace(' ', ` ${base}`)] = { data })

beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend()
  binding = useClawChannelBinding()
  answer('GET /status', { bound: false })
  answer('POST /qr-code', { sessionKey: 'k', qrcodeImgBase64: 'AAAA' })
  answer('GET /qr-code/k', { status: 'waiting' })
})
afterEach(() => {
  backend.end()
  vi.useRealTimers()
})

it('goes from the code through a wait that times out to an active channel', async () => {
  await binding.loadChannel()
  expect(binding).toMatchObject({ bindStatus: 'waiting', qrcodeUrl: 'data:image/png;base64,AAAA' })
  answer('GET /qr-code/k', { status: 'confirmed', channelInstanceId: 'ch' })
  answer('GET /status', { bound: true })
  // The first code poll at 5 s confirms and starts the wait, whose deadline is then 125 s. Checks
  // follow every 4 s, so the one at 121 s still plans another, and the one at 125 s ends the wait.
  await vi.advanceTimersByTimeAsync(124_000)
  expect(binding).toMatchObject({ bindStatus: 'confirmed', channelId: 'ch', activationPolling: true })
  await vi.advanceTimersByTimeAsync(2000)
  expect(binding).toMatchObject({ activationPolling: false, activationReady: false })
  answer('GET /status', { bound: true, externalIdAvailable: true })
  binding.retryActivation()
  // Advancing by zero lets the pending promises settle without reaching the next 4 s pause.
  await vi.advanceTimersByTimeAsync(0)
  expect(binding).toMatchObject({ activationPolling: false, activationReady: true })
})

it.each([
  [null, 'unknown'],
  [{ bound: true, externalIdAvailable: true, channelId: 'ch' }, 'ready'],
  [{ bound: true, externalIdAvailable: false, channelId: 'ch' }, 'pending-activation'],
  [{ bound: false, channelId: 'ch' }, 'expired'],
  [{ bound: false, channelId: null }, 'unbound'],
])('takes %j as %s', (status, state) => expect(channelStateOf(status)).toBe(state))

it.each([
  ['expires', () => vi.advanceTimersByTimeAsync(300_000), '二维码已过期，请重新获取'],
  ['is closed', () => binding.closeChannelBinding(), ''],
  ['cannot be shown', () => binding.handleQrcodeLoadError(), '二维码加载失败，请重新获取'],
])('stops polling when the code %s', async (_, end, channelError) => {
  await binding.loadChannel()
  await end()
  // Forgets the requests made so far, so that only polling after the end would show up. The 20 s
  // that follow would hold four code polls.
  backend.requests.length = 0
  await vi.advanceTimersByTimeAsync(20_000)
  expect([binding.channelError, backend.requests]).toEqual([channelError, []])
})

it.each([
  [{ code: 500 }, { bindStatus: 'disabled', channelId: 'ch', insufficientProjects: ['甲'] }],
  [{ data: { bound: true, channelId: 'ch' } }, { bindStatus: 'confirmed', activationPolling: true }],
  [{ data: { bound: false, channelId: 'ch' } }, { bindStatus: 'waiting', channelSessionKey: 'k' }],
])('asks whether a channel is disabled only without a status: %j', async (status, shown) => {
  // Set directly because answer wraps its value in data, and the failing case needs a body without
  // it.
  backend.answers[`GET ${base}/status`] = status
  answer('GET ', [{ channelId: 'ch', enabled: false }])
  answer('GET /credit-status', { insufficientProjects: ['甲'] })
  await binding.loadChannel()
  expect(binding).toMatchObject(shown)
})
