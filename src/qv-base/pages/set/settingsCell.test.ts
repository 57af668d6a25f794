import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, ref, toValue } from 'vue'
import { standIn } from '@/platform/phone'
import { noteRecording } from '@/platform/recording'
import { mount } from '@/qv-base/testing/mount'
import { provideFeature } from '../../features'
import SettingsRows from './components/SettingsRows.vue'
import { checkUpdateInto, openCell, updateRow, useHiddenEntry } from './settingsCell'

let putBack: (() => void)[] = []
afterEach(() => {
  putBack.forEach(put => put())
  putBack = []
  vi.useRealTimers()
})

const newer = {
  code: 1,
  version: '2.1.0',
  url: '',
  contents: '',
  message: '',
  is_mandatory: false,
  show_dialog: false,
}

it.each([
  ['a newer version', { ...newer, is_silently: false }, '发现新版本，2.1.0'],
  ['a silent one', { ...newer, is_silently: true }, '已是最新版本'],
  ['none', { code: 0 }, '已是最新版本'],
  ['a failed check', { code: -1 }, '检查更新失败'],
  ['no answer', new Error('offline'), '检查更新失败'],
])('says what the check found: %s', async (_, found, text) => {
  const opened: unknown[] = []
  const row = updateRow()
  // Filled from inside the check, since the waiting look is gone again once `checkUpdateInto`
  // returns.
  const during: unknown[] = []
  putBack.push(
    standIn('http', { download: async () => ({ status: 500, filePath: '' }) }),
    standIn('updates', {
      checkUpdate: async () => {
        during.push(row.value, row.disabled)
        if (found instanceof Error) throw found
        return found
      },
      openUpgradePage: async () => void opened.push(1),
    }),
  )
  await checkUpdateInto(row, '发现新版本，', true)
  expect([...during, toValue(row.value), row.disabled, opened.length]).toEqual([
    '检查中',
    true,
    text,
    false,
    text.startsWith('发现') ? 1 : 0,
  ])
})

it('names what an update waits for only as long as it does', async () => {
  const isSending = ref(true)
  provideFeature('phoneRecording', { isSending: () => isSending.value })
  putBack.push(standIn('updates', { checkUpdate: async () => newer }))
  // The list sees the later assignments of `checkUpdateInto` only if they go through a reactive
  // row.
  const row = reactive(updateRow())
  const { root } = mount(SettingsRows, { list: [row] })
  const endRecording = noteRecording()
  // Both obstacles hold by now, and the recording is named first. The row's value is a function,
  // so the text follows each change without a second check.
  await checkUpdateInto(row, '最新版本', true)
  await expect.poll(() => root.textContent).toContain('录音结束后可更新')
  endRecording()
  await expect.poll(() => root.textContent).toContain('录音上传后可更新')
  isSending.value = false
  await expect.poll(() => root.textContent).toContain('最新版本2.1.0')
})

it('keeps "&" and "#" of a web address', async () => {
  const urls: string[] = []
  putBack.push(standIn('pages', { openPage: async (url: string) => ({ ok: urls.push(url) > 0 }) }))
  await openCell({ id: 9, label: '规则', webview: 'https://x.cn/a?b=1&c=2#d', directBack: true })
  // Left as they are, `&` would end the `url` parameter and `#` the whole query, and the page
  // would lose `c=2#d`.
  expect(urls).toEqual([
    '/qv-base/pages/webview/direct-back?url=https%3A%2F%2Fx.cn%2Fa%3Fb%3D1%26c%3D2%23d&title=%E8%A7%84%E5%88%99',
  ])
})

it('opens the hidden entry at the seventh quick tap', () => {
  vi.useFakeTimers()
  const scope = effectScope()
  const tap = scope.run(() => useHiddenEntry())!
  const taps = (count: number) => Array.from({ length: count }, tap)
  expect(taps(6)).not.toContain(true)
  // 1 ms past the limit the count is back at 0, so the six taps before it do not help the next
  // seven.
  vi.advanceTimersByTime(601)
  expect(taps(7)).toEqual([...Array(6).fill(false), true])
  expect(taps(6)).not.toContain(true)
  scope.stop()
})
