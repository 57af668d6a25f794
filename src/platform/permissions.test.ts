import { afterEach, expect, it, vi } from 'vitest'
import { askPermissions, permissionState } from './permissions'
import { openMicrophone } from './recorder/microphone'

afterEach(() => vi.unstubAllGlobals())

it('says that the microphone needs HTTPS where the browser only reports it as denied', async () => {
  vi.stubGlobal('isSecureContext', false)
  vi.stubGlobal('navigator', { permissions: { query: async () => ({ state: 'denied' }) } })
  const name = 'android.permission.RECORD_AUDIO'
  const failure = { reason: 'notAvailable', message: expect.stringContaining('HTTPS') }
  expect(await permissionState(name)).toBe('unknown')
  await expect(askPermissions([name])).rejects.toMatchObject(failure)
  await expect(openMicrophone()).rejects.toMatchObject(failure)
})
