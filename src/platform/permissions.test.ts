/*
 * Checks the permission functions against faked globals: first a page without a secure context,
 * then a fake native side reached through the script printed in the shell's documentation. The
 * facility functions look for a shell at each call, so installing one after the imports still
 * takes effect.
 */
import { readFileSync } from 'node:fs'
import { afterEach, expect, it, vi } from 'vitest'
import { askPermissions, permissionState } from './permissions'
import { openMicrophone } from './recorder/microphone'
import { scanCode } from './scan'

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

it.each([
  ['says that the microphone is refused for good', { result: 'denied' }, 'denied'],
  ['has no such function', { error: { reason: 'notAvailable', code: 0, message: '' } }, 'notAsked'],
])('runs with the script of docs/phone-shell.md and a native side that %s', async (_, answer, state) => {
  // Takes the first js block of the document; without one the destructuring throws and the test
  // fails.
  const [, script] = /```js\n([^]*?)```/.exec(readFileSync('docs/phone-shell.md', 'utf8'))!
  const calls: string[] = []
  const postMessage = (text: string) => {
    const { id, call } = JSON.parse(text)
    calls.push(call)
    queueMicrotask(() => (window as any).fromNative(JSON.stringify({ id, ...answer })))
  }
  vi.stubGlobal('native', { postMessage })
  // Stubbed before the script runs, so that the clean-up after the test also takes away the shell
  // that the script puts there.
  vi.stubGlobal('phoneShell', undefined)
  vi.stubGlobal('navigator', { permissions: { query: async () => ({ state: 'prompt' }) } })
  new Function(script)()

  // In the second row the native side answers `notAvailable`, so the browser's `prompt` decides
  // and becomes `notAsked`.
  expect(await permissionState('android.permission.RECORD_AUDIO')).toBe(state)
  // Newer Android versions know it by another name.
  expect(await permissionState('android.permission.BLUETOOTH')).toBe('granted')
  // The web view's own scanner.
  await expect(scanCode()).rejects.toMatchObject({ message: '当前浏览器无法使用摄像头' })
  // The Bluetooth question and the scan never reached the native side.
  expect(calls).toEqual(['ready', 'permissions.permissionState'])
})
