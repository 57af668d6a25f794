import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { pageUrl, splitUrl } from '@/platform/pages'
import { events } from '@/platform/events'
import { PhoneError, standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '../../testing/backend'
import { setLoginInfoSync, setToken } from '../../utils/store'
import { webPageOf } from './address'
import { guessExtension } from './fileActions'
import { createSafeAreaSender, readMessage } from './messages'
import { handleMessage, type WebPageHost } from './pageActions'

const queryOf = (query: Record<string, unknown>) => splitUrl(pageUrl('/a', query)).query

describe('the address of a web page', () => {
  it.each([
    [
      'takes the page’s other keys',
      { url: 'https://x.cn/a?b=1', b: 2, c: '3&4', d: '', title: 'T' },
      'https://x.cn/a?b=1&c=3%264',
      true,
    ],
    ['begins a query', { url: 'https://x.cn/a', id: 1 }, 'https://x.cn/a?id=1', true],
    ['hides the bar by the page’s query', { url: 'https://x.cn', hideNav: 1 }, 'https://x.cn', false],
    [
      'hides the bar by the address',
      { url: 'https://x.cn?showNav=false' },
      'https://x.cn?showNav=false',
      false,
    ],
    [
      'fills the screen by either spelling',
      { url: 'https://x.cn?isFullscrenn=true' },
      'https://x.cn?isFullscrenn=true',
      false,
    ],
    ['stays empty', { id: 1 }, '', true],
  ])('%s', (_, query, src, showNav) => {
    expect(webPageOf(queryOf(query), true)).toMatchObject({ src, showNav })
  })

  it.each([
    ['https://x.cn', true],
    [`${location.origin}/web/any`, true],
    [`${location.origin}/web/summary`, false],
  ])('hides the bar only when it is known: %s', (url, showNav) => {
    for (const query of [{ url, hideNav: 1 }, { url, isFullscreen: 1 }, { url: `${url}?showNav=0` }])
      expect(webPageOf(queryOf(query), false)).toMatchObject({ showNav })
  })

  it('is kept as written when it does not decode', () => {
    const { query } = splitUrl('/a?url=https://x.cn/100%&title=100%&item=%7B%22id%22%3A%221%22%7D')
    expect(webPageOf(query, true)).toMatchObject({
      src: 'https://x.cn/100%',
      title: '100%',
      entryItem: { id: '1' },
    })
  })
})

it.each([
  [
    { action: 'share', payload: { url: 'u' } },
    { action: 'share', payload: { url: 'u' } },
  ],
  [
    [{ action: 'copyLink', link: 'l' }, { action: 'close' }],
    { action: 'copyLink', payload: { action: 'copyLink', link: 'l' } },
  ],
  ['{"action":"close"}', { action: 'close', payload: { action: 'close' } }],
  [' close ', { action: 'close', payload: { action: 'close' } }],
  ['  ', undefined],
  ['12', undefined],
  [null, undefined],
])('reads the message %j', (data, message) => expect(readMessage(data)).toEqual(message))

it('keeps the pair of edges until the page has loaded, then sends it once and in order', () => {
  const sent: string[] = []
  let isThere = false
  const sender = createSafeAreaSender(
    ({ action, payload }) => isThere && sent.push(`${action} ${payload.navHeight}`) > 0,
    () => true,
  )
  sender.send()
  isThere = true
  sender.loaded()
  expect(sent).toEqual(['safeAreaResponse 44', 'qvSafeArea 44'])
  sender.loaded()
  expect(sent).toHaveLength(4)
})

it.each([
  ['https://x.cn/a/B.PNG?w=1#x.gif', '.png'],
  ['https://x.cn/a.png/b', '.jpg'],
  ['https://x.cn/a?f=b.png', '.jpg'],
])('names the picture of %s', (address, extension) => expect(guessExtension(address)).toBe(extension))

describe('what a web page asks for', () => {
  let backend: ReturnType<typeof useBackend>
  let opened: string[]
  let calls: unknown[]
  let putBack: (() => void)[]
  let answer: unknown = { status: 200, filePath: '_doc/x.png' }
  const host: WebPageHost = { isEntryTrusted: true, sendSafeArea: () => void calls.push('edges') }

  beforeEach(() => {
    storage.clear()
    setToken('T')
    backend = useBackend()
    opened = []
    calls = []
    const reply = async () => {
      if (answer instanceof Error) throw answer
      return answer
    }
    putBack = [
      standIn('pages', {
        openPage: async (url: string) => ({ ok: opened.push(decodeURIComponent(url)) > 0 }),
      }),
      standIn('http', { download: reply }),
      standIn('files', {
        copyFile: async (_: string, path: string) => ({ path }),
        removeFile: async () => true,
        filesIn: async () => [],
        openFile: async () => calls.push('open'),
      }),
      standIn('media', { saveToAlbum: async (path: string) => calls.push(path) }),
      standIn('share', {
        copyText: async (text: string) => calls.push(text),
        share: async (...what: unknown[]) => calls.push(what),
      }),
    ]
  })
  afterEach(() => {
    backend.end()
    putBack.forEach(put => put())
  })

  const web = '/qv-base/pages/webview/webview?url='
  it.each([
    [
      'its own entrance, with the token',
      { action: 'goPage' },
      { path: 'https://x.cn/a' },
      true,
      [`${web}https://x.cn/a?token=T`],
    ],
    [
      'an entrance that a jump from outside brought',
      { action: 'goPage' },
      { path: 'https://x.cn/a' },
      false,
      [`${web}https://x.cn/a`],
    ],
    [
      'an entrance of the message, as text',
      { action: 'navigate', item: '{"path":"https://x.cn/a"}' },
      undefined,
      true,
      [`${web}https://x.cn/a`],
    ],
    [
      'a page of the app',
      { action: 'openModule', payload: { item: { path: '/a/b', params: '{"id":1}' } } },
      undefined,
      true,
      ['/a/b?id=1'],
    ],
    ['an entrance that is no JSON', { action: 'navigate', item: '{' }, { path: '/a' }, true, []],
    ['no entrance at all', { action: 'goPage' }, undefined, true, []],
  ])('opens %s', async (_, message, entryItem, isEntryTrusted, pages) => {
    await handleMessage(message, { ...host, entryItem, isEntryTrusted })
    expect(opened).toEqual(pages)
  })

  const own = `${location.origin}/web/a`
  const known = `${location.origin}/web/summary`
  const intro = '/qv-base/pages/webview/enIntroWebview?url='
  it.each([
    [true, '/a?p={cfg_phone}', '/a?p=138'],
    [false, '/a?p={cfg_phone}', '/a?p={cfg_phone}'],
    [true, 'https://x.cn/?p={cfg_phone}', `${web}https://x.cn/?p={cfg_phone}`],
    [true, `${intro}https://x.cn/{cfg_phone}`, `${intro}https://x.cn/{cfg_phone}`],
    [false, `${own}?p={cfg_phone}`, `${web}${own}?p={cfg_phone}`],
    [true, `${own}?p={cfg_phone}`, `${web}${own}?p={cfg_phone}`],
    [false, `${known}?p={cfg_phone}`, `${web}${known}?p=138&token=T`],
  ])(
    'keeps the user’s values from foreign hosts (trusted page: %s) in %s',
    async (isPageTrusted, path, url) => {
      setLoginInfoSync({ userinfo: { id: '1', name: '', phone: '138' } })
      await handleMessage({ action: 'navigate', item: { path } }, { ...host, isPageTrusted })
      expect(opened).toEqual([url])
    },
  )

  it('never lets an entrance’s id lead its click record elsewhere', async () => {
    await handleMessage(
      { action: 'goPage', item: { path: '/a', id: '1/../../../../auth/deregister' } },
      { ...host, isPageTrusted: true },
    )
    expect(backend.paths()).toEqual([
      'POST /saas/app/page-config/config/click:1%2F..%2F..%2F..%2F..%2Fauth%2Fderegister',
    ])
  })

  it.each<[string, object, unknown, unknown[], string[]]>([
    ['a link', { action: 'copyLink', link: 'https://x.cn' }, 0, ['https://x.cn'], ['链接已复制']],
    ['no link', { action: 'copyLink' }, 0, [], ['缺少链接']],
    [
      'a share',
      { action: 'share', shareConfig: { url: 'u', title: 't' } },
      0,
      [['chat', { href: 'u', title: 't', summary: '', imageUrl: '' }]],
      [],
    ],
    ['a share without a link', { action: 'share', shareConfig: { url: ' ' } }, 0, [], ['缺少分享链接']],
    [
      'a file',
      { action: 'downloadFile', url: 'https://x.cn/a.pdf' },
      { status: 200, filePath: '_temp/a.pdf' },
      ['open'],
      [],
    ],
    [
      'a file that is gone',
      { action: 'downloadFile', url: 'https://x.cn/a.pdf' },
      { status: 404, filePath: '' },
      [],
      ['下载失败，请稍后重试'],
    ],
    [
      'a file without a network',
      { action: 'downloadFile', url: 'https://x.cn/a.pdf' },
      new PhoneError('offline', ''),
      [],
      ['下载失败，请检查网络'],
    ],
    ['no file', { action: 'downloadFile' }, 0, [], ['缺少下载地址']],
    [
      'a picture',
      { action: 'saveImage', url: 'https://x.cn/a.png' },
      { status: 200, filePath: '_doc/x.png' },
      ['_doc/x.png'],
      ['已保存到相册'],
    ],
    [
      'a lost picture',
      { action: 'saveImage', imageUrl: 'https://x.cn/a.png', failToast: '没存下来' },
      { status: 404, filePath: '' },
      [],
      ['没存下来'],
    ],
    ['the screen’s edges', { action: 'getSafeArea' }, 0, ['edges'], []],
    ['something unknown', { action: 'constructor' }, 0, [], []],
  ])('handles %s', async (_, message, reply, done, toasts) => {
    answer = reply
    await handleMessage(message, host)
    expect([calls, backend.toasts, backend.isLoading()]).toEqual([done, toasts, false])
  })

  it.each([true, false])(
    'changes a summary and counts a click only for a trusted page (trusted: %s)',
    async isPageTrusted => {
      const edited: unknown[] = []
      const off = events.on('summaryUpdated', summary => void edited.push(summary))
      const payload = { id: '1', content: 'x' }
      await handleMessage({ action: 'summaryUpdate', payload }, { ...host, isPageTrusted })
      await handleMessage({ action: 'goPage', item: { path: '/a', id: '7' } }, { ...host, isPageTrusted })
      off()
      expect([edited, opened, backend.paths()]).toEqual([
        isPageTrusted ? [payload] : [],
        ['/a'],
        isPageTrusted ? ['POST /saas/app/page-config/config/click:7'] : [],
      ])
    },
  )
})
