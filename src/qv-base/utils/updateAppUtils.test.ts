import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { noteRecording } from '@/platform/recording'
import { storage } from '@/platform/storage'
import { provideFeature } from '../features'
import { checkAppUpdate, getLocalVersion, updateObstacle } from './updateAppUtils'

const openUpgradePage = vi.fn(async () => {})
const installUpdate = vi.fn(async () => {})
let offered: object | undefined
let putBack: (() => void)[]

beforeEach(() => {
  storage.clear()
  vi.clearAllMocks()
  putBack = [
    standIn('updates', {
      // Reads `offered` at the time of the call, so a test can change the answer between two
      // checks.
      checkUpdate: async () => offered,
      cloudFileUrl: async (url: string) => url.replace('cloud:/', 'https://cloud'),
      openUpgradePage,
      installUpdate,
    }),
    standIn('http', { download: async ({ url }: { url: string }) => ({ status: 200, filePath: url }) }),
  ]
})
afterEach(() => putBack.forEach(put => put()))

const update = { code: 1, version: '2.0', url: 'cloud://app' }

// The expected values are upgrade pages opened, packages installed and the version stored after
// both checks. A mandatory update opens its page each time and stores nothing; a silent one
// installs once, because its address is remembered.
it.each([
  ['a mandatory update', { ...update, is_mandatory: true }, [2, 0, '']],
  ['one with a dialog, once', { ...update, show_dialog: true }, [1, 0, '2.0']],
  ['one without a dialog', update, [0, 0, '2.0']],
  ['a silent one', { ...update, is_silently: true }, [0, 1, '']],
  ['none', { code: 0 }, [0, 0, '']],
])('handles %s over two checks', async (_, answer, expected) => {
  offered = answer
  await checkAppUpdate()
  await checkAppUpdate()
  expect([openUpgradePage.mock.calls.length, installUpdate.mock.calls.length, getLocalVersion()]).toEqual(
    expected,
  )
})

it('offers an update only once nothing that was entered could be lost by it', async () => {
  offered = { ...update, show_dialog: true }
  // The order counts: the check during input must leave the version unset, or the second check
  // would take the update for one already offered.
  for (const isEntering of [true, false]) {
    provideFeature('forms', { mayCloseAll: async () => true, hasInput: async () => isEntering })
    await checkAppUpdate()
    expect([openUpgradePage.mock.calls.length, getLocalVersion()]).toEqual(isEntering ? [0, ''] : [1, '2.0'])
  }
})

it.each([
  ['an optional update', { show_dialog: true }, false],
  ['one that the user asked for', {}, true],
  ['a mandatory one', { is_mandatory: true }, false],
  ['a silent one', { is_silently: true }, false],
])(
  'cuts off no recording and no upload of one with %s, which comes afterwards',
  async (_, kind, isExplicit) => {
    offered = { ...update, url: `cloud://${JSON.stringify(kind)}`, ...kind }
    const restarts = () => openUpgradePage.mock.calls.length + installUpdate.mock.calls.length
    const end = noteRecording()
    await checkAppUpdate(isExplicit)
    // The version must stay empty too, since storing it would use up the one offer of the optional
    // update.
    expect([restarts(), getLocalVersion()]).toEqual([0, ''])
    end()
    let isSending = true
    provideFeature('phoneRecording', { isSending: () => isSending })
    await checkAppUpdate(isExplicit)
    // The text names the upload, which shows that the recording no longer counts and a second
    // obstacle has taken over.
    expect([restarts(), updateObstacle()]).toEqual([0, '录音上传后可更新'])
    isSending = false
    await checkAppUpdate(isExplicit)
    expect(restarts()).toBe(1)
  },
)

it('shows a declined update again to who asks for it, and forgets it when there is none', async () => {
  offered = { ...update, show_dialog: true }
  await checkAppUpdate()
  // The first check stored "2.0", so only the explicit request opens the page again.
  await checkAppUpdate(true)
  expect(openUpgradePage).toHaveBeenCalledTimes(2)
  expect(openUpgradePage).toHaveBeenLastCalledWith(expect.objectContaining({ url: 'https://cloud/app' }))
  storage.clear()
  // With the stored version gone, the explicit check opens the third page and stores "2.0" anew.
  // The quiet check after it therefore adds none.
  await checkAppUpdate(true)
  await checkAppUpdate()
  expect(openUpgradePage).toHaveBeenCalledTimes(3)
  offered = { code: 0 }
  await checkAppUpdate()
  expect(getLocalVersion()).toBe('')
})
