/*
 * Steers the simulated phone through `phone` and checks what the app's ordinary functions then
 * answer. Importing the simulator is enough to put it in front of those functions. Its settings
 * and log are shared by all tests here, which is why each one ends with a reset.
 */
import { afterEach, expect, test } from 'vitest'
import { makePage, stack } from './pages/stack'
import { askPermissions } from './permissions'
import { receivePush } from './push'
import { share } from './share'
import { phone } from './simulator'
import { storage } from './storage'
import { canReachInternet, networkType, onNetworkChange, systemInfo } from './system'
import { send } from './http'

afterEach(() => phone.reset())

test('an ordered failure meets as many calls as asked, then the phone works again', async () => {
  phone.fail('share.share', { code: -100, message: '未安装' }, 2)
  await expect(share('chat', { text: 'a' })).rejects.toMatchObject({ code: -100, errMsg: '未安装' })
  await expect(share('chat', { text: 'a' })).rejects.toMatchObject({ code: -100 })
  // The fault is taken before the log is written, so the two failed calls leave no trace in it.
  expect(phone.log).toEqual([])
  await share('chat', { text: 'b' })
  expect(phone.log).toMatchObject([{ call: 'share.share', args: ['chat', { text: 'b' }] }])
})

test('functions that answer at once fail at once', () => {
  // Without a number the order covers one call, so the second `set` works.
  phone.fail('storage.set', { reason: 'failed' })
  expect(() => storage.set('a', 1)).toThrow()
  storage.set('a', 1)
  expect(storage.get('a')).toBe(1)
})

test('without a network nothing is reached, and who listens hears it', async () => {
  const heard: unknown[] = []
  // Set before listening begins, so that `heard` is expected to hold only the later loss.
  phone.network = '4g'
  const stop = onNetworkChange(now => heard.push(now))
  await Promise.resolve()
  phone.network = 'none'
  await expect(send({ url: '/a' })).rejects.toMatchObject({ reason: 'offline' })
  expect([await networkType(), await canReachInternet()]).toEqual(['none', false])
  expect(heard).toEqual([{ connected: false, type: 'none' }])
  stop()
})

test('system and permissions are as set', async () => {
  phone.os = 'harmonyos'
  expect(systemInfo()).toMatchObject({
    platform: 'harmonyos',
    romName: 'HarmonyOS',
    deviceId: expect.stringMatching(/^\w{32}$/),
  })
  phone.permissions['android.permission.RECORD_AUDIO'] = 'denied'
  phone.permissions['android.permission.CAMERA'] = 'granted'
  // Both states are settled, so permissions.askOne answers from the settings without opening a
  // dialog.
  expect(await askPermissions(['android.permission.RECORD_AUDIO', 'android.permission.CAMERA'])).toEqual({
    granted: ['android.permission.CAMERA'],
    deniedPresent: [],
    deniedAlways: ['android.permission.RECORD_AUDIO'],
  })
})

test('a push shows over the app, except on the page that it would open', async () => {
  const chat = (chatId: string) => ({ path: '/pages/messageChat/index', p: { chatId } })
  const opened = makePage('/pages/messageChat/index?type=C2C&chatId=im_1')
  // The top page is what a push is compared with. `type=C2C` is missing from the push and doesn't
  // disturb the match, because only the push's own parameters are checked.
  stack.push(opened)
  await receivePush(chat('im_1'), '沈岚', '在吗')
  await receivePush(chat('im_2'), '周宁', '客户到了')
  stack.pop()
  // Title and text stand next to each other in textContent, hence no space between them.
  expect(document.body.textContent).toContain('周宁客户到了')
  expect(document.body.textContent).not.toContain('在吗')
})
