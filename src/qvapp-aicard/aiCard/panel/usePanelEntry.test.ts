import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { usePanelEntry } from './usePanelEntry'

const page = vi.hoisted(() => ({ hide() {}, opened: [] as string[] }))
vi.mock('@/platform/pages', async original => ({
  ...(await original<typeof import('@/platform/pages')>()),
  onPageHide: (hook: () => void) => (page.hide = hook),
  openPage: (url: string) => page.opened.push(url),
}))
const undo: (() => void)[] = []
afterEach(() => undo.splice(0).forEach(step => step()))

/** `statuses`: what the phone answers to one readiness check after the other. */
function entry(...statuses: string[]) {
  setActivePinia(createPinia())
  setEstateInfoSync({ id: '1' })
  page.opened = []
  const toasts: string[] = []
  const readiness = async () => {
    const status = statuses.shift()
    if (!status) throw new Error('broken')
    return { ready: status === 'READY', status, errorCode: '', errorMessage: '' }
  }
  undo.push(
    standIn('backPanel', { readiness }),
    standIn('dialogs', { showToast: (title: string) => toasts.push(title) }),
    standIn('permissions', { openSettings: () => Promise.reject(new Error('no settings')) }),
  )
  return { ...usePanelEntry(() => [{ estateId: '1', deviceInfoList: [] }]), toasts }
}

it.each([
  [['READY'], 1, '', []],
  [['NOT_ASKED', 'READY'], 1, '', []],
  [['NOT_ASKED', 'PERMISSION_BLOCKED'], 0, 'permissionDenied', []],
  [['NOT_ASKED', 'WAITING_FOREGROUND'], 0, '', []],
  [['NOT_ASKED', 'BUSY'], 0, '', ['蓝牙暂不可用，请稍后重试']],
  [[], 0, '', ['检查蓝牙状态失败，请重试']],
])('adds a back panel when the phone answers %j', async (statuses, opened, problem, toasts) => {
  const made = entry(...statuses)
  await made.openBackplane({})
  expect([page.opened.length, made.problem.type, made.toasts]).toEqual([opened, problem, toasts])
})

it('explains the settings that it cannot open, and opens the chosen back panel after the retry', async () => {
  const made = entry('BLUETOOTH_DISABLED', 'READY')
  await made.openBackplane({})
  await made.handleBackplaneErrorPrimary('bluetoothDisabled')
  expect(made.problem.manualHelp).toContain('设置 → 蓝牙')
  await made.handleBackplaneErrorPrimary('bluetoothDisabled')
  expect([page.opened.length, made.problem.type, made.problem.manualHelp]).toEqual([1, '', ''])
})

it('opens nothing for another project’s back panel, or after the page was left', async () => {
  const made = entry('READY', 'READY')
  await made.openBackplane({ deviceNo: 'AA:BB' })
  expect(made.unauthorizedBackplane.value).toBe('AA:BB')
  const check = made.openBackplane({})
  page.hide()
  await check
  expect(page.opened).toEqual([])
})
