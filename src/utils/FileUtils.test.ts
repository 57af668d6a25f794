/*
 * Checks how attachments are named, downloaded, kept and opened. Dialogs, files and HTTP are
 * mocked, while the page stack and the mask are real, so the tests can change pages during a
 * download and see whether the mask is gone. Naming is tested directly; opening is judged by the
 * calls that reach the mocks.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { copyFile, openFile, removeFile } from '@/platform/files'
import { download } from '@/platform/http'
import { isMasked } from '@/platform/masked'
import { makePage, stack } from '@/platform/pages/stack'
import { documentName, openFileAttachment, sanitizeFileName } from './FileUtils'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/files')
vi.mock('@/platform/http')

// An ending already in the name wins, whatever its case. The "3a" after a dot in "No.3a" doesn't
// count as one, so ".jpg" is added. Without a name, the decoded last part of the URL is used.
it.each([
  ['户型图', 'https://x.net/a/1.pdf?sign=2', '', '户型图.pdf'],
  ['户型图', 'https://x.net/a/1', '.docx', '户型图.docx'],
  ['户型图.xlsx', 'https://x.net/1.pdf', '', '户型图.xlsx'],
  ['样板间 No.3a', 'https://x.net/1.jpg', '', '样板间 No.3a.jpg'],
  ['总图.DWG', 'https://x.net/1.dwg', '', '总图.DWG'],
  ['', 'https://x.net/%E6%88%B7%E5%9E%8B.pdf', '', '户型.pdf'],
  ['', '', '', ''],
])('names "%s" from %s', (name, url, extension, document) =>
  expect(documentName(name, url, extension)).toBe(document),
)

it('makes no path of a name', () => {
  // Outer spaces go and each of `/`, `:`, `\` and `?` becomes an underscore. The dots may stay, as
  // they lead nowhere without a separator.
  expect(sanitizeFileName(' ../a:b\\c?.pdf ')).toBe('.._a_b_c_.pdf')
  expect(sanitizeFileName('  ')).toBe('文件')
})

describe('opening an attachment', () => {
  const open = () => openFileAttachment({ fileType: 'doc', url: '/a.pdf', fileName: '价格/表.pdf' })
  const toasts = () => vi.mocked(showToast).mock.calls.flat()

  // The working defaults are set again for each test, so a failure arranged in one doesn't reach
  // the next.
  beforeEach(() => {
    vi.clearAllMocks()
    vi.mocked(download).mockResolvedValue({ status: 200, filePath: '_temp/1' } as never)
    // Returns the target as the path, so the expected `_doc/` path can be checked in `openFile`.
    vi.mocked(copyFile).mockImplementation(async (_, to) => ({ path: to, name: '', size: 1, type: '' }))
    vi.mocked(openFile).mockResolvedValue()
  })

  it('keeps it once, under a safe name, and shows it', async () => {
    await open()
    expect(removeFile).toHaveBeenLastCalledWith('_temp/1')
    expect(openFile).toHaveBeenCalledWith('_doc/价格_表.pdf', { showMenu: true })
    expect(toasts()).toEqual([])
  })
  it('never opens over another page than the one that asked for it', async () => {
    // The stack is shared by the tests in this file, so it is emptied even if an expectation
    // fails.
    onTestFinished(() => void stack.splice(0))
    stack.push(makePage('/a'))
    const opening = open()
    stack.push(makePage('/b'))
    await opening
    expect(copyFile).toHaveBeenCalled()
    expect(openFile).not.toHaveBeenCalled()
  })
  it('ends the download with its page, and says nothing of it', async () => {
    stack.push(makePage('/a'))
    let abort = () => {}
    // The executor runs at once, so `abort` is already the rejecting function when it is attached
    // to the task below.
    const task = new Promise((_, reject) => (abort = () => reject(new Error('abort'))))
    vi.mocked(download).mockReturnValue(Object.assign(task, { abort }) as never)
    const opening = open()
    // Nothing else settles the download, so the await below would hang if leaving the page didn't
    // abort it.
    stack.pop()
    await opening
    expect(toasts()).toEqual([])
  })
  it('takes the ending from the name that only the download has', async () => {
    vi.mocked(download).mockResolvedValue({ status: 200, filePath: '_temp/1/export.xlsx' } as never)
    // Neither the URL nor the name has an ending here, which leaves the path of the downloaded
    // file.
    await openFileAttachment({ fileType: 'doc', url: '/export?id=7', fileName: '客户画像明细' })
    expect(openFile).toHaveBeenCalledWith('_doc/客户画像明细.xlsx', { showMenu: true })
  })
  // Each failure is a function, so it replaces the default after `beforeEach` has run.
  it.each([
    [
      "a server's error page",
      () => vi.mocked(download).mockResolvedValue({ status: 404, filePath: '_temp/1' } as never),
      '下载失败',
    ],
    ['no network', () => vi.mocked(download).mockRejectedValue(new Error()), '下载失败'],
    ['no room', () => vi.mocked(copyFile).mockRejectedValue(new Error()), '文件保存失败'],
    ['no viewer', () => vi.mocked(openFile).mockRejectedValue(new Error()), '预览失败，请稍后再试'],
  ])('says what failed: %s', async (_, fail, text) => {
    // prettier-ignore
    fail()
    await open()
    expect(toasts()).toEqual([text])
    // The mask must be lifted after a failure too, or the page would stay blocked.
    expect(isMasked()).toBe(false)
  })
  it('does nothing with a film, and says when there is nothing to open', async () => {
    await openFileAttachment({ fileType: 'video', url: '/a.mp4' })
    await openFileAttachment({ fileType: 'doc' })
    // Two calls but one message: the film is passed over silently, and only the missing URL is
    // reported.
    expect(toasts()).toEqual(['文件类型或url不能为空'])
  })
})
