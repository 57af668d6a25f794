import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { askPermissions } from '@/platform/permissions'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { isPermissionFlowActive, listenerFunc, stopFunc } from './permissionListener'
import { setNotice } from './sysAbility'
import { openSystemSetting } from './tools'

const microphone = 'android.permission.RECORD_AUDIO'
let state: string
let banners: { title: string; content: string }[]
let shown: number
let questions: { content: string }[]
const putBack: (() => void)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  state = 'notAsked'
  banners = []
  shown = 0
  questions = []
  putBack.push(
    standIn('system', { systemInfo: () => ({ platform: 'android' }) }),
    standIn('permissions', { permissionState: async () => state, askOne: async () => (state = 'granted') }),
    standIn('dialogs', { ask: async (question: { content: string }) => (questions.push(question), false) }),
    standIn('overlay', {
      showBanner(banner: { title: string; content: string }) {
        banners.push(banner)
        shown += 1
        return () => (shown -= 1)
      },
    }),
  )
  listenerFunc()
})
afterEach(() => {
  stopFunc()
  putBack
    .splice(0)
    .reverse()
    .forEach(end => end())
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('explains the permission while the system asks, in the words of the page', async () => {
  storage.set('curPage', 'pages/messageChat/index')
  await askPermissions([microphone])
  await vi.advanceTimersByTimeAsync(0)
  expect(banners).toEqual([{ title: '麦克风权限使用说明', content: '将获取麦克风权限，用于发送语音消息' }])
  expect([shown, questions.length]).toEqual([0, 0])
})

it('offers the settings when the system does not ask any more', async () => {
  state = 'denied'
  await askPermissions([microphone])
  await vi.advanceTimersByTimeAsync(0)
  expect(banners).toEqual([])
  expect(questions).toMatchObject([{ title: '温馨提示', confirmText: '去设置' }])
  expect(questions[0].content).toMatch(/^开启麦克风权限后，才能/)
})

it.each<[string, () => unknown]>([
  ['a refused permission', () => askPermissions([microphone])],
  ['notifications', setNotice],
  ['the app', openSystemSetting],
])('says what to do where the settings for %s cannot be opened', async (_, open) => {
  const showToast = vi.fn()
  putBack.push(standIn('dialogs', { showToast, ask: async () => true }))
  state = 'denied'
  await open()
  await vi.advanceTimersByTimeAsync(0)
  expect(showToast.mock.calls).toEqual([['请在浏览器中打开设置']])
})

it('goes on listening over the hide that a question causes, and ends the flow a second later', async () => {
  let grant = () => {}
  putBack.push(
    standIn('permissions', { askOne: () => new Promise<boolean>(resolve => (grant = () => resolve(true))) }),
  )
  const asked = askPermissions([microphone])
  await vi.advanceTimersByTimeAsync(0)
  stopFunc()
  expect([shown, isPermissionFlowActive()]).toEqual([1, true])
  state = 'granted'
  grant()
  await asked
  await vi.advanceTimersByTimeAsync(999)
  expect([shown, isPermissionFlowActive()]).toEqual([0, true])
  await vi.advanceTimersByTimeAsync(1)
  expect(isPermissionFlowActive()).toBe(false)
  stopFunc()
  await askPermissions([microphone])
  expect(banners).toHaveLength(1)
})
