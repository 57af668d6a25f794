/*
 * Exercises the workbench search from the composable up to the mounted panel, together with the
 * helpers that prepare and open its hits. Requests go to a fake backend whose answers are keyed by
 * method and path. `open` starts that backend and runs the composable in an effect scope, with the
 * permissions read from the menus that `beforeEach` has stored. The scope and the backend last for
 * one test and are ended in `afterEach`, so every test that searches has to call `open` itself.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { menuCatalogue } from '@/qv-base/utils/menuCatalogue'
import { setAllMenu, setEstateInfoSync } from '@/qv-base/utils/store'
import { normalizeRecording, normalizeRecordingSearchPage } from './normalize'
import { openResource } from './openResource'
import RecordingSearchCard from './RecordingSearchCard.vue'
import SearchPanel from './SearchPanel.vue'
import { prepareTextHit } from './textHit'
import { useGlobalSearch } from './useGlobalSearch'

const customers = 'POST /customer/customer/list'
const staff = 'POST /staff/app/sales-center/staff/search/page'
const files = 'GET /vorane-resources/files/list'
/**
 * Answers in the shape of the customer and file lists: `page('1', '2')` holds two rows, a total of
 * 2 and a single page, so nothing is left to load. The staff answer has a shape of its own, with
 * `list`.
 */
const page = (...ids: string[]) => ({
  data: { content: ids.map(id => ({ id })), total: ids.length, totalPages: 1 },
})

let backend: ReturnType<typeof useBackend>
let scope: ReturnType<typeof effectScope>
beforeEach(() => {
  storage.clear()
  const { APP_CUSTOMER, APP_CONTACTS, APP_RESOURCES, more } = menuCatalogue
  // The menus stand in another order than the tabs expected below (customer, staff, resource), so
  // the menu order cannot be what sorts the tabs.
  setAllMenu([APP_RESOURCES, APP_CONTACTS, APP_CUSTOMER, more])
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  backend.end()
})

/**
 * The answers of a test are spread last and replace the defaults, so a test names only the paths
 * it changes. The permissions are read once here; a test that stores other menus afterwards must
 * call `refreshSearchPermissions` again.
 */
function open(answers: Answers = {}, onlyResource = false) {
  backend = useBackend({
    [customers]: page('1'),
    [staff]: { data: { list: [], total: 0 } },
    [files]: page(),
    ...answers,
  })
  const search = scope.run(() => useGlobalSearch(() => onlyResource))!
  search.refreshSearchPermissions()
  return search
}

describe('the global search', () => {
  it('asks the modules that the user may see, one after another', async () => {
    let running = 0
    // Each answer takes 5 ms. A module asked before the previous one had answered would raise
    // `running` to 2 and fail the expectation.
    const slowly = (answer: object) => async () => {
      expect(++running).toBe(1)
      await new Promise(resolve => setTimeout(resolve, 5))
      running--
      return answer
    }
    const search = open({
      [customers]: slowly(page('1')),
      [staff]: slowly({ data: { list: [], total: 0 } }),
      [files]: slowly(page()),
    })
    search.keyword.value = '  林 '
    await search.search()
    // The files are asked by GET with their parameters in the address, so the query is cut off
    // before comparing.
    expect(backend.paths().map(path => path.split('?')[0])).toEqual([customers, staff, files])
    expect(backend.requests[0].data).toMatchObject({ page: 1, size: 10, key: '林' })
    expect(search.titleTab.value.map(({ value }) => value)).toEqual(['', 'customer', 'staff', 'resource'])
    expect([search.noAllData.value, search.isLoading.value]).toEqual([false, false])
  })

  it('does nothing for blanks, and says when nothing was found', async () => {
    const search = open({ [customers]: page() })
    // Trimmed, the blanks leave an empty word, and `search` returns before it asks anything.
    search.keyword.value = '  '
    await search.search()
    expect(backend.requests).toEqual([])
    search.keyword.value = '无'
    await search.search()
    expect(search.noAllData.value).toBe(true)
  })

  it('searches the same word again when asked to, but not while it is being searched', async () => {
    const found = ['1']
    const search = open({ [customers]: () => page(...found) })
    search.keyword.value = '林'
    await search.search()
    found.push('2')
    // The first `confirm` starts a new search and sets `isLoading` before it first waits. The
    // second therefore calls plain `search`, which returns because the word is already the
    // searched one. With the search above that makes two customer requests, not three.
    const answers = [search.confirm(), search.confirm()]
    // The list was filled by the same word, so it is refreshed rather than reset, and the old hit
    // stays until the answer is there.
    expect(search.hitsOf('customer')?.list).toHaveLength(1)
    await Promise.all(answers)
    expect(search.hitsOf('customer')?.list).toHaveLength(2)
    expect(backend.paths().filter(path => path === customers)).toHaveLength(2)
  })

  it('hands a new customer what was searched for, and searches again afterwards', async () => {
    const openPage = vi.fn().mockResolvedValue({ ok: true })
    onTestFinished(standIn('pages', { openPage }))
    // The estate id is part of the shortcut address answered below, and without an id the right to
    // create customers is not even asked for. It must be stored before the panel is mounted.
    setEstateInfoSync({ id: '1101' })
    const found: string[] = []
    const shortcuts = [{ path: '/qvapp-customer/customer/create' }]
    open({
      [customers]: () => page(...found),
      'GET /saas/app-shortcut/1101/group-by-category': { data: [{ shortcuts }] },
    })
    const panel = mount(SearchPanel)
    await typeInto(panel.root.querySelector('input'), '139 9999 0000')
    await panel.tap('新建客户')
    // The blanks inside the typed number are gone from the key that the new page receives.
    expect(openPage.mock.lastCall![0]).toBe('/qvapp-customer/customer/create?key=13999990000')
    found.push('1')
    // Hiding and showing the page plays the return from the form. By then the backend knows the
    // customer, so the message that nothing was found has to go.
    hidePage(panel.page)
    showPage(panel.page)
    await expect.poll(() => panel.root.textContent).not.toContain('没有找到')
  })

  it.each(['全部', '客户'])(
    'renews the hits on the screen when the user comes back to the tab %s',
    async tab => {
      const hit = { id: '1', vorId: '1', cusName: '林先生' }
      // Every answer holds a copy of `hit`. With the object itself, changing `cusName` below could
      // alter the row already in the list, and the test could pass without a new request.
      open({ [customers]: () => ({ data: { content: [{ ...hit }], total: 1, totalPages: 1 } }) })
      const panel = mount(SearchPanel)
      await typeInto(panel.root.querySelector('input'), '林')
      await panel.tap(tab)
      await expect.poll(() => panel.root.textContent).toContain('林先生')
      hit.cusName = '林晓'
      hidePage(panel.page)
      showPage(panel.page)
      await expect.poll(() => panel.root.textContent).toContain('林晓')
    },
  )

  it('shows no hits of an older word, however late they come', async () => {
    let answerFirst = (_: object) => {}
    const search = open({
      // The answer to the old word is held back until `answerFirst` is called, which happens after
      // the search for the new word has begun.
      [customers]: ({ data }) =>
        data.key === '旧' ? new Promise(resolve => (answerFirst = resolve)) : page('new'),
    })
    search.keyword.value = '旧'
    const first = search.search()
    search.keyword.value = '新'
    const second = search.search()
    answerFirst(page('old'))
    await Promise.all([first, second])
    expect(search.hitsOf('customer')?.list).toEqual([{ id: 'new' }])
    // The first search sees after its customer answer that it is no longer the latest and stops
    // there. The staff are asked once, by the second search.
    expect(backend.paths().filter(path => path === staff)).toHaveLength(1)
  })

  it('keeps what one module found when another fails, and asks a failed page again', async () => {
    const asked: number[] = []
    const search = open({
      [staff]: ({ data }) => {
        asked.push(data.pageNum)
        // `asked` already holds the current request, so the second staff request fails, which is
        // the first try for page 2.
        if (asked.length === 2) return new Error('offline')
        const list = Array.from({ length: 12 }, (_, index) => ({ userId: `${data.pageNum}-${index}` }))
        return { data: { list, total: 25, pageNum: data.pageNum, pageSize: 12 } }
      },
      [files]: { code: '500', msg: '忙' },
    })
    search.keyword.value = '林'
    await search.search()
    // The message of a failed module is kept with its own hits and raises no toast.
    expect(search.hitsOf('resource')?.error).toBe('忙')
    expect(backend.toasts).toEqual([])
    search.changeActiveIndex('staff')
    await search.loadMore()
    expect(search.record.value?.list).toHaveLength(12)
    await search.loadMore()
    await search.loadMore()
    await search.loadMore()
    // A total of 25 at 12 a page makes three pages. The first `loadMore` fails on page 2, the
    // second asks page 2 again, the third asks page 3, and the fourth finds nothing left to ask.
    expect(asked).toEqual([1, 2, 2, 3])
  })

  it('opens no tab that the user may not see, and no files without the right to them', () => {
    const search = open({}, true)
    // Among files only there is no tab for everything, so the first tab is 'resource'. The refused
    // change to 'note', a module not granted here, leaves it active.
    expect([search.changeActiveIndex('note'), search.activeKey.value]).toEqual([false, 'resource'])
    // With the right to customers alone, nothing remains searchable among files only, which counts
    // as having no data even before a search.
    setAllMenu([menuCatalogue.APP_CUSTOMER])
    search.refreshSearchPermissions()
    expect([search.resourcePermissionDenied.value, search.noAllData.value]).toEqual([true, true])
  })

  it('renews a customer after a reminder, or drops the customer who is gone', async () => {
    const search = open({
      [customers]: page('1', '2'),
      'GET /customer/customer/list-item': ({ data }) => ({
        data: data.id === '1' ? { intentLevel: 'C', todos: [{ id: 't' }] } : undefined,
      }),
    })
    search.keyword.value = '林'
    await search.search()
    // Ids are compared as strings, so the number 1 finds the row '1'.
    expect(await search.refreshCustomerTodoFields(1)).toBe(true)
    // No data came back for customer 2, but without a marker the row stays. The marker with a
    // `linkCode` in the next call lets it be removed. Customer 3 is not in the list and is never
    // asked for.
    expect(await search.refreshCustomerTodoFields('2')).toBe(false)
    expect(await search.refreshCustomerTodoFields('2', { linkCode: 'x' })).toBe(true)
    expect(await search.refreshCustomerTodoFields('3')).toBe(false)
    expect(search.hitsOf('customer')?.list).toEqual([{ id: '1', intentLevel: 'C', todos: [{ id: 't' }] }])
  })
})

// The rows show the name with the phone or customer number in brackets. The name of four
// characters is cut after three, and the 11-digit number hides its middle four digits, while the
// short '66200' stands whole. Without a name the text for an unmatched customer takes its place.
it.each([
  [{ customerPhone: '13812346620', customerName: '欧阳明月' }, '欧阳明...（138****6620）'],
  [{ visitCustomerList: [{ name: '林晓', phone: '66200' }] }, '林晓（66200）'],
  [{ cusNum: 'C12' }, '待匹配客户（C12）'],
  [{}, '待匹配客户'],
])('names the customer of a recording: %j', (recording, text) =>
  expect(normalizeRecording(recording).customerDisplay).toBe(text),
)

it.each([
  ['picture', { name: '林晓', avatar: { url: 'https://a.cn/1.png' } }, 'https://a.cn/1.png', ''],
  ['initial without a picture', { name: '林晓', avatar: null }, undefined, '林'],
])("shows a recording's customer by the %s", (_, customer, picture, initial) => {
  const { root } = mount(RecordingSearchCard, { item: { id: '1', visitCustomerList: [customer] } })
  const chip = root.querySelector('footer .chip')!
  // Without an `img` the optional chain gives `undefined`, which is what the row without a picture
  // expects; with a picture there is no initial, and the text falls back to ''.
  expect(chip.querySelector('img')?.getAttribute('src')).toBe(picture)
  expect(chip.querySelector('b')?.textContent ?? '').toBe(initial)
})

it('fills in what a recording lacks and leaves other answers alone', () => {
  // The number 7 in `audioId` becomes the id '7', a status without a text of its own gets the one
  // for unknown, and a `userList` of null becomes an empty list.
  const [hit] = normalizeRecordingSearchPage({
    data: { content: [{ audioId: 7, status: '9', warnCount: 1, userList: null }] },
  }).data.content
  expect(hit).toMatchObject({
    id: '7',
    audioStatusText: '未知状态',
    hasValidText: '有效',
    warningText: '风控预警',
    userList: [],
  })
  const failed = { code: '500', data: undefined }
  // An answer without data comes back as the same object, so its code still reaches the caller.
  expect(normalizeRecordingSearchPage(failed)).toBe(failed)
})

it('marks the keyword in the sentences of a text hit', () => {
  // `textList` may mix plain strings with objects that carry a start time. The keyword stands
  // twice in the first line, so two of its pieces are marked.
  const hit = prepareTextHit(
    { id: '1', textList: ['林女士(林)', { text: '您好', beginTime: 5 }], userList: [{ userId: '1' }] },
    '林',
  )
  expect(hit.splitTextList[0].tidyTexts.filter(({ type }) => type).map(({ text }) => text)).toEqual([
    '林',
    '林',
  ])
  // Without a visit nobody received anybody.
  expect(hit.userList).toEqual([])
})

describe('a knowledge file', () => {
  // Each row gives the file, its kind, the pages that should open and the toasts that should show.
  it.each([
    ['a risky one', { risk: 'BAD' }, 'doc', [], ['风险文件，无法预览']],
    ['a deleted one', { risk: 'NORMAL', state: 'RECYCLED' }, 'doc', [], ['文件已删除，无法预览']],
    [
      'a film',
      { risk: 'NORMAL', id: '1', name: 'a&b.mp4' },
      'video',
      ['/qvapp-resources/resources/previewMedia?id=1&name=a%26b.mp4&type=video'],
      [],
    ],
    [
      'a folder',
      { risk: 'NORMAL', resourceId: '2' },
      'dir',
      ['/qvapp-resources/resources/projectLib?dirId=2'],
      [],
    ],
    ['a lost document', { risk: 'NORMAL', id: '3' }, 'doc', [], ['下载失败']],
  ])('opens, or says why not: %s', async (_, file, kind, pages, toasts) => {
    const opened: string[] = []
    backend = useBackend({ 'POST /vorane-resources/files/preview/3': { data: { url: 'https://x.cn/a' } } })
    // The lost document does get a preview address, but its download answers 404, which ends in
    // the download message.
    const putBack = [
      standIn('pages', { openPage: async (url: string) => ({ ok: opened.push(url) > 0 }) }),
      standIn('http', { download: vi.fn().mockResolvedValue({ status: 404, filePath: '' }) }),
    ]
    await openResource(file, kind)
    putBack.forEach(put => put())
    expect([opened, backend.toasts, backend.isLoading()]).toEqual([pages, toasts, false])
  })
})
