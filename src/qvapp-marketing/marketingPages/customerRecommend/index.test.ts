/*
 * Mounts the recommend page on a faked backend and checks above all what outlives the page: a
 * report that is being sent, a pending search for earlier reports and the chosen consultant.
 * Leaving and coming back is played by unmounting one page and mounting another, with answers held
 * back until the test releases them. The sent requests are counted, so doing the work twice fails
 * a test as surely as not doing it.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import Recommend from './index.page.vue'

// Vitest moves `vi.mock` above the imports, so the page already gets the replaced function. The
// rest of the module stays real.
vi.mock('@/vorenza/qv-base/utils/gutils', async original => ({
  ...(await original<object>()),
  getRoleEstateInfo: () => ({ estate: { estateId: '5', estateName: '云栖' }, tenant: { tenantId: '1' } }),
}))
vi.mock('@/vorenza/qv-base/components/QvCustomTabbar.vue', () => ({ default: () => null }))
afterEach(() => vi.restoreAllMocks())

it.each([
  ['a new number', []],
  ['a number with earlier reports', [{ repId: '7', repName: '林晓' }]],
])(
  'locks the form that is shown again while %s is being sent, and opens the result once',
  async (_, reports) => {
    // Also gathers the toasts and knows whether the loading sign is up, which the expectations
    // below rely on.
    const backend = useBackend()
    const openPage = vi.fn(async () => ({ ok: true }))
    const putBack = standIn('pages', { openPage })
    // Set when the report request is made, and called by the test to let its answer arrive.
    let release!: () => void
    const name = {
      colName: 'cusName',
      fieldName: '客户姓名',
      fieldFormat: 1,
      enableEdit: true,
      fieldValue: '',
    }
    const sent = answerWith({
      'rep-cus-detail': { form: [{ data: [name] }] },
      'duplicate-repinfo-page': reports,
      'add-rep-agent-report': () => new Promise<null>(done => (release = () => done(null))),
    })
    onTestFinished(() => {
      putBack()
      backend.end()
    })
    const first = mount(Recommend)
    await typeInto(await vi.waitUntil(() => first.root.querySelector('input')), '端木青')
    await first.tap('立即推荐')
    // With earlier reports the page asks first, and the report goes out only after this second
    // tap.
    if (reports.length) await first.tap('仍要推荐')
    // Toasts are compared along with the count, so an error message shows up in the failure
    // instead of a bare timeout.
    await vi.waitFor(() => expect([sent('add-rep-agent-report').length, backend.toasts]).toEqual([1, []]))
    first.unmount()
    const second = mount(Recommend)
    // The second page sent nothing itself; it has to be locked by the request that the first one
    // left behind.
    await vi.waitFor(() => expect(second.root.querySelector('.page-body')?.hasAttribute('inert')).toBe(true))
    release()
    await vi.waitFor(() => expect(openPage).toHaveBeenCalledOnce())
    // The lock must not lead to a second report, and the loading sign has to go although the page
    // that sent the report is gone.
    expect([backend.isLoading(), sent('add-rep-agent-report').length]).toEqual([false, 1])
  },
)

// With `before`, the answer arrives while no page is mounted and has to be kept for the next one;
// with `after`, the new page is already there to receive it.
it.each(['before', 'after'])(
  'shows the earlier reports of a number that arrive %s the agent is back on the form',
  async order => {
    const backend = useBackend()
    onTestFinished(backend.end)
    let release!: () => void
    const name = {
      colName: 'cusName',
      fieldName: '客户姓名',
      fieldFormat: 1,
      enableEdit: true,
      fieldValue: '',
    }
    const sent = answerWith({
      'rep-cus-detail': { form: [{ data: [name] }] },
      'duplicate-repinfo-page': () =>
        new Promise(done => (release = () => done([{ repId: '7', repName: '端木青' }]))),
    })
    const first = mount(Recommend)
    await typeInto(await vi.waitUntil(() => first.root.querySelector('input')), '端木青')
    await first.tap('立即推荐')
    await vi.waitFor(() => expect(sent('duplicate-repinfo-page')).toHaveLength(1))
    first.unmount()
    if (order === 'before') {
      release()
      // Gives the answer time to be handled while there is still no page.
      await new Promise(done => setTimeout(done))
    }
    mount(Recommend)
    if (order === 'after') release()
    // Searches the whole body, so that a notice drawn outside the page's root is found too.
    await vi.waitFor(() => expect(document.body.textContent).toContain('该号码已有推荐记录'))
    // The search is not repeated on coming back, and nothing is sent before the agent has decided.
    expect([sent('duplicate-repinfo-page').length, sent('add-rep-agent-report').length]).toEqual([1, 0])
  },
)

it('sends the consultant who is on show when the rule could not be loaded', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const name = { colName: 'cusName', fieldName: '客户姓名', fieldFormat: 1, enableEdit: true, fieldValue: '' }
  const sent = answerWith({
    'rep-cus-detail': { form: [{ data: [name] }] },
    'estate-rule-conf': failsWith('500'),
  })
  const { root, tap } = mount(Recommend)
  // Waits until the failure is on show, so that the consultant is chosen after the rule failed and
  // not while it loads.
  await vi.waitFor(() => expect(root.textContent).toContain('加载失败，点击重试'))
  events.emit('chooseSaleBack', { saleId: 's1', saleName: '林晓', salePhone: '' })
  await vi.waitFor(() => expect(root.textContent).toContain('林晓'))
  await typeInto(root.querySelector('input'), '端木青')
  await tap('立即推荐')
  await vi.waitFor(() =>
    expect(sent('add-rep-agent-report')).toMatchObject([{ estates: [{ saleId: 's1', saleName: '林晓' }] }]),
  )
})

it('keeps the chosen consultant while the agent looks into another tab, and for the next customer', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const name = { colName: 'cusName', fieldName: '客户姓名', fieldFormat: 1, enableEdit: true, fieldValue: '' }
  // A fresh copy of the field per request keeps the first customer's input out of the second form.
  const sent = answerWith({
    'rep-cus-detail': () => ({ form: [{ data: [{ ...name }] }] }),
    'estate-rule-conf': { enablePickSaler: true },
  })
  const first = mount(Recommend)
  events.emit('chooseSaleBack', { saleId: 's2', saleName: '程野', salePhone: '' })
  first.unmount()
  // Announces the next customer while no page is mounted; the consultant has to survive this as
  // well as the unmount.
  events.emit('recommendSuccessGoOnRecommend')
  const second = mount(Recommend)
  await typeInto(await vi.waitUntil(() => second.root.querySelector('input')), '端木青')
  await second.tap('立即推荐')
  await vi.waitFor(() =>
    expect(sent('add-rep-agent-report')).toMatchObject([{ estates: [{ saleId: 's2' }] }]),
  )
})
